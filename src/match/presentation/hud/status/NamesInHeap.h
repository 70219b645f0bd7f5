#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// While the bars of heroes lie over each other, so would their names: of those in the heap, only the opponent next to
// the local player's hero keeps his.
class NamesInHeap : public Component {
  DESCRIBED(NamesInHeap, Component)

 public:
  void OnLateFrame() override;
};

}  // namespace game
