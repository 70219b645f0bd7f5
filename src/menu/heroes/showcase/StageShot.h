#pragma once

#include "engine/graphics/Camera.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Borrows a camera while it is on: for a stage of its own, away from the bodies that stand on the others.
class StageShot : public Component {
  DESCRIBED(StageShot, Component)

 public:
  FIELD(camera, Ref<Camera>);
  FIELD(fieldOfView, float) = 30;

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void Aim(Vector3 position, Quaternion rotation, float angle);

  Vector3 m_FormerPosition;
  Quaternion m_FormerRotation;
  float m_FormerFieldOfView = 0;
};

}  // namespace game
