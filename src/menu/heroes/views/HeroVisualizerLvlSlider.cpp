/*
 * Sets the sprite and the fill of the card bar.
 */
#include "menu/heroes/views/HeroVisualizerLvlSlider.h"

#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"

namespace game {

REGISTER(HeroVisualizerLvlSlider);

void HeroVisualizerLvlSlider::UpdateUI(const InventoryHero& hero) {
  bool isAtTop = hero.IsUnlocked() && !hero.IsUpgradeable();
  int have = TesselManager::Inst()->Inventory->GetAvailableCards(hero);
  // Without a next level the need is out of reach, so a locked hero who can't be upgraded gets the
  // blue bar, all but empty.
  int need = hero.IsUpgradeable() ? hero.GetRequiredCardsForUpgrade() : std::numeric_limits<int>::max();
  lvlBarImage->sprite = isAtTop ? goldenLvlBarSprite : have < need ? blueLvlBarSprite : greenLvlBarSprite;
  // 5 of 20 cards fill 0.25; from 20 on it stays at 1.
  lvlSlider->SetValue(isAtTop || have >= need ? 1 : float(have) / float(need));
}

}  // namespace game
