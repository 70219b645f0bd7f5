/*
 * Counts, adds and removes what an inventory holds, going by the item's id alone. An id is looked
 * up among the currencies first and then in the one list that its item class selects, and
 * counting, giving and taking share that lookup. Heroes go another way, as they are owned or not
 * and have no number to add to.
 */
#include "backend/local/Belongings.h"

namespace game::tessel {
namespace {

using Items = List<Shared<InventoryItem>>;

// Of currencies and heroes there is no such list.
Items* ItemsLike(UserInventoryModel& inventory, const Text& id) {
  static constexpr std::pair<std::string_view, Items UserInventoryModel::*> kLists[] = {
      {GD::ItemClass::CARD, &UserInventoryModel::cards},
      {GD::ItemClass::CHEST, &UserInventoryModel::chests},
      {GD::ItemClass::BOOSTER, &UserInventoryModel::boosters},
      {GD::ItemClass::EMOTE, &UserInventoryModel::emotes},
      {GD::ItemClass::SKIN, &UserInventoryModel::skins}};
  Text itemClass = GD::ItemClass::ExtractFromId(id);
  for (auto& [name, items] : kLists)
    if (itemClass == name) return &(inventory.*items);
  return nullptr;
}

int* CountOf(UserInventoryModel& inventory, const Text& id) {
  if (int* amount = inventory.currency.Find(id)) return amount;
  Items* items = ItemsLike(inventory, id);
  // Null for an id without such a list as well as for an item not in it, so callers need one
  // check.
  auto item = items ? items->Find([&](const Shared<InventoryItem>& owned) { return owned->id == id; }) : nullptr;
  return item ? &(*item)->count : nullptr;
}

}  // namespace

InventoryHeroItem* Belongings::FindHero(const UserInventoryModel& inventory, const Text& id) {
  auto hero = inventory.heroes.Find([&](const auto& owned) { return owned->id == id && owned->lvl >= 0; });
  return hero ? hero->Get() : nullptr;
}

int Belongings::Trophies(const UserInventoryModel& inventory) {
  int trophies = 0;
  for (const Shared<InventoryHeroItem>& hero : inventory.heroes) trophies += hero->trophy;
  return trophies;
}

int Belongings::Count(const UserInventoryModel& inventory, const Text& id) {
  if (FindHero(inventory, id)) return 1;
  // The cast is only for CountOf, which hands out a writable pointer; nothing is written here.
  const int* count = CountOf(const_cast<UserInventoryModel&>(inventory), id);
  return count ? *count : 0;
}

void Belongings::Give(UserInventoryModel& inventory, const TheoreticalItem& item) {
  if (item.amount <= 0) return;
  // Added in 64 bits and then capped: 2,147,483,000 and 1,000 more make 2,147,483,647 instead of
  // overflowing.
  if (int* count = CountOf(inventory, item.id)) {
    *count = int(std::min<int64_t>(int64_t(*count) + item.amount, std::numeric_limits<int>::max()));
  } else if (Items* items = ItemsLike(inventory, item.id)) {
    items->Add(Shared<InventoryItem>::Make());
    items->Last()->id = item.id;
    items->Last()->count = item.amount;
    items->Last()->expire = item.expire;
  } else if (GD::ItemClass::ExtractFromId(item.id) == GD::ItemClass::HERO && !FindHero(inventory, item.id)) {
    inventory.heroes.Add(Shared<InventoryHeroItem>::Make());
    inventory.heroes.Last()->id = item.id;
    inventory.heroes.Last()->count = 1;
  }
}

bool Belongings::Take(UserInventoryModel& inventory, const Text& id, int count) {
  int* has = CountOf(inventory, id);
  // Nothing is changed on false. An entry taken down to 0 stays in its list, where Give finds it
  // again.
  if (count < 0 || (has ? *has : 0) < count) return false;
  if (has) *has -= count;
  return true;
}

}  // namespace game::tessel
