#pragma once

#include "menu/heroes/views/HeroVisualizerExtended.h"

namespace game {

// A cell of the collection: grey while the hero is locked. Its button opens his panel.
class HeroVisualizerListElement : public HeroVisualizerExtended {
  DESCRIBED(HeroVisualizerListElement, HeroVisualizerExtended)

 public:
  FIELD(additiveMaterial, Ref<Material>);
  FIELD(grayscaleMaterial, Ref<Material>);
  FIELD(defaultMaterialImages, List<Ref<Image>>);
  FIELD(additiveMaterialImages, List<Ref<Image>>);

  void Visualize(const Shared<InventoryHero>& hero) override;
  void Click();

  void OnCreate() override;
};

}  // namespace game
