/*
 * Blends the camera's rotation, distances and damping from one zone's values to this zone's, the
 * more so the deeper the target is inside the trigger. Process moves a step towards the blend each
 * time it is called, while ApplyPropertiesTo sets the values at once. Both do nothing while the
 * target is outside.
 */
#include "match/presentation/camera/CameraAnchor.h"

#include "engine/world/Clock.h"
#include "match/presentation/camera/AnchoredVirtualCamera.h"
#include "match/presentation/camera/CameraRigExtension.h"

namespace game {

REGISTER(CameraAnchor);

// The assignment is meant: the answer is also stored in IsLive. A zone without a trigger contains
// nothing.
bool CameraAnchor::Contains(Vector3 point) { return IsLive = trigger && trigger->Contains(point); }

void CameraAnchor::Process(AnchoredVirtualCamera& camera, const CameraAnchor& from) {
  Vector3 point = camera.CVCamera->Follow->Position();
  // This holds for a forced or default zone too: outside its trigger the camera keeps its present
  // values.
  if (!Contains(point)) return;
  // A normalized distance of 0.25 gives a weight of 0.75.
  float weight = 1 - trigger->GetNormalizedDistance(point);
  float dt = Clock::Delta();
  Framing& framing = *camera.CVTransposer;

  if (anchorRotation) {
    Quaternion start = from.GetTransform()->Rotation(), end = GetTransform()->Rotation();
    // If the two zones differ by 80 degrees, a weight of 0.75 puts the goal 60 degrees from the
    // start. The view then turns towards it by at most rotationSpeed * dt, so a sudden change of
    // zone doesn't make it jump.
    Quaternion goal = RotateTowards(start, end, weight * Angle(start, end));
    Transform* view = camera.GetTransform();
    view->SetRotation(RotateTowards(view->Rotation(), goal, rotationSpeed * dt));
  }
  // The blend is only the goal, and the value is damped towards it: from 3 to 7 at a weight of
  // 0.75 the goal is 6.
  auto approach = [&](float& value, float start, float end) {
    value = CameraRigExtension::InverseDamp(value, Lerp(start, end, weight), transitionDamping, dt);
  };
  if (overrideDistances) {
    // The other zone's distances count only if it overrides them; otherwise the blend starts from
    // the camera's defaults.
    approach(framing.minDistance, from.overrideDistances ? from.minDistance : camera.defaultMinDistance, minDistance);
    approach(framing.maxDistance, from.overrideDistances ? from.maxDistance : camera.defaultMaxDistance, maxDistance);
  }
  if (overrideDamping)  // x stands for all three
    for (float* axis : {&framing.damping.x, &framing.damping.y, &framing.damping.z})
      approach(*axis, from.overrideDamping ? from.damping.x : camera.defaultDamping.x, damping.x);
}

void CameraAnchor::ApplyPropertiesTo(AnchoredVirtualCamera& camera) {
  if (!Contains(camera.CVCamera->Follow->Position())) return;
  Framing& framing = *camera.CVTransposer;
  // Neither weight nor damping is used here, so the view jumps to the zone's rotation.
  if (anchorRotation) camera.GetTransform()->SetRotation(GetTransform()->Rotation());
  if (overrideDistances) framing.minDistance = minDistance, framing.maxDistance = maxDistance;
  if (overrideDamping) framing.damping = {damping.x, damping.y, damping.y};
}

}  // namespace game
