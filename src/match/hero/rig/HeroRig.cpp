/*
 * Gives access to a hero's bones by a fixed index, either taken from a syncher or found by name
 * under a root. Replace lets this rig take over the pose of the syncher's bones and then hands it
 * to the syncher to drive. SyncTransforms copies the pose of another rig, and GetBodyPart turns an
 * organ into its bone.
 */
#include "match/hero/rig/HeroRig.h"

#include "engine/world/Object.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/Constants.h"
#include "match/hero/rig/HeroTransformSyncher.h"

namespace game {

using namespace Constants::HeroParts;

// The order is the index used throughout: kOrgans in GetBodyPart and the syncher's Bones have to
// follow it.
const std::array<const char*, HeroRig::kBoneCount> HeroRig::kNames = {
    PELVIS_BONE,    LEFT_FEMUR_BONE,     LEFT_KNEE_BONE, RIGHT_FEMUR_BONE,   RIGHT_KNEE_BONE,
    MIDDLE_BONE,    BREAST_BONE,         HEAD_BONE,      LEFT_SHOULDER_BONE, LEFT_ARM_BONE,
    LEFT_HAND_BONE, RIGHT_SHOULDER_BONE, RIGHT_ARM_BONE, RIGHT_HAND_BONE};

HeroRig::HeroRig(const HeroTransformSyncher& syncher) : bonesRoot(syncher.bonesRoot), All(syncher.Bones) {}

HeroRig::HeroRig(Transform* root) : bonesRoot(root) {
  for (int i = 0; i < kBoneCount; ++i) All[size_t(i)] = Tools::FindTransformViaName(root, kNames[size_t(i)]);
  // Renaming waits until the bones are found, because they are looked up by the names they had
  // before.
  for (const Ref<Transform>& node : root->GetAllInChildren<Transform>())
    if (node != root) node->GetObject()->SetName(node->Name().Cut(1));
}

void HeroRig::Replace(HeroTransformSyncher& syncher) {
  bonesRoot->SetPose(syncher.bonesRoot->Position(), syncher.bonesRoot->Rotation());
  bonesRoot->SetLocalScale(syncher.bonesRoot->LocalScale());
  for (size_t i = 0; i < kBoneCount; ++i) {
    const Transform& former = *syncher.Bones[i];
    All[i]->SetLocalPosition(former.LocalPosition());
    All[i]->SetLocalRotation(former.LocalRotation());
    All[i]->SetLocalScale(former.LocalScale());
  }
  syncher.Drive(bonesRoot.Get(), All);
}

void HeroRig::SyncTransforms(const HeroRig& target) {
  bonesRoot->SetPose(target.bonesRoot->Position(), target.bonesRoot->Rotation());
  bonesRoot->SetLocalScale(target.bonesRoot->LocalScale());
  // Only the pelvis has its local position copied; the other bones keep their own offsets from
  // their parents.
  pelvis->SetLocalPosition(target.pelvis->LocalPosition());
  for (size_t i = 0; i < kBoneCount; ++i) {
    if (Grows(int(i))) All[i]->SetLocalScale(target.All[i]->LocalScale());
    if (!IsHand(int(i))) All[i]->SetLocalRotation(target.All[i]->LocalRotation());
  }
}

Ref<Transform> HeroRig::GetBodyPart(BodyOrgan organ) const {
  constexpr BodyOrgan kOrgans[] = {
      BodyOrgan::Pelvis,   BodyOrgan::LeftFemur,     BodyOrgan::LeftKnee, BodyOrgan::RightFemur,   BodyOrgan::RightKnee,
      BodyOrgan::Middle,   BodyOrgan::Breast,        BodyOrgan::Head,     BodyOrgan::LeftShoulder, BodyOrgan::LeftArm,
      BodyOrgan::LeftHand, BodyOrgan::RightShoulder, BodyOrgan::RightArm, BodyOrgan::RightHand};
  const BodyOrgan* found = std::find(std::begin(kOrgans), std::end(kOrgans), organ);
  // The place in kOrgans is the index of the bone: Breast is at 6, and so is BREAST_BONE in
  // kNames. An organ that isn't listed gives null.
  return found == std::end(kOrgans) ? nullptr : All[size_t(found - kOrgans)];
}

}  // namespace game
