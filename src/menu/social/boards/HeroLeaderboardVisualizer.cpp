/*
 * Makes a tab for each hero that is both in the player's inventory and in the catalog, and fetches
 * the board of the chosen one. SetUp stores the hero id as the tab's name; a toggle that goes on
 * passes that name to Select.
 */
#include "menu/social/boards/HeroLeaderboardVisualizer.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/LayoutGroup.h"
#include "menu/social/boards/LeaderboardManager.h"
#include "models/SharedCatalog.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "ui/core/UIToggleGroup.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {

REGISTER(LeaderboardHeroTab);
REGISTER(HeroLeaderboardVisualizer);

void LeaderboardHeroTab::SetUp(const Text& heroId) {
  GetObject()->SetName(heroId);
  GetObject()->SetActive(true);
  portrait->sprite = LeaderboardManager::Inst().sprites->GetSprite(heroId);
  toggle->toggleGroup->Register(toggle.Get());
  toggle->onStateChanged.Add(this, [this](ToggleState) { OnToggleChange(); });
  // Run once by hand, so that a tab which starts switched off is dimmed before its first change.
  OnToggleChange();
}

void LeaderboardHeroTab::OnToggleChange() {
  canvasGroup->alpha = toggle->IsOn() ? 1 : 0.3f;
  if (toggle->IsOn()) LeaderboardManager::Inst().heroTop->Select(Name());
}

void HeroLeaderboardVisualizer::OnSceneReady() {
  List<Text> heroIds;
  for (const Shared<InventoryHero>& hero : TesselManager::Inst()->Inventory->Heroes)
    if (SharedCatalog::Heroes->Contains(hero->id)) heroIds.Add(hero->id);
  // Equal rarities are ordered by id, so the tabs don't depend on the inventory's order.
  std::ranges::sort(heroIds, {}, [](const Text& id) { return std::pair(SharedCatalog::GetRarity(id), id.View()); });
  for (const Text& id : heroIds) {
    SpawnedTabs.Add(Clone(templateHeroTab, templateHeroTab->GetTransform()->Parent()));
    SpawnedTabs.Last()->SetUp(id);
  }
  if (!SpawnedTabs.IsEmpty()) SpawnedTabs.First()->toggle->SetState(true);
}

void HeroLeaderboardVisualizer::Select(const Text& heroId) {
  m_name = heroId;
  // The page reached on the former hero's board means nothing on this one.
  currentPage = 0;
  if (!toggle->IsOn()) return;  // the first hero is chosen long before anybody looks
  onSelectedSfx.Play();
  Fetch(false);
}

}  // namespace game
