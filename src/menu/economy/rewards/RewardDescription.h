#pragma once

#include "engine/base/Event.h"
#include "foundation/core/Engine.h"

namespace game {

struct Holding;
struct TheoreticalItem;

// What the player is to be shown as won. The inventory shows it only afterwards.
//   RewardDescription::Create(items).SetChestId(chestId).Reward();
struct RewardDescription {
  List<Shared<TheoreticalItem>> items;
  List<Shared<TheoreticalItem>> bonusItems;  // on offer afterwards
  Text chestId;                              // that they came from
  bool skipSummary = false;
  bool bonusClaimed = false;
  Callback<> callback;                       // at the end, when the inventory has the items
  std::shared_ptr<Holding> held, heldBonus;  // until then

  static RewardDescription Create(const List<Shared<TheoreticalItem>>& items);  // in the answer that brings them
  RewardDescription& SetBonus(List<Shared<TheoreticalItem>> bonus) { return bonusItems = std::move(bonus), *this; }
  RewardDescription& SetChestId(Text id) { return chestId = std::move(id), *this; }
  RewardDescription& SetSkipSummary(bool skip) { return skipSummary = skip, *this; }
  RewardDescription& SetCallback(Callback<> action) { return callback = std::move(action), *this; }
  void Reward() const;  // without a menu the inventory has them at once
  void Sort();          // money first, the rarest late, clothes and emotes last
};

}  // namespace game
