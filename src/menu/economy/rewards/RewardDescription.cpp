/*
 * Builds a reward, hands it to the menu and puts its items in the order of presentation. Create
 * has the inventory hold the items back, Reward passes everything on to RewardManager, and that
 * calls Sort on its own copy before the first item is shown.
 */
#include "menu/economy/rewards/RewardDescription.h"

#include "menu/economy/rewards/RewardManager.h"
#include "menu/shell/MenuManager.h"
#include "models/SharedCatalog.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"

namespace game {

namespace {

using Items = List<Shared<TheoreticalItem>>;

int PlaceOfClass(const Shared<TheoreticalItem>& item) {
  if (item->itemClass == GD::ItemClass::CURRENCY) return 0;
  return item->itemClass == GD::ItemClass::EMOTE || item->itemClass == GD::ItemClass::SKIN ? 2 : 1;
}

// Equal ones keep their order.
void SortBy(Items& items, FunctionRef<int(const Shared<TheoreticalItem>&)> place) {
  // Insertion sort: each item is rotated in behind those whose place is the same or lower.
  for (auto at = items.begin(); at != items.end(); ++at)
    std::rotate(std::ranges::upper_bound(items.begin(), at, place(*at), {}, place), at, at + 1);
}

// In passes: "a card before a hero" says nothing of the classes between them, so it is no order to sort by.
void SortItems(Items& items) {
  // The passes below dereference every item, so nulls have to go first.
  items.RemoveIf([](const auto& item) { return !item; });
  // Rarity comes first because the stable pass by class then keeps it as the order within each
  // class.
  SortBy(items, [](const auto& item) { return int(SharedCatalog::GetRarity(*item)); });
  SortBy(items, [](const auto& item) { return PlaceOfClass(item); });
  int lastCard = items.Count() - 1;
  while (lastCard >= 0 && items[lastCard]->itemClass != GD::ItemClass::CARD) --lastCard;
  // Each hero ahead of the last card moves right behind it. Hero A, card, hero B, card becomes
  // card, card, A, B: going backwards and lowering lastCard each time keeps the heroes in order.
  for (int at = lastCard - 1; at >= 0; --at)
    if (items[at]->itemClass == GD::ItemClass::HERO)
      std::rotate(items.begin() + at, items.begin() + at + 1, items.begin() + lastCard-- + 1);
}

}  // namespace

RewardDescription RewardDescription::Create(const Items& items) {
  return {.items = items, .held = TesselManager::Inst()->Inventory->Hold(items)};
}

void RewardDescription::Reward() const {
  if (MenuManager::HasInstanceCheck()) MenuManager::Inst()->rewardManager->Reward(*this);
}

void RewardDescription::Sort() {
  SortItems(items);
  SortItems(bonusItems);
}

}  // namespace game
