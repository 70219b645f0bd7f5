#pragma once

#include "menu/heroes/views/HeroVisualizerListElement.h"
#include "menu/shared/items/InventoryManagerBase.h"

namespace game {

class ShowcaseRagdollVisualizer;

// The collection: a cell for every hero of the catalogue, owned or not.
class HeroManager : public InventoryManagerBase<HeroVisualizerListElement, InventoryHero> {
  using Base = InventoryManagerBase<HeroVisualizerListElement, InventoryHero>;
  DESCRIBED(HeroManager, Base)

 public:
  FIELD(heroesLabel, Ref<LocalizedTextMesh>);
  FIELD(templateCommon, Ref<HeroVisualizerListElement>);
  FIELD(templateRare, Ref<HeroVisualizerListElement>);
  FIELD(templateEpic, Ref<HeroVisualizerListElement>);
  FIELD(templateLegendary, Ref<HeroVisualizerListElement>);
  FIELD(mainRagdoll, Ref<ShowcaseRagdollVisualizer>);  // at home; a tap on him leads here

  void RefreshPredefinedItems();
  void OnRagdollClicked();

 protected:
  void OnInitialize() override;

 private:
  const Ref<HeroVisualizerListElement>& TemplateOf(Rarity rarity) const;
};

}  // namespace game
