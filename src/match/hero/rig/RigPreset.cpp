/*
 * Keeps a hero's rest pose as places relative to other parts and lays it onto render bones or a
 * simulated body. Get caches one pose for each hero id, read from the character prefab: bones give
 * the places, except for the feet, which have none and come from the ragdoll preset. Both apply
 * methods start from the pelvis and go parents first, because they write world poses, and moving a
 * parent later would carry its children away.
 */
#include "match/hero/rig/RigPreset.h"

#include "foundation/core/Prefabs.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/rig/RagdollMaker.h"

namespace game {
namespace {

using namespace Constants::HeroParts;

// Parents first.
const std::pair<RelativeTransform RigPreset::*, const char*> kBones[] = {
    {&RigPreset::leftFemur, LEFT_FEMUR_BONE},
    {&RigPreset::leftKnee, LEFT_KNEE_BONE},
    {&RigPreset::rightFemur, RIGHT_FEMUR_BONE},
    {&RigPreset::rightKnee, RIGHT_KNEE_BONE},
    {&RigPreset::middle, MIDDLE_BONE},
    {&RigPreset::breast, BREAST_BONE},
    {&RigPreset::head, HEAD_BONE},
    {&RigPreset::leftShoulder, LEFT_SHOULDER_BONE},
    {&RigPreset::leftArm, LEFT_ARM_BONE},
    {&RigPreset::leftHand, LEFT_HAND_BONE},
    {&RigPreset::rightShoulder, RIGHT_SHOULDER_BONE},
    {&RigPreset::rightArm, RIGHT_ARM_BONE},
    {&RigPreset::rightHand, RIGHT_HAND_BONE},
    {&RigPreset::anchor, ANCHOR_BONE},
    {&RigPreset::anchorSphere, ANCHOR_SPHERE_BONE}};

}  // namespace

// Position and turn are taken in the origin's frame. With the origin at scale 2, a part 1 unit
// away is stored as 0.5; if the origin is turned 90 degrees about an axis and the part 120, the
// stored turn is 30.
RelativeTransform RelativeTransform::Of(const Transform& part, const Transform& origin) {
  return {origin.ToLocal(part.Position()), Inverse(origin.Rotation()) * part.Rotation(), part.LocalScale()};
}

// The reverse of Of: at an origin of scale 1 a stored 0.5 becomes 0.5 units, and a stored turn of
// 30 on an origin turned by 10 gives 40.
void RelativeTransform::ApplyTo(Transform& part, const Transform& origin) const {
  part.SetLocalScale(scale);
  part.SetPose(origin.ToWorld(pos), origin.Rotation() * rot);
}

std::shared_ptr<RigPreset> RigPreset::Get(const Text& heroId) {
  std::shared_ptr<RigPreset>& cached = CachedPresets->GetOrAdd(heroId);
  // Whoever asks for this id gets the same object, so a change to its places reaches them all.
  // Plain new is needed, as std::make_shared can't reach the private constructor.
  if (!cached) cached.reset(new RigPreset(heroId));
  return cached;
}

// A body's parts are made where the bones are.
RigPreset::RigPreset(const Text& heroId) {
  Ref<RagdollMaker> maker = Prefabs::GetCharacter<RagdollMaker>(heroId);
  Ref<Transform> bones = Tools::FindTransformViaName(maker->GetTransform(), BONES_PARENT);
  Ref<Transform> pelvis = Tools::FindTransformViaName(bones, PELVIS_BONE);
  m_PelvisRotation = pelvis->LocalRotation();
  for (auto [place, bone] : kBones)
    this->*place = RelativeTransform::Of(*Tools::FindTransformViaName(bones, bone), *pelvis);

  // The feet are read from its fields, so the prefab's preset has to be a HumanoidRagdollPreset.
  auto preset = dynamic_cast<HumanoidRagdollPreset*>(maker->preset.Get());
  for (auto [place, foot] : {std::pair(&leftFoot, &preset->left_foot), {&rightFoot, &preset->right_foot}})
    *place = {foot->localPos, Euler(foot->localRot), foot->localScale};
}

void RigPreset::ApplyToBones(Transform& bonesRoot) const {
  Ref<Transform> pelvis = Tools::FindTransformViaName(&bonesRoot, PELVIS_BONE);
  // Comes first, since the other places are worked out from the pelvis as it stands now.
  pelvis->SetLocalRotation(m_PelvisRotation);
  for (auto [place, bone] : kBones) (this->*place).ApplyTo(*Tools::FindTransformViaName(&bonesRoot, bone), *pelvis);
}

void RigPreset::Apply(BodyParts& body) const {
  // A knee comes before its foot, because the foot's origin must already be in its final place.
  // Apart from the feet, places count from the pelvis, even where a part hangs below another one.
  for (auto [place, part, origin] : std::initializer_list<std::tuple<const RelativeTransform*, BodyPart*, BodyPart*>>{
           {&leftFemur, &body.LeftFemur, &body.Pelvis},
           {&leftKnee, &body.LeftKnee, &body.Pelvis},
           {&leftFoot, &body.LeftFoot, &body.LeftKnee},
           {&rightFemur, &body.RightFemur, &body.Pelvis},
           {&rightKnee, &body.RightKnee, &body.Pelvis},
           {&rightFoot, &body.RightFoot, &body.RightKnee},
           {&middle, &body.Middle, &body.Pelvis},
           {&breast, &body.Breast, &body.Pelvis},
           {&head, &body.Head, &body.Pelvis},
           {&leftShoulder, &body.LeftShoulder, &body.Pelvis},
           {&leftArm, &body.LeftArm, &body.Pelvis},
           {&leftHand, &body.LeftHand, &body.Pelvis},
           {&rightShoulder, &body.RightShoulder, &body.Pelvis},
           {&rightArm, &body.RightArm, &body.Pelvis},
           {&rightHand, &body.RightHand, &body.Pelvis},
           {&anchor, &body.Anchor, &body.Pelvis},
           {&anchorSphere, &body.AnchorSphere, &body.Pelvis}})
    place->ApplyTo(*part->trans, *origin->trans);
}

}  // namespace game
