/*
 * Looks up a target once at the first frame, then moves the object towards it in each late frame.
 * Smooth and immediate following share Follow and differ only in the share of the way they cover.
 */
#include "foundation/scene/FollowTarget.h"

#include "engine/world/Clock.h"
#include "foundation/core/SceneTools.h"

namespace game {

REGISTER(FollowTarget);

void FollowTarget::FindTarget() {
  switch (autodFindMethod) {
    case AutoFindMethod::None:
      return;
    case AutoFindMethod::InChilds:
      target = Tools::FindChild<Transform>(this, {targetName});
      return;
    case AutoFindMethod::InChildsOfRoot:
      target = Tools::FindChild<Transform>(GetTransform()->Root(), {targetName});
      return;
    case AutoFindMethod::InScene: {
      Ref<Object> found = Scenes::FindObject(targetName);
      // A search without a result clears a target that was set before.
      target = found ? found->GetTransform() : nullptr;
    }
  }
}

void FollowTarget::OnLateFrame() {
  if (interpolate)
    Interpolate();
  else
    SnapToTarget();
}

// At speed 30 and 60 frames a second the share is 0.5: half of the remaining way in each frame.
void FollowTarget::Interpolate() { Follow(Vector3(XLerpSpeed, YLerpSpeed, ZLerpSpeed) * Clock::Delta()); }

void FollowTarget::Follow(Vector3 share) {
  if (!target) return;
  Vector3 position = GetTransform()->Position(), goal = target->Position() + offset * offsetScale;
  // An axis that is switched off keeps the object's own coordinate.
  if (followXDimension) position.x = Lerp(position.x, goal.x, share.x);
  if (followYDimension) position.y = Lerp(position.y, goal.y, share.y);
  if (followZDimension) position.z = Lerp(position.z, goal.z, share.z);
  GetTransform()->SetPosition(position);
}

}  // namespace game
