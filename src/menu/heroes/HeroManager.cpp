/*
 * Builds and refreshes the collection of heroes, and opens it when the ragdoll at home is tapped.
 * Changes of heroes, cards or language lead to RefreshPredefinedItems, which goes through the
 * catalogue, fills the cells it finds, adds those it doesn't, and then writes the count of
 * unlocked heroes.
 */
#include "menu/heroes/HeroManager.h"

#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"
#include "menu/shell/MenuManager.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/social/TesselTeams.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationEvents.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/windows/Attention.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(HeroManager);

namespace {

constexpr double kAfterPopUp = 0.1;  // s; the tap that closed one is not meant for what lay behind it

bool IsHomeCovered() {
  // If a pop-up closed at 5.00 s, a tap at 5.05 s is dropped, while one at 5.20 s counts unless
  // the attention is taken.
  return Clock::Real() - UIPopup::LastClosedTime() < kAfterPopUp || Attention::IsTaken(Attention::ToShowHeroes);
}

}  // namespace

void HeroManager::OnInitialize() {
  Base::OnInitialize();
  TesselUserInventory& inventory = *TesselManager::Inst()->Inventory;
  Callback<> refresh{this, &HeroManager::RefreshPredefinedItems};
  inventory.Cards.AddListener(refresh, true);
  inventory.Heroes.AddListener(refresh, true);
  // The label is put together in code, so a new language needs it written anew.
  LocalizationEvents::OnLanguageChanged->Add(this, [this](LanguagePreset*) { RefreshPredefinedItems(); });
  if (mainRagdoll) mainRagdoll->onTapAction.Add(this, &HeroManager::OnRagdollClicked);
  for (const auto& model : {templateCommon, templateRare, templateEpic, templateLegendary})
    model->GetObject()->SetActive(false);
}

const Ref<HeroVisualizerListElement>& HeroManager::TemplateOf(Rarity rarity) const {
  switch (rarity) {
    case Rarity::Rare:
      return templateRare;
    case Rarity::Epic:
      return templateEpic;
    case Rarity::Legendary:
      return templateLegendary;
    default:
      return templateCommon;
  }
}

void HeroManager::RefreshPredefinedItems() {
  if (SharedCatalog::Heroes->IsEmpty()) return;
  const InventoryContainer<InventoryHero>& heroes = TesselManager::Inst()->Inventory->Heroes;
  for (const auto& [id, entry] : *SharedCatalog::Heroes) {
    Shared<InventoryHero> hero = heroes.Find(id);
    // A hero of the catalogue whom the inventory doesn't hold gets no cell.
    if (!hero) continue;
    if (Ref<HeroVisualizerListElement> cell = Find(id))
      cell->Visualize(hero);
    else
      AddCell(TemplateOf(entry->Rarity()), hero);
  }
  // Locked heroes are in the inventory, too, and count towards the total: with 12 of 30 unlocked,
  // the text starts out as 12/30.
  auto unlocked = std::ranges::count_if(heroes, &InventoryHero::IsUnlocked);
  Text count = LocalizationOrder::FixOrder(Format("{0}/{1}", int(unlocked), heroes.Value.Count()));
  heroesLabel->SetTextValue(Localization::Translate("Heroes") + " " + count);
}

void HeroManager::OnRagdollClicked() {
  if (!Manager()->navigationManager.arenaElement->IsVisiableHierarchy() || IsHomeCovered()) return;
  if (!TesselManager::Inst()->Teams->Current) uiElement->Show();
}

}  // namespace game
