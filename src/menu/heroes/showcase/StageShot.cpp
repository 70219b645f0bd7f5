/*
 * Enabling saves the camera's position, rotation and field of view, then moves it to this
 * component's own pose and angle; disabling puts the saved three back.
 */
#include "menu/heroes/showcase/StageShot.h"

#include "engine/world/Transform.h"

namespace game {

REGISTER(StageShot);

void StageShot::OnEnabled() {
  // These three have to be read before Aim overwrites them.
  m_FormerPosition = camera->GetTransform()->Position();
  m_FormerRotation = camera->GetTransform()->Rotation();
  m_FormerFieldOfView = camera->fieldOfView;
  Aim(GetTransform()->Position(), GetTransform()->Rotation(), fieldOfView);
}

void StageShot::OnDisabled() {
  if (camera) Aim(m_FormerPosition, m_FormerRotation, m_FormerFieldOfView);
}

void StageShot::Aim(Vector3 position, Quaternion rotation, float angle) {
  camera->GetTransform()->SetPose(position, rotation);
  camera->fieldOfView = angle;
}

}  // namespace game
