#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// The box collider of something that appears, such as a gate, waits until nobody would be caught in it.
class SolidWhenFree : public AutorefMono {
  DESCRIBED(SolidWhenFree, AutorefMono)

 public:
  void OnEnabled() override { Start(Harden()); }

 private:
  Routine Harden();
};

}  // namespace game
