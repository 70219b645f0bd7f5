/*
 * Turns the bones of a model into a body of physics parts, either as objects of their own or on
 * the bones themselves. Both ways walk the table from Parts(), where parents come first, so that a
 * parent is already made when its index is looked up. The results are collected under the same
 * indexes, and Finish then sets the special layers and ties the joints. Wrong names, missing
 * parents and missing bones end in a log line, not an exception.
 */
#include "match/hero/rig/RagdollPreset.h"

#include "engine/base/Log.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/Constants.h"

namespace game {

REGISTER(RagdollPreset);
REGISTER(HumanoidRagdollPreset);

namespace {

bool IsBone(const Text& name) { return name.EndsWith("_bone"); }
bool IsPart(const Text& name) { return name.EndsWith("_physics") || name.EndsWith("_collider"); }

Transform* AddPart(const Text& name, Transform* parent) {
  Object* part = NewObject(name, parent);
  // The layer for parts in general; Finish gives the anchor and the sphere another one.
  part->SetLayer(Constants::Layers->HERO);
  return part->GetTransform();
}

}  // namespace

// The bone is only a source for the pose: the new part hangs below physicsParent. If the bone is
// missing, a part that already has this name is still returned, or null if there is none. An
// existing part is returned as it is, without being moved to the bone.
Transform* RagdollPreset::CreatePart(const Text& boneName, const Text& physicsName, Transform* physicsParent,
                                     Transform* bonesRoot) {
  if (!IsBone(boneName) || !physicsName.EndsWith("_physics")) {
    Log::Error("Wrong Bone, Physics pair : " + boneName + ", " + physicsName);
    return nullptr;
  }
  if (!physicsParent) {
    Log::Error("Physics Parent is Null");
    return nullptr;
  }
  Ref<Transform> bone = bonesRoot ? Tools::FindChild<Transform>(bonesRoot, {boneName}) : nullptr;
  Ref<Transform> existing = Tools::FindChild<Transform>(physicsParent, {physicsName});
  if (!bone) {
    Log::Error("Bone is not found! : " + boneName);
    return existing.Get();
  }
  if (existing) {
    Log::Error("Physics part is already created : " + physicsName);
    return existing.Get();
  }
  Transform* part = AddPart(physicsName, physicsParent);
  // The pose is copied in world space but the scale is local, so sizes match only if the physics
  // parents are scaled like the bones' parents.
  part->SetPose(bone->Position(), bone->Rotation());
  part->SetLocalScale(bone->LocalScale());
  return part;
}

Transform* RagdollPreset::CreatePart(const Text& physicsName, Transform* physicsParent, Vector3 localPosition,
                                     Quaternion localRotation, Vector3 localScale) {
  if (Transform* existing = GetPhysicsTransform(physicsName, physicsParent)) {
    Log::Error("Physics part is already created : " + physicsName);
    return existing;
  }
  // Null from the lookup can mean a wrong name, no parent or simply no part yet. The first two
  // were logged there already, so this ends quietly, and only the third goes on to build.
  if (!IsPart(physicsName) || !physicsParent) return nullptr;
  Transform* part = AddPart(physicsName, physicsParent);
  part->SetLocalPosition(localPosition);
  part->SetLocalRotation(localRotation);
  part->SetLocalScale(localScale);
  return part;
}

// A wrong name or a null parent is logged; a part that just isn't there gives null without a line,
// which CreatePart relies on to test for one.
Transform* RagdollPreset::GetPhysicsTransform(const Text& physicsName, Transform* physicsParent) {
  if (!IsPart(physicsName))
    Log::Error("Wrong Physics name : " + physicsName);
  else if (!physicsParent)
    Log::Error("Physics Parent is Null");
  else
    return Tools::FindChild<Transform>(physicsParent, {physicsName}).Get();
  return nullptr;
}

Transform* RagdollPreset::GetBoneTransform(const Text& boneName, Transform* boneParent) {
  if (!IsBone(boneName))
    Log::Error("Wrong Bone name : " + boneName);
  else if (!boneParent)
    Log::Error("Bone Parent is Null");
  else
    return Tools::FindChild<Transform>(boneParent, {boneName}).Get();
  return nullptr;
}

// ---- The humanoid body

struct HumanoidRagdollPreset::Part {
  // Refers to the preset's own field and is no copy: Finish knows the anchor and the sphere by
  // this address, and the list must not outlive the preset.
  const BodyPartPreset& preset;
  const char* bone;  // the feet have none
  const char* physics;
  int parent;  // its place in this list: what it hangs below, and what its joint holds on to; -1: none
};

std::vector<HumanoidRagdollPreset::Part> HumanoidRagdollPreset::Parts() const {
  using namespace Constants::HeroParts;
  // The last number is a row in this table, so a row put in between shifts those after it. The
  // left foot is row 6 and names 5, the left knee, which names 1, the left femur, which names 0,
  // the pelvis.
  return {{pelvis, PELVIS_BONE, PELVIS_COLLIDER, -1},
          {left_femur, LEFT_FEMUR_BONE, LEFT_FEMUR_COLLIDER, 0},
          {right_femur, RIGHT_FEMUR_BONE, RIGHT_FEMUR_COLLIDER, 0},
          {middle, MIDDLE_BONE, MIDDLE_COLLIDER, 0},
          {anchor, ANCHOR_BONE, ANCHOR_COLLIDER, 0},
          {left_knee, LEFT_KNEE_BONE, LEFT_KNEE_COLLIDER, 1},
          {left_foot, nullptr, LEFT_FOOT_COLLIDER, 5},
          {right_knee, RIGHT_KNEE_BONE, RIGHT_KNEE_COLLIDER, 2},
          {right_foot, nullptr, RIGHT_FOOT_COLLIDER, 7},
          {breast, BREAST_BONE, BREAST_COLLIDER, 3},
          {head, HEAD_BONE, HEAD_COLLIDER, 9},
          {left_shoulder, LEFT_SHOULDER_BONE, LEFT_SHOULDER_COLLIDER, 9},
          {left_arm, LEFT_ARM_BONE, LEFT_ARM_COLLIDER, 11},
          {left_hand, LEFT_HAND_BONE, LEFT_HAND_COLLIDER, 12},
          {right_shoulder, RIGHT_SHOULDER_BONE, RIGHT_SHOULDER_COLLIDER, 9},
          {right_arm, RIGHT_ARM_BONE, RIGHT_ARM_COLLIDER, 14},
          {right_hand, RIGHT_HAND_BONE, RIGHT_HAND_COLLIDER, 15},
          {sphere, ANCHOR_SPHERE_BONE, ANCHOR_SPHERE_COLLIDER, 4}};
}

void HumanoidRagdollPreset::CreateRagdoll(Transform* physicsRoot, Transform* bonesRoot) {
  std::vector<Transform*> made;
  for (const Part& part : Parts()) {
    Transform* parent = part.parent < 0 ? physicsRoot : made[size_t(part.parent)];
    // Every part gets an entry, because later rows and Finish find their parent by its index.
    made.push_back(part.preset.ApplyTo(part.bone ? CreatePart(part.bone, part.physics, parent, bonesRoot)
                                                 : CreatePart(part.physics, parent)));
  }
  Finish(made);
}

void HumanoidRagdollPreset::CreateAttachedRagdoll(Transform* bonesRoot) {
  std::vector<Transform*> made;
  // Feet have no bone and get null, which keeps the indexes in step. No row names a foot as its
  // parent, so nothing hangs on these gaps.
  for (const Part& part : Parts())
    made.push_back(part.bone ? part.preset.ApplyTo(GetBoneTransform(part.bone, bonesRoot)) : nullptr);
  Finish(made);
}

void HumanoidRagdollPreset::DestroyAttachedRagdoll(Transform* bonesRoot) {
  for (const Part& part : Parts())
    if (part.bone) part.preset.DestroyFrom(GetBoneTransform(part.bone, bonesRoot));
}

void HumanoidRagdollPreset::DestroyRagdoll(Transform* physicsRoot) {
  // Only the root is destroyed here, since the parts were built below it. Null, for a body that
  // was never built, does nothing.
  if (physicsRoot) Destroy(Ref<Object>(physicsRoot->GetObject()));
}

void HumanoidRagdollPreset::Finish(const std::vector<Transform*>& made) {
  auto parts = Parts();
  for (size_t i = 0; i < parts.size(); ++i) {
    // Feet of an attached ragdoll are null here.
    if (!made[i]) continue;
    if (&parts[i].preset == &anchor) made[i]->GetObject()->SetLayer(Constants::Layers->IGNORE_ALL);
    if (&parts[i].preset == &sphere) made[i]->GetObject()->SetLayer(Constants::Layers->IGNORE_HERO);
    // The pelvis has parent -1 and is tied to nothing.
    if (parts[i].parent >= 0) ConnectJoint(made[i], made[size_t(parts[i].parent)]);
  }
}

void HumanoidRagdollPreset::ConnectJoint(Transform* joint, Transform* rigidBody) {
  // A part without a joint is left alone, and so is a joint whose parent is null.
  if (Ref<Joint> tie = joint->Get<Joint>(); tie && rigidBody) tie->Connect(rigidBody->Get<RigidBody>().Get());
}

}  // namespace game
