/*
 * Picks the materials of a collection cell by whether its hero is unlocked, then lets the base
 * class fill in the rest. A click on the cell's button passes the shown item's id to the hero
 * description panel.
 */
#include "menu/heroes/views/HeroVisualizerListElement.h"

#include "engine/world/Object.h"
#include "menu/heroes/HeroDescriptionUI.h"
#include "menu/shell/MenuManager.h"
#include "ui/core/UIButton.h"

namespace game {

REGISTER(HeroVisualizerListElement);

void HeroVisualizerListElement::OnCreate() {
  Get<UIButton>()->onClickKadraEvent.Add(this, &HeroVisualizerListElement::Click);
}

void HeroVisualizerListElement::Click() { MenuManager::Inst()->heroDescription->Show(ItemId()); }

void HeroVisualizerListElement::Visualize(const Shared<InventoryHero>& hero) {
  bool isUnlocked = hero->IsUnlocked();
  for (const Ref<Image>& image : defaultMaterialImages) image->material = isUnlocked ? nullptr : grayscaleMaterial;
  for (const Ref<Image>& image : additiveMaterialImages)
    image->material = isUnlocked ? additiveMaterial : grayscaleMaterial;
  // Hides a locked hero's trophies, though the base still writes the number.
  if (trophyText) trophyText->GetObject()->SetActive(isUnlocked);
  HeroVisualizerExtended::Visualize(hero);
}

}  // namespace game
