#pragma once

#include "menu/heroes/views/HeroVisualizer.h"

namespace game {

class HeroVisualizerHowToUnlock;
class HeroVisualizerLvlSlider;

// Also tells how far he is from his next level, or how to get him.
class HeroVisualizerExtended : public HeroVisualizer {
  DESCRIBED(HeroVisualizerExtended, HeroVisualizer)

 public:
  FIELD(cardsRequiredText, Ref<LocalizedText>);
  FIELD(enableOnUpgrade, List<Ref<UiRect>>);  // shown when the cards are there, whatever the coins
  FIELD(enableOnTopLevel, List<Ref<UiRect>>);
  FIELD(disableOnLocked, List<Ref<UiRect>>);
  FIELD(lvlSlider, Ref<HeroVisualizerLvlSlider>);
  FIELD(howToUnlock, Ref<HeroVisualizerHowToUnlock>);
  FIELD(showUpgradeLvlText, bool) = false;  // in place of the count, once the cards are there

  static bool HasCardsForUpgrade(const InventoryHero& hero);
  static Text UpgradeCaption(const InventoryHero& hero);  // "Lv.2 Upgrade"

  void Visualize(const Shared<InventoryHero>& hero) override;

 private:
  Text CardsCaption(const InventoryHero& hero) const;
};

}  // namespace game
