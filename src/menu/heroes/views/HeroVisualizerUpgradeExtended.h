#pragma once

#include "menu/heroes/views/HeroVisualizerExtended.h"

namespace game {

class VideoDescriptionTrigger;

// The view of the hero's panel: also what the next level adds, and the film of his power.
class HeroVisualizerUpgradeExtended : public HeroVisualizerExtended {
  DESCRIBED(HeroVisualizerUpgradeExtended, HeroVisualizerExtended)

 public:
  FIELD(damageUpgradeValue, Ref<LocalizedText>);
  FIELD(hitpointsUpgradeValue, Ref<LocalizedText>);
  FIELD(videoDescriptionTrigger, Ref<VideoDescriptionTrigger>);

  void Visualize(const Shared<InventoryHero>& hero) override;

 private:
  void Explain(const ProgressiveSuperpower& power);
};

}  // namespace game
