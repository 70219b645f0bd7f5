#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Sets how many frames a second the game aims at.
class TargetFrameRate : public Component {
  DESCRIBED(TargetFrameRate, Component)

 public:
  FIELD(setTargetFrameRate, int) = -1;  // 0 and below: whatever it is, within the bounds
  FIELD(maxAllowedTargetFrameRate, int) = 60;
  FIELD(minAllowedTargetFrameRate, int) = 30;

  void OnCreate() override;
};

}  // namespace game
