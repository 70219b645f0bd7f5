#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// The box collider of something that appears, such as a gate, waits until nobody would be caught in it.
class SolidWhenFree : public Component {
  DESCRIBED(SolidWhenFree, Component)

 public:
  void OnEnabled() override { Start(Harden()); }

 private:
  Routine Harden();
};

}  // namespace game
