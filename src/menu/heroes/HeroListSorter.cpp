/*
 * Sorts the cells of the hero collection by level, rarity or trophies and keeps the three tabs in
 * step. A click on a tab, the opening of the window and each change of the heroes all end in Sort,
 * which stores the choice, arranges the cells and redraws the tabs.
 */
#include "menu/heroes/HeroListSorter.h"

#include "foundation/core/SceneTools.h"
#include "menu/heroes/HeroManager.h"
#include "menu/shell/MenuManager.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "ui/core/UIButton.h"

namespace game {

REGISTER(HeroListSorter);

namespace {

// The smallest comes first.
std::tuple<bool, int, bool> Rank(const Shared<InventoryHero>& hero, SortBy by, int sign) {
  // False sorts before true, and the sign never touches this part, so locked heroes stay last in
  // both directions.
  bool isLocked = !hero->IsUnlocked();
  if (by == SortBy::ByTrophy) return {isLocked, sign * hero->trophy, false};
  if (by == SortBy::ByRarity) return {isLocked, sign * int(hero->Properties()->Rarity()), false};
  // Descending, levels 7 and 3 become -7 and -3, so 7 leads. At equal level, a hero who can be
  // upgraded comes first in either direction.
  return {isLocked, sign * hero->lvl, !TesselManager::Inst()->Inventory->CanUpgrade(hero)};
}

}  // namespace

void HeroListSorter::OnSceneStart() {
  sortByLevel.Bind(this, SortBy::ByLevel, sortByLevelButton);
  sortByRarity.Bind(this, SortBy::ByRarity, sortByRarityButton);
  sortByTrophy.Bind(this, SortBy::ByTrophy, sortByTrophyButton);
  uiElement->onShowKadraEvents.Add(this, &HeroListSorter::Refresh);
  TesselManager::Inst()->Inventory->Heroes.AddListener(Callback<>{this, &HeroListSorter::Refresh}, true);
}

void HeroListSorter::Refresh() {
  if (TesselManager::Inst()->Inventory->Heroes.HasValue()) Sort(sortBy, sortType);
}

void HeroListSorter::Sort(SortBy by, SortType type) {
  sortBy = by;
  sortType = type;
  HeroManager& collection = *MenuManager::Inst()->heroManager;
  List<Ref<HeroVisualizerListElement>> cells = collection.List;
  int sign = type == SortType::Descending ? -1 : 1;
  std::ranges::sort(cells, {}, [&](const auto& cell) {
    // The sort isn't stable, so the old position settles ties. It is read from collection.List,
    // which is why a copy is sorted.
    return std::pair(Rank(cell->Item(), by, sign), collection.List.IndexOf(cell));
  });
  HeroManager::Arrange(cells);
  if (by != SortBy::ByLevel) collection.List = cells;  // the panel's arrows don't follow the levels
  for (SortTabButton* tab : {&sortByLevel, &sortByRarity, &sortByTrophy}) tab->UpdateUI();
}

void HeroListSorter::SortTabButton::Bind(HeroListSorter* sorter, SortBy key, const Ref<UIButton>& tab) {
  SetUp(sorter);
  target = key;
  button = tab;
  text = button->GetInChildren<LocalizedText>();
  arrowIcon = Tools::FindChild<Image>(button.Get(), {"ico"});
  button->onClickKadraEvent.Add(this, &SortTabButton::OnClicked);
}

void HeroListSorter::SortTabButton::OnClicked() {
  // The tabs share one direction, which flips at each click, on another tab as well: from levels
  // descending, the rarity tab gives rarity ascending.
  Manager()->Sort(target, Manager()->sortType == SortType::Ascending ? SortType::Descending : SortType::Ascending);
}

void HeroListSorter::SortTabButton::UpdateUI() {
  const HeroListSorter& sorter = *Manager();
  bool isChosen = sorter.sortBy == target;
  text->SetTextColor(isChosen ? sorter.selectedColor : sorter.deselectedColor);
  button->Get<Image>()->sprite = isChosen ? sorter.selectedSprite : sorter.deselectedSprite;
  arrowIcon->GetObject()->SetActive(isChosen);
  arrowIcon->GetTransform()->SetLocalScale(Vector3(1, sorter.sortType == SortType::Descending ? -1 : 1, 1));
}

}  // namespace game
