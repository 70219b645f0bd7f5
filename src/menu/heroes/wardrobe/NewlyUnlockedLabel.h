#pragma once

#include "foundation/core/AutorefMono.h"
#include "menu/shared/items/IItemVisualizer.h"

namespace game {

// Marks the view above it while its item is new to the player.
class NewlyUnlockedLabel : public AutorefMono {
  DESCRIBED(NewlyUnlockedLabel, AutorefMono)

 public:
  FIELD(enableOnNewlyUnlocked, List<Ref<Object>>);

  const Ref<IItemVisualizer>& ItemVisualizer();
  void Refresh();

  void OnCreate() override;

 private:
  Ref<IItemVisualizer> itemVisualizer;
};

}  // namespace game
