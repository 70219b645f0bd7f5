/*
 * Picks the main camera as target when none is set, then sets the object's rotation anew in each
 * late frame, either copied from the target or computed from the way to it.
 */
#include "foundation/scene/LookAtTarget.h"

#include "engine/graphics/Camera.h"

namespace game {

REGISTER(LookAtTarget);

namespace {

Vector3 Direction(LookAtTarget::Axis axis) {
  using Axis = LookAtTarget::Axis;
  switch (axis) {
    case Axis::down:
      return -Vector3::Up();
    case Axis::left:
      return -Vector3::Right();
    case Axis::right:
      return Vector3::Right();
    case Axis::forward:
      return Vector3::Forward();
    case Axis::back:
      return -Vector3::Forward();
    // Covers both up and none.
    default:
      return Vector3::Up();
  }
}

}  // namespace

void LookAtTarget::OnCreate() {
  if (target || !useCameraAsTarget) return;
  if (Ref<Camera> camera = Camera::MainOrAny()) target = camera->GetTransform();
}

void LookAtTarget::OnLateFrame() {
  if (!target) return;
  if (asFlatAsPicture) return GetTransform()->SetRotation(target->Rotation());
  Vector3 way = target->Position() - GetTransform()->Position();
  // The multiplier works on world axes: with (1, 0, 1) a way of (3, 4, 5) becomes (3, 0, 5).
  GetTransform()->SetRotation(Look((inversed ? -way : way) * positionMultiplier, Direction(LookAxis)));
}

}  // namespace game
