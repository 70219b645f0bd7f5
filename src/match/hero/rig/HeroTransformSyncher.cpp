/*
 * Poses a hero's render bones and describes them to its NetworkTransform. SetUp has to run first:
 * it finds the bones, has the simulated body built where the hero is active, and fills the network
 * targets. From then on an active hero copies its body onto Bones each frame, and the strike
 * tweens act on top of that. On the server it also sets how often the hero's client hears of other
 * objects. Bones and netTrans->targets share one order, that of HeroRig::Bone.
 */
#include "match/hero/rig/HeroTransformSyncher.h"

#include "engine/world/Object.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/HeadbuttAction.h"
#include "match/hero/movement/JumpKickAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PunchAction.h"
#include "match/hero/rig/RagdollMaker.h"
#include "match/net/sync/NetworkTransform.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"
#include "net/Connection.h"
#include "net/NetworkIdentity.h"

namespace game {

REGISTER(HeroTransformSyncher);

void HeroTransformSyncher::SetUp(Hero* owner) {
  hero = owner;
  if (hero->IsActive()) Get<RagdollMaker>()->CreateRagdoll();
  bonesRoot = Tools::FindTransformViaName(GetTransform(), Constants::HeroParts::BONES_PARENT);
  for (size_t i = 0; i < Bones.size(); ++i) Bones[i] = Tools::FindTransformViaName(bonesRoot, HeroRig::kNames[i]);
  m_scale = bonesRoot->LocalScale().x;
  netTrans = Get<NetworkTransform>();
  ShareBones();
  RenderRig = std::make_unique<HeroRig>(*this);
}

// The pelvis tells where the hero is. Of the others only turns travel, and the size of those that strike; hands follow
// their arms.
void HeroTransformSyncher::ShareBones() {
  constexpr float kFarthest = std::numeric_limits<float>::max();
  const CompressionSettings anywhere(CompressionMethod::None, -kFarthest, kFarthest);
  const CompressionSettings near(CompressionMethod::ToByte, -0.7f, 0.7f);
  const CompressionSettings turn(CompressionMethod::ToShort, 0, 360), size(CompressionMethod::ToByte, 0.5f, 5);
  auto targets = List<Shared<TransformSynchSettings>>::Empty();
  // Target i belongs to bone i: Drive swaps transforms by this index, and ProximityCheck takes
  // target 0 for the place of the whole object.
  for (int i = 0; i < HeroRig::kBoneCount; ++i) {
    bool isPelvis = i == HeroRig::Pelvis;
    TransformSpace space = isPelvis ? TransformSpace::Global : TransformSpace::Local;
    auto bone = Shared<TransformSynchSettings>::Make(Bones[size_t(i)], space, space);
    bone->interpolationBackTime = 0.02f;
    bone->extrapolateLimitTime = 0.3f;
    bone->positionSynchMode = isPelvis ? PositionSyncMode::XYZ : PositionSyncMode::NONE;
    bone->positionThreshold = isPelvis ? 0.01f : 0.02f;
    bone->posXCompress = bone->posYCompress = bone->posZCompress = isPelvis ? anywhere : near;
    bone->rotationSynchMode = HeroRig::IsHand(i) ? RotationSyncMode::NONE : RotationSyncMode::XYZ;
    bone->rotationThreshold = isPelvis ? 0.3f : 0.5f;
    bone->rotXCompress = bone->rotYCompress = bone->rotZCompress = turn;
    bone->scaleSynchMode = HeroRig::Grows(i) ? ScaleSyncMode::UNIFORM : ScaleSyncMode::NONE;
    bone->scaleXCompress = bone->scaleYCompress = bone->scaleZCompress = size;
    bone->Validate();
    targets.Add(bone);
  }
  netTrans->targets = targets;
}

// Only the transforms change. The settings made by ShareBones stay with their index, so the bones
// have to come in the order of HeroRig::Bone, and SetUp must have run.
void HeroTransformSyncher::Drive(Transform* root, const std::array<Ref<Transform>, HeroRig::kBoneCount>& bones) {
  bonesRoot = root;
  Bones = bones;
  for (int i = 0; i < HeroRig::kBoneCount; ++i) netTrans->targets[i]->target = Bones[size_t(i)];
}

void HeroTransformSyncher::SetScale(float value) {
  m_scale = value;
  // Scaling the root moves the pelvis, so its world position is put back afterwards. With the root
  // on the ground at scale 1 and the pelvis 0.56 above it, scale 2 would lift the pelvis to 1.12;
  // the last line returns it to 0.56.
  Vector3 pelvis = Bones[HeroRig::Pelvis]->Position();
  bonesRoot->SetLocalScale(Vector3(value));
  Bones[HeroRig::Pelvis]->SetPosition(pelvis);
}

void HeroTransformSyncher::OnFirstFrame() {
  if (!hero) return Destroy(Ref<Component>(this));
  if (!hero->IsActive()) return;
  Movement& movement = *hero->Movement;
  movement.punching->IsPunching.OnUpdated.Add(this, &HeroTransformSyncher::OnPunching);
  movement.headbutting->IsHeadbutting.OnUpdated.Add(this, &HeroTransformSyncher::OnHeadbutt);
  movement.OnActionsUpdated.Add(this, &HeroTransformSyncher::OnActionsUpdated);
  // Actions that were there before the subscription raise no event for it, so they are hooked up
  // by hand.
  OnActionsUpdated(&movement);
}

void HeroTransformSyncher::OnEachFrame() {
  if (!hero || !hero->IsActive()) return;
  SyncBones();
  ProximityCheck();
}

void HeroTransformSyncher::SyncBones() {
  BodyParts& body = *hero->Body;
  // In the order of HeroRig::Bone, parents before children: rotations are set in world space, and
  // turning a parent later would carry its children along.
  const BodyPart* parts[] = {&body.Pelvis,       &body.LeftFemur, &body.LeftKnee, &body.RightFemur,
                             &body.RightKnee,    &body.Middle,    &body.Breast,   &body.Head,
                             &body.LeftShoulder, &body.LeftArm,   nullptr,        &body.RightShoulder,
                             &body.RightArm,     nullptr};
  // Only the pelvis takes a position. The rest get turns alone, so the limbs keep the model's
  // lengths even where simulated joints give way.
  Bones[HeroRig::Pelvis]->SetPosition(body.Pelvis.trans->Position());
  for (size_t i = 0; i < Bones.size(); ++i)
    if (parts[i]) Bones[i]->SetRotation(parts[i]->trans->Rotation());  // hands follow their arms
  headbuttTween.Update(*Bones[HeroRig::Head]);
  leftPunchTween.Update(*Bones[HeroRig::LeftHand]);
  rightPunchTween.Update(*Bones[HeroRig::RightHand]);
  leftKickTween.Update(*Bones[HeroRig::LeftKnee]);
  rightKickTween.Update(*Bones[HeroRig::RightKnee]);
}

void HeroTransformSyncher::SendPose() {
  // The bones may still have the pose of the last frame; without this the old place would be sent.
  SyncBones();
  netTrans->SendInitial();
}

// ---- What strikes, grows

void HeroTransformSyncher::OnActionsUpdated(Movement* movement) {
  auto* kicking = movement->GetAction<JumpKickAction>();
  if (!kicking) return;
  // Removed first, because this runs again whenever the actions change, and a second subscription
  // would start the tween twice for one kick.
  kicking->OnKick.Remove(this, &HeroTransformSyncher::OnKick);
  kicking->OnKick.Add(this, &HeroTransformSyncher::OnKick);
}

void HeroTransformSyncher::OnPunching(bool starts) {
  if (starts) (hero->Movement->punching->side == Side::Left ? leftPunchTween : rightPunchTween).Play(punchTweenPreset);
}
void HeroTransformSyncher::OnKick(Side side) { KickTween(side).Play(kickTweenPreset); }
void HeroTransformSyncher::OnHeadbutt(bool starts) {
  if (starts) headbuttTween.Play(headbuttTweenPreset);
}

// ---- Whoever is far away is seen less often

void HeroTransformSyncher::ProximityCheck() {
  if (!net::NetworkServer::IsActive() || Clock::Now() < nextProximityCheck) return;
  Ref<PlayerData> record = hero->Character()->Data();
  Ref<NetworkPlayer> player = record ? record->NetPlayer() : nullptr;
  Ref<net::Connection> client = player ? player->Identity()->connectionToClient : nullptr;
  if (!client || !client->isReady) return;
  // Set only once a ready client is found; until then the check is tried again every frame.
  nextProximityCheck = Clock::Now() + 1;
  Vector3 here = Bones[HeroRig::Middle]->Position();
  for (NetworkTransform& other : *NetworkTransform::Spawned) {
    auto* listener = other.Listeners.Find(client->connectionId);
    if (&other == netTrans || !listener || other.targets.IsEmpty() || !other.targets[0]->target) continue;
    float distance = LengthSquared(other.targets[0]->target->Position() - here);
    // The distances are squared: 9 stands for 3 units, 900 for 30. An object 10 units away gives
    // 100, so at least 0.03 between sends; if its own SendInterval() is 0.05, max keeps 0.05.
    float least = distance < 9 ? 0 : distance < 900 ? 0.03f : 0.095f;
    listener->sendInterval = std::max(other.SendInterval(), least);
  }
}

}  // namespace game
