#pragma once

#include "engine/world/Component.h"
#include "engine/world/WiredEvent.h"
#include "foundation/core/Engine.h"

namespace game {

// Its object's collider holds the runners back until the match's intros are over. Every peer goes by the shared clock.
class RaceStartGate : public Component {
  DESCRIBED(RaceStartGate, Component)

 public:
  FIELD(onOpened, WiredEvent);

  void OnEachFrame() override;
};

}  // namespace game
