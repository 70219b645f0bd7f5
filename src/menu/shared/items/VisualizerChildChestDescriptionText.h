#pragma once

#include "menu/shared/items/BasicUniversalVisualizer.h"

namespace game {

// Tells on the label beside it what the chest of the view above may hold.
class VisualizerChildChestDescriptionText : public Component {
  DESCRIBED(VisualizerChildChestDescriptionText, Component)

 public:
  FIELD(visualizer, Ref<BasicUniversalVisualizer>);  // the nearest above, unless content names one

  void Refresh();
  void OnCreate() override;
};

}  // namespace game
