#pragma once

#include "engine/world/Transform.h"
#include "foundation/core/Engine.h"

namespace game {

// Turns its object to face another one, or the camera.
class LookAtTarget : public Component {
  DESCRIBED(LookAtTarget, Component)
  ORDER(100)

 public:
  enum class Axis { none, up, down, left, right, forward, back };

  FIELD(target, Ref<Transform>);
  FIELD(useCameraAsTarget, bool) = true;            // when no target is set at the start
  FIELD(inversed, bool) = false;                    // faces away from it
  FIELD(asFlatAsPicture, bool) = false;             // turned as it is instead, for what shall not lean
  FIELD(LookAxis, Axis) = Axis::none;               // of the world, that its top turns to; none: up
  FIELD(positionMultiplier, Vector3) = Vector3(1);  // (1, 0, 1) turns it about the vertical only

  void OnCreate() override;
  void OnLateFrame() override;
};
ENUM_NAMES(LookAtTarget::Axis, none, up, down, left, right, forward, back)

}  // namespace game
