#pragma once

#include "engine/base/Event.h"
#include "foundation/core/Engine.h"

namespace game {

struct TheoreticalItem;

// What the player is to be shown as won.
//   RewardDescription::Create(items).SetChestId(chestId).Reward();
struct RewardDescription {
  List<Shared<TheoreticalItem>> items;
  List<Shared<TheoreticalItem>> bonusItems;  // on offer afterwards
  Text chestId;                              // that they came from
  bool skipSummary = false;
  bool bonusClaimed = false;
  bool isOwned = false;  // the inventory has the items already
  Callback<> callback;   // at the end, when the inventory has the items

  static RewardDescription Create(List<Shared<TheoreticalItem>> items) { return {.items = std::move(items)}; }
  RewardDescription& SetBonus(List<Shared<TheoreticalItem>> bonus) { return bonusItems = std::move(bonus), *this; }
  RewardDescription& SetChestId(Text id) { return chestId = std::move(id), *this; }
  RewardDescription& SetSkipSummary(bool skip) { return skipSummary = skip, *this; }
  RewardDescription& SetCallback(Callback<> action) { return callback = std::move(action), *this; }
  void Reward() const;
  void Sort();  // money first, the rarest late, clothes and emotes last
};

}  // namespace game
