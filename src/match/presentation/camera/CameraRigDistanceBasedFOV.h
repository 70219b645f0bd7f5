#pragma once

#include "engine/graphics/rig/VirtualCamera.h"
#include "foundation/core/Engine.h"

namespace game {

// Sees wider while the camera moves fast or is close to its target.
class CameraRigDistanceBasedFOV : public Component {
  DESCRIBED(CameraRigDistanceBasedFOV, Component)

 public:
  enum class Target { Follow, LookAt };

  FIELD(cameraTransform, Ref<Transform>);  // the main camera, unless content names another
  FIELD(target, Target) = Target::Follow;
  FIELD(damping, float) = 0.1f;
  FIELD(minDistance, float) = 0;
  FIELD(maxDistance, float) = 10;
  FIELD(minSpeed, float) = 0;  // metres in a frame
  FIELD(maxSpeed, float) = 0.05f;
  FIELD(minFov, float) = 55;
  FIELD(maxFov, float) = 65;

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  Ref<VirtualCamera> CVCamera;
  Vector3 prevPosition;
};
ENUM_NAMES(CameraRigDistanceBasedFOV::Target, Follow, LookAt)

}  // namespace game
