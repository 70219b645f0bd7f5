/*
 * Records the drawn pose of a hero and puts it onto another rig. The pelvis is kept in world space
 * and places the whole body; the other bones follow by their local values.
 */
#include "match/presentation/afterimages/CachedSnapshot.h"

#include "engine/world/Clock.h"
#include "match/hero/rig/HeroTransformSyncher.h"

namespace game {

CachedSnapshot CachedSnapshot::CopyFrom(const HeroTransformSyncher& syncher) {
  const HeroRig& rig = *syncher.RenderRig;
  CachedSnapshot pose{
      .pelvisPos = rig.pelvis->Position(), .pelvisRot = rig.pelvis->Rotation(), .timestamp = Clock::Now()};
  for (size_t i = 0; i < rig.All.size(); ++i) {
    pose.positions[i] = rig.All[i]->LocalPosition();
    pose.rotations[i] = rig.All[i]->LocalRotation();
    pose.scales[i] = rig.All[i]->LocalScale();
  }
  return pose;
}

void CachedSnapshot::ApplyTo(HeroRig& rig) const {
  // The root goes first, since moving it later would carry along what hangs below it.
  rig.bonesRoot->SetPosition(pelvisPos);
  rig.pelvis->SetPose(pelvisPos, pelvisRot);
  // Starts after the pelvis, whose world pose is already set and would be overwritten by local
  // values.
  for (size_t i = HeroRig::Pelvis + 1; i < rig.All.size(); ++i) {
    bool isHand = HeroRig::IsHand(int(i));
    // Hands take only their scale, the head takes scale and pose, and other bones take only their
    // pose.
    if (isHand || i == HeroRig::Head) rig.All[i]->SetLocalScale(scales[i]);
    if (isHand) continue;
    rig.All[i]->SetLocalPosition(positions[i]);
    rig.All[i]->SetLocalRotation(rotations[i]);
  }
}

}  // namespace game
