#pragma once

#include "engine/world/Asset.h"
#include "match/hero/rig/BodyPartPreset.h"

namespace game {

// How a body of physics parts is made from the bones of a model. Bones are called "..._bone", parts "..._physics".
class RagdollPreset : public Asset {
  DESCRIBED(RagdollPreset, Asset)

 public:
  virtual void CreateRagdoll(Transform* physicsRoot, Transform* bonesRoot) = 0;  // parts of their own
  virtual void DestroyRagdoll(Transform* physicsRoot) = 0;
  virtual void CreateAttachedRagdoll(Transform* bonesRoot) = 0;  // physics on the bones themselves
  virtual void DestroyAttachedRagdoll(Transform* bonesRoot) = 0;

  // A new part, or the one that is there already; null and an error line where it can't be.
  virtual Transform* CreatePart(const Text& boneName, const Text& physicsName, Transform* physicsParent,
                                Transform* bonesRoot);  // where the bone is
  virtual Transform* CreatePart(const Text& physicsName, Transform* physicsParent) {
    return CreatePart(physicsName, physicsParent, {}, {}, Vector3(1));
  }
  virtual Transform* CreatePart(const Text& physicsName, Transform* physicsParent, Vector3 localPosition,
                                Quaternion localRotation, Vector3 localScale);

  // The first whose name contains this one, whatever the case.
  virtual Transform* GetPhysicsTransform(const Text& physicsName, Transform* physicsParent);
  virtual Transform* GetBoneTransform(const Text& boneName, Transform* boneParent);
};

// The body of 18 parts that all heroes have.
class HumanoidRagdollPreset : public RagdollPreset {
  DESCRIBED(HumanoidRagdollPreset, RagdollPreset)

 public:
  FIELD(pelvis, BodyPartPreset);
  FIELD(middle, BodyPartPreset);
  FIELD(anchor, BodyPartPreset);
  FIELD(left_femur, BodyPartPreset);
  FIELD(left_knee, BodyPartPreset);
  FIELD(left_foot, BodyPartPresetExtended);
  FIELD(right_femur, BodyPartPreset);
  FIELD(right_knee, BodyPartPreset);
  FIELD(right_foot, BodyPartPresetExtended);
  FIELD(breast, BodyPartPreset);
  FIELD(head, BodyPartPreset);
  FIELD(left_shoulder, BodyPartPreset);
  FIELD(left_arm, BodyPartPreset);
  FIELD(left_hand, BodyPartPreset);
  FIELD(right_shoulder, BodyPartPreset);
  FIELD(right_arm, BodyPartPreset);
  FIELD(right_hand, BodyPartPreset);
  FIELD(sphere, BodyPartPreset);

  void CreateRagdoll(Transform* physicsRoot, Transform* bonesRoot) override;
  void DestroyRagdoll(Transform* physicsRoot) override;
  void CreateAttachedRagdoll(Transform* bonesRoot) override;
  void DestroyAttachedRagdoll(Transform* bonesRoot) override;
  void ConnectJoint(Transform* joint, Transform* rigidBody);

 private:
  struct Part;
  std::vector<Part> Parts() const;                   // in order of building
  void Finish(const std::vector<Transform*>& made);  // layers and joints, once all are there
};

}  // namespace game
