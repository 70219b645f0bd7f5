#include "menu/heroes/views/HeroVisualizerLvlSlider.h"

#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"

namespace game {

REGISTER(HeroVisualizerLvlSlider);

void HeroVisualizerLvlSlider::UpdateUI(const InventoryHero& hero) {
  constexpr int kNeverEnough = 999999;
  int need = hero.IsUpgradeable() ? hero.GetRequiredCardsForUpgrade() : kNeverEnough;
  int have = TesselManager::Inst()->Inventory->GetAvailableCards(hero);
  lvlBarImage->sprite = have < need ? blueLvlBarSprite : greenLvlBarSprite;
  lvlSlider->SetValue(have < need ? float(have) / float(need) : 1);
}

}  // namespace game
