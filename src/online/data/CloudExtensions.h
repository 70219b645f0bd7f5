#pragma once

#include "engine/base/Shared.h"
#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game {

class IStoreItem;
struct TheoreticalItem;

struct CloudExtensions {
  static constexpr const char *ExtraText = "Extra", *ValueText = "Value";

  // A discount as what the player gains: "x2" for half the price, "+25%" for a fifth less, "Free" for all of it. From a
  // text size of 0 on the word for it follows; above 0 in that size.
  static Text DiscountToText(float p, int textSize, const Text& separator);

  static int64_t CooldownSecondsLeft(const IStoreItem& item);  // -1 if it was never bought
  static bool IsFreeToClaim(const IStoreItem& item);
  static bool OwnsAny(const List<Shared<TheoreticalItem>>& items);  // of those of which one is enough
};

}  // namespace game
