/*
 * Adds progress to the base view: cards held against cards needed, the level bar, the way to
 * unlock, and parts switched by the hero's state. Visualize runs the base first, then hands the
 * same hero to the helpers that are set.
 */
#include "menu/heroes/views/HeroVisualizerExtended.h"

#include "engine/world/Object.h"
#include "menu/heroes/views/HeroVisualizerHowToUnlock.h"
#include "menu/heroes/views/HeroVisualizerLvlSlider.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

REGISTER(HeroVisualizerExtended);

bool HeroVisualizerExtended::HasCardsForUpgrade(const InventoryHero& hero) {
  // The first test guards the second: the required cards are asked for only when there is a next
  // level.
  return hero.IsUpgradeable() &&
         TesselManager::Inst()->Inventory->ContainsCards(hero.CardId(), hero.GetRequiredCardsForUpgrade());
}

Text HeroVisualizerExtended::UpgradeCaption(const InventoryHero& hero) {
  // lvl counts from 0, so the next level is shown as lvl + 2.
  return Format(Localization::Translate("Lv.{0} Upgrade"), LocalizationOrder::FixOrder(hero.lvl + 2));
}

void HeroVisualizerExtended::Visualize(const Shared<InventoryHero>& hero) {
  HeroVisualizer::Visualize(hero);
  if (lvlSlider) lvlSlider->UpdateUI(*hero);
  if (howToUnlock) howToUnlock->UpdateUI(*hero);
  for (const Ref<UiRect>& part : enableOnUpgrade) part->GetObject()->SetActive(HasCardsForUpgrade(*hero));
  // Being unlocked is part of the test, so a locked hero doesn't pass for one at the top.
  for (const Ref<UiRect>& part : enableOnTopLevel)
    part->GetObject()->SetActive(hero->IsUnlocked() && !hero->IsUpgradeable());
  for (const Ref<UiRect>& part : disableOnLocked) part->GetObject()->SetActive(hero->IsUnlocked());
  if (cardsRequiredText) cardsRequiredText->SetTextValue(CardsCaption(*hero));
}

Text HeroVisualizerExtended::CardsCaption(const InventoryHero& hero) const {
  if (!hero.IsUpgradeable()) return Localization::Translate("MAX!");
  // With the flag on, a hero with 12 of 10 cards gets the upgrade caption; with it off, 12/10.
  if (showUpgradeLvlText && HasCardsForUpgrade(hero)) return UpgradeCaption(hero);
  int have = TesselManager::Inst()->Inventory->GetAvailableCards(hero);
  return LocalizationOrder::FixOrder(Format("{0}/{1}", have, hero.GetRequiredCardsForUpgrade()));
}

}  // namespace game
