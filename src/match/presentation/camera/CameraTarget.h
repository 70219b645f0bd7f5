#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Something that the match's camera keeps in view, besides the local player's hero.
class CameraTarget : public Component {
  DESCRIBED(CameraTarget, Component)

 public:
  FIELD(radius, float) = 0.5f;
  FIELD(weight, float) = 0.5f;

  void OnFirstFrame() override;
};

}  // namespace game
