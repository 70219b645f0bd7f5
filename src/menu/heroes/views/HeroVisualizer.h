#pragma once

#include "menu/shared/items/ItemVisualizerBase.h"
#include "models/OwnedItems.h"

namespace game {

// A hero with his numbers. Content may leave out any of them.
class HeroVisualizer : public ItemVisualizerBase<InventoryHero> {
  DESCRIBED(HeroVisualizer, ItemVisualizerBase<InventoryHero>)

 public:
  FIELD(levelText, Ref<LocalizedText>);
  FIELD(trophyText, Ref<LocalizedText>);
  FIELD(damageText, Ref<LocalizedText>);
  FIELD(hitpointsText, Ref<LocalizedText>);
  FIELD(speedText, Ref<LocalizedText>);
  FIELD(superNameText, Ref<LocalizedText>);
  Event<Shared<InventoryHero>> OnUpdated;

  void Visualize(const Shared<InventoryHero>& hero) override;
};

}  // namespace game
