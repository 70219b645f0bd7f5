#pragma once

#include "models/InventoryItem.h"
#include "models/TheoreticalItem.h"

namespace game::tessel {

// What a player has of anything, by its id.
struct Belongings {
  static int Count(const UserInventoryModel& inventory, const Text& id);  // 1 for an unlocked hero
  static bool HasOneOf(const UserInventoryModel& inventory, const List<Shared<TheoreticalItem>>& items);  // if one does
  static void Give(UserInventoryModel& inventory, const TheoreticalItem& item);  // a hero that he has gains levels
  static void Give(UserInventoryModel& inventory, const List<Shared<TheoreticalItem>>& items) {
    for (const Shared<TheoreticalItem>& item : items) Give(inventory, *item);
  }
  static bool Take(UserInventoryModel& inventory, const Text& id, int count);   // false when there are too few
  static bool PayExtra(UserInventoryModel& inventory, Token token, int gems) {  // or an advertisement was watched
    return token == Token::AD || Take(inventory, GD::Currency::GE, gems);
  }

  static void Number(UserInventoryModel& inventory, int& lastInstanceId);  // what is new gets its `instanceId`
  static void Expire(UserInventoryModel& inventory, int64_t nowUtc);
  static Shared<UserInventoryModel> Report(UserInventoryModel& inventory);  // for the game: expired items come once

  static InventoryHeroItem* FindHero(const UserInventoryModel& inventory, const Text& id);  // null for a locked one
  static int Trophies(const UserInventoryModel& inventory);                                 // of all heroes
};

}  // namespace game::tessel
