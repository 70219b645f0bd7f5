/*
 * Derives a field of view from how far the camera moved since the last frame and how close it is
 * to the watched target, then eases the virtual camera toward it. OnCreate stores the first
 * position, or the first frame would count a jump from the origin.
 */
#include "match/presentation/camera/CameraRigDistanceBasedFOV.h"

#include "engine/graphics/Camera.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "foundation/math/MathX.h"
#include "match/presentation/camera/CameraRigExtension.h"

namespace game {

REGISTER(CameraRigDistanceBasedFOV);

void CameraRigDistanceBasedFOV::OnCreate() {
  CVCamera = Get<VirtualCamera>();
  if (!cameraTransform)
    if (Ref<Camera> main = Camera::MainOrAny()) cameraTransform = main->GetTransform();
  if (cameraTransform) prevPosition = cameraTransform->Position();
}

void CameraRigDistanceBasedFOV::OnEachFrame() {
  const Ref<Transform>& watched = target == Target::Follow ? CVCamera->Follow : CVCamera->LookAt;
  if (!cameraTransform || !watched) return;
  Vector3 position = cameraTransform->Position();
  float speed = Distance(position, std::exchange(prevPosition, position));
  float haste = MathX::InverseLerp(minSpeed, maxSpeed, speed);
  float nearness = 1 - MathX::InverseLerp(minDistance, maxDistance, Distance(watched->Position(), position));
  // The stronger cause wins and they do not add up: a haste of 0.5 and a nearness of 0.8 give 0.8,
  // so 63 between 55 and 65.
  float goal = Lerp(minFov, maxFov, std::max(haste, nearness));
  CVCamera->fieldOfView = CameraRigExtension::InverseDamp(CVCamera->fieldOfView, goal, damping, Clock::RealDelta());
}

}  // namespace game
