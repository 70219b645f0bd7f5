#pragma once

#include "engine/world/WiredEvent.h"
#include "foundation/core/AutorefMono.h"

namespace game {

// Its object's collider holds the runners back until the match's intros are over. Every peer goes by the shared clock.
class RaceStartGate : public AutorefMono {
  DESCRIBED(RaceStartGate, AutorefMono)

 public:
  FIELD(onOpened, WiredEvent);

  void OnEachFrame() override;
};

}  // namespace game
