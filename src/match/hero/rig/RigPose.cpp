/*
 * Records the local pose of a hierarchy and puts it onto another one whose transforms have the
 * same names.
 */
#include "match/hero/rig/RigPose.h"

#include "engine/base/Log.h"
#include "foundation/core/Tools.h"

namespace game {

REGISTER(RigPose);
REGISTER_AS(RigPose::Bone, "RigPoseBone");

namespace {

Vector3 Tidy(Vector3 v) { return Vector3::Each(&Tools::Equalize, v); }

}  // namespace

// Replaces the stored pose. Values are kept even where their flag is false; the flags only decide
// what is written when the pose is applied.
void RigPose::CreateFrom(Transform* root, bool setPosition, bool setRotation, bool setScale) {
  rig = List<Bone>::Empty();
  for (const Ref<Transform>& bone : root->GetAllInChildren<Transform>()) {
    Bone entry;
    entry.name = bone->Name();
    entry.setPos = setPosition;
    entry.pos = Tidy(bone->LocalPosition());
    entry.setRot = setRotation;
    entry.rot = Tidy(bone->LocalEulerAngles());
    entry.setScale = setScale;
    entry.scale = Tidy(bone->LocalScale());
    rig.Add(entry);
  }
}

void RigPose::ApplyTo(Transform* root) const {
  // Goes through the model, not the pose: a transform without an entry is logged and stays as it
  // was, while an entry without a transform goes unnoticed.
  for (const Ref<Transform>& transform : root->GetAllInChildren<Transform>()) {
    if (const Bone* bone = GetBone(transform->Name()))
      bone->ApplyTo(transform.Get());
    else
      Log::Error("Unable to find rig bone: " + transform->Name());
  }
}

void RigPose::Bone::ApplyTo(Transform* transform) const {
  // RigPose::ApplyTo has matched the names already, so this matters to direct callers.
  if (name != transform->Name()) return Log::Error("Bone names do not match " + name + " != " + transform->Name());
  if (setPos) transform->SetLocalPosition(pos);
  if (setRot) transform->SetLocalEulerAngles(rot);
  if (setScale) transform->SetLocalScale(scale);
}

}  // namespace game
