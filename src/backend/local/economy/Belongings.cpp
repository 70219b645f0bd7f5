/*
 * Counts, adds, takes, numbers and expires what an inventory holds. An id is first looked up among
 * the currencies; otherwise its item class picks one of the lists in kLists, and heroes are
 * handled on their own because their amount is a level. CountOf gives a pointer into the
 * inventory, which Take writes through. Expire moves items into expiredItems, and Report hands
 * these out and empties the list.
 */
#include "backend/local/economy/Belongings.h"

#include "models/Uniques.h"

namespace game::tessel {
namespace {

using Items = List<Shared<InventoryItem>>;

constexpr int kMostExpired = 50;  // that wait to be reported

// Of currencies and heroes there is no such list.
constexpr std::pair<std::string_view, Items UserInventoryModel::*> kLists[] = {
    {GD::ItemClass::CARD, &UserInventoryModel::cards},
    {GD::ItemClass::CHEST, &UserInventoryModel::chests},
    {GD::ItemClass::BOOSTER, &UserInventoryModel::boosters},
    {GD::ItemClass::EMOTE, &UserInventoryModel::emotes},
    {GD::ItemClass::SKIN, &UserInventoryModel::skins}};

Items* ItemsLike(UserInventoryModel& inventory, const Text& id) {
  Text itemClass = GD::ItemClass::ExtractFromId(id);
  for (auto& [name, items] : kLists)
    if (itemClass == name) return &(inventory.*items);
  return nullptr;
}

InventoryItem* FindIn(Items* items, const Text& id) {
  auto item = items ? items->Find([&](const Shared<InventoryItem>& owned) { return owned->id == id; }) : nullptr;
  return item ? item->Get() : nullptr;
}

int* CountOf(UserInventoryModel& inventory, const Text& id) {
  if (int* amount = inventory.currency.Find(id)) return amount;
  InventoryItem* item = FindIn(ItemsLike(inventory, id), id);
  return item ? &item->count : nullptr;
}

// The sum is made in 64 bits, so a balance near the limit of int stops there instead of wrapping
// to a negative one.
void Raise(int& value, int amount, int most = std::numeric_limits<int>::max()) {
  value = int(std::min<int64_t>(int64_t(value) + amount, most));
}

// All of a kind last as long as the one that lasts longest.
void GiveItem(Items& items, const TheoreticalItem& item) {
  InventoryItem* owned = FindIn(&items, item.id);
  if (!owned) (owned = items.Add(Fresh).Get())->id = item.id;
  // An expire of 0 means without end, and it wins over a date. An entry with nothing left takes
  // the new value, since its old one no longer covers anything.
  if (owned->count == 0 || item.expire == 0)
    owned->expire = item.expire;
  else if (owned->expire != 0)
    owned->expire = std::max(owned->expire, item.expire);
  Raise(owned->count, item.amount);
}

// As in the game, the first one unlocks him and each further one is a level.
void GiveHero(UserInventoryModel& inventory, const TheoreticalItem& item) {
  InventoryHeroItem* hero = Belongings::FindHero(inventory, item.id);
  if (!hero) {
    hero = inventory.heroes.Add(Fresh).Get();
    hero->id = item.id;
    hero->count = 1;
    // Raise adds the amount to this, so one hero gives level 0, which FindHero counts as unlocked,
    // and three give level 2.
    hero->lvl = -1;
  }
  Raise(hero->lvl, item.amount, GD::CONST::MAX_HERO_LVL);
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
  // Heroes come first, as CountOf doesn't look among them.
  if (FindHero(inventory, id)) return 1;
  const int* count = CountOf(const_cast<UserInventoryModel&>(inventory), id);
  return count ? *count : 0;
}

bool Belongings::HasOneOf(const UserInventoryModel& inventory, const List<Shared<TheoreticalItem>>& items) {
  return items.Find([&](const auto& item) { return IsUnique(item->id) && Count(inventory, item->id) > 0; });
}

void Belongings::Give(UserInventoryModel& inventory, const TheoreticalItem& item) {
  // Callers may pass an amount of 0, as a match reward does, and no empty entry is made for it.
  if (item.amount <= 0) return;
  if (int* balance = inventory.currency.Find(item.id))
    Raise(*balance, item.amount);
  else if (Items* items = ItemsLike(inventory, item.id))
    GiveItem(*items, item);
  else if (GD::ItemClass::ExtractFromId(item.id) == GD::ItemClass::HERO)
    GiveHero(inventory, item);
}

bool Belongings::Take(UserInventoryModel& inventory, const Text& id, int count) {
  // Without an entry the count is 0, so taking 0 still succeeds. A refusal changes nothing.
  int* has = CountOf(inventory, id);
  if (count < 0 || (has ? *has : 0) < count) return false;
  if (has) *has -= count;
  return true;
}

// An id of 0 marks an item not numbered yet. The counter is the caller's and goes on from its last
// value, so it has to be kept between calls.
void Belongings::Number(UserInventoryModel& inventory, int& lastInstanceId) {
  auto number = [&](const auto& items) {
    for (const auto& item : items)
      if (item->instanceId == 0) item->instanceId = ++lastInstanceId;
  };
  number(inventory.heroes);
  for (auto& [name, items] : kLists) number(inventory.*items);
}

void Belongings::Expire(UserInventoryModel& inventory, int64_t nowUtc) {
  for (auto& [name, items] : kLists)
    (inventory.*items).RemoveIf([&](const Shared<InventoryItem>& item) {
      if (item->expire == 0 || nowUtc < item->expire) return false;
      // Used-up items go without a report, and so do further ones once 50 are waiting.
      if (item->count > 0 && inventory.expiredItems.Count() < kMostExpired) inventory.expiredItems.Add(item);
      return true;
    });
}

Shared<UserInventoryModel> Belongings::Report(UserInventoryModel& inventory) {
  // Copied before the list is replaced, or the report would have no expired items in it.
  auto report = Shared<UserInventoryModel>::Make(inventory);
  inventory.expiredItems = Fresh;
  return report;
}

}  // namespace game::tessel
