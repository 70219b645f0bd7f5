#include "menu/heroes/HeroManager.h"

#include "menu/economy/offers/OfferManager.h"
#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"
#include "menu/shared/popups/UISlideshowPopUp.h"
#include "menu/shared/popups/UIVideoDescriptionPopUp.h"
#include "menu/shared/purchase/UIPurchasePopup.h"
#include "menu/shell/MenuManager.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/social/TesselTeams.h"
#include "telemetry/consent/PrivacyConsent.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationEvents.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/windows/UILoadingWindow.h"

namespace game {

REGISTER(HeroManager);

namespace {

constexpr double kAfterPopUp = 0.1;  // s; the tap that closed one is not meant for what lay behind it

bool IsHomeCovered() {
  if (Clock::Real() - UIPopup::LastClosedTime() < kAfterPopUp || PrivacyConsent::IsOpened()) return true;
  if (UILoadingWindow::HasInstanceCheck() && UILoadingWindow::Inst()->IsVisible()) return true;
  if (OfferManager::HasInstanceCheck() && OfferManager::Inst()->IsVisable()) return true;
  const UIPopupWindow* popups[] = {UIPopup::Main().Get(), UIPopup::Dark().Get(), UIPurchasePopup::Main().Get(),
                                   UIVideoDescriptionPopUp::Main().Get(), UISlideshowPopUp::Main().Get()};
  return std::ranges::any_of(popups, [](const UIPopupWindow* popup) { return popup && popup->IsOpen(); });
}

}  // namespace

void HeroManager::OnInitialize() {
  Base::OnInitialize();
  TesselUserInventory& inventory = *TesselManager::Inst()->Inventory;
  Callback<> refresh{this, &HeroManager::RefreshPredefinedItems};
  inventory.Cards.AddListener(refresh, true);
  inventory.Heroes.AddListener(refresh, true);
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
    if (!hero) continue;
    if (Ref<HeroVisualizerListElement> cell = Find(id))
      cell->Visualize(hero);
    else
      AddCell(TemplateOf(entry->Rarity()), hero);
  }
  auto unlocked = std::ranges::count_if(heroes, &InventoryHero::IsUnlocked);
  Text count = LocalizationOrder::FixOrder(Format("{0}/{1}", int(unlocked), heroes.Value.Count()));
  heroesLabel->SetTextValue(Localization::Translate("Heroes") + " " + count);
}

void HeroManager::OnRagdollClicked() {
  if (!Manager()->navigationManager.arenaElement->IsVisiableHierarchy() || IsHomeCovered()) return;
  if (!TesselManager::Inst()->Teams->Current) uiElement->Show();
}

}  // namespace game
