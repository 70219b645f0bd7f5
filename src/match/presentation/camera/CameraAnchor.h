#pragma once

#include "match/presentation/camera/CameraAnchorTrigger.h"

namespace game {

class AnchoredVirtualCamera;

// A zone of the arena with its own view: the camera turns as this object is turned.
class CameraAnchor : public Component {
  DESCRIBED(CameraAnchor, Component)

 public:
  FIELD(anchorRotation, bool) = false;
  FIELD(rotationSpeed, float) = 90;  // degrees in a second, at most
  FIELD(overrideDistances, bool) = false;
  FIELD(minDistance, float) = 3;
  FIELD(maxDistance, float) = 20;
  FIELD(overrideDamping, bool) = false;
  FIELD(damping, Vector3) = Vector3(1);
  FIELD(transitionDamping, float) = 1;  // seconds in which distances and damping change

  bool IsLive = false;               // it contained what was last looked for
  Ref<CameraAnchorTrigger> trigger;  // without one it contains nothing

  bool Contains(Vector3 point);
  void Process(AnchoredVirtualCamera& camera, const CameraAnchor& from);  // once a frame
  void ApplyPropertiesTo(AnchoredVirtualCamera& camera);                  // at once

  void OnCreate() override { trigger = GetInChildren<CameraAnchorTrigger>(); }
};

}  // namespace game
