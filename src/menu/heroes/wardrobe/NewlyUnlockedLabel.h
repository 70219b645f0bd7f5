#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "menu/shared/items/IItemVisualizer.h"

namespace game {

// Marks the view above it while its item is new to the player.
class NewlyUnlockedLabel : public Component {
  DESCRIBED(NewlyUnlockedLabel, Component)

 public:
  FIELD(enableOnNewlyUnlocked, List<Ref<Object>>);

  const Ref<IItemVisualizer>& ItemVisualizer();
  void Refresh();

  void OnCreate() override;

 private:
  Ref<IItemVisualizer> itemVisualizer;
};

}  // namespace game
