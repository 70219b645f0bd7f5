/*
 * Keeps one jointed body for each size of a hero and swaps them. Init files the hero's own body
 * under 1, CreateScaledBody builds further ones and leaves them inactive, and ScaleBody puts one
 * in place of the current. IsItSafeToScale tells whether there is room for a size and yields the
 * pelvis position that ScaleBody wants.
 */
#include "match/hero/rig/HeroPhysicsScaler.h"

#include "engine/base/Format.h"
#include "engine/physics/Physics.h"
#include "engine/world/Object.h"
#include "foundation/core/Tools.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/GrabAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/hero/rig/RagdollMaker.h"
#include "match/hero/rig/RigPreset.h"

namespace game {

REGISTER(HeroPhysicsScaler);

namespace {

struct BonePose {
  Transform* bone;
  Vector3 position, scale;
  Quaternion rotation;

  void Restore() const {
    bone->SetLocalPosition(position);
    bone->SetLocalRotation(rotation);
    bone->SetLocalScale(scale);
  }
};

std::vector<BonePose> PosesFrom(Transform& root) {
  std::vector<BonePose> poses;
  for (const Ref<Transform>& bone : root.GetAllInChildren<Transform>())
    poses.push_back({bone.Get(), bone->LocalPosition(), bone->LocalScale(), bone->LocalRotation()});
  return poses;
}

}  // namespace

// Sizes are map keys, so they are rounded to make nearly equal floats meet: 1.254 and 1.25 both
// become 1.25.
float HeroPhysicsScaler::KeyOf(float scale) { return Tools::Round(scale, 2); }

Ref<HeroPhysicsScaler> HeroPhysicsScaler::Get(game::Hero* hero) {
  for (HeroPhysicsScaler& scaler : *Spawned)
    if (scaler.m_Hero == hero) return &scaler;
  auto* made = NewObject("physics_scaler")->AddComponent<HeroPhysicsScaler>();
  made->Init(hero);
  return made;
}

void HeroPhysicsScaler::Init(game::Hero* hero) {
  if (!hero->IsActive()) return Log::Error("HeroPhysicsScaler should be inited with an active hero");
  m_Hero = hero;
  const Transform& body = *hero->Body->PhysicsParent;
  GetTransform()->SetParent(hero->GetTransform());
  GetTransform()->SetPose(body.Position(), body.Rotation());
  rigPreset = RigPreset::Get(hero->HeroId());
  ragdollPreset = dynamic_cast<HumanoidRagdollPreset*>(hero->Get<RagdollMaker>()->preset.Get());
  ScaledBodies.Set(1, hero->Body);
  Initialize();
}

void HeroPhysicsScaler::OnDestroying() {
  AutoRefMonoSpawnable::OnDestroying();
  // The other bodies are made below this object and go with it, so the hero gets back the one it
  // was built with.
  if (m_Hero) m_Hero->Body = *ScaledBodies.Find(1);
}

void HeroPhysicsScaler::CreateScaledBody(float scale) {
  scale = KeyOf(scale);
  if (HasScaledBody(scale)) return Log::Error(Format("Scaled Body with value of ({0}) already exists", scale));

  // A part is made where its bone is, as large as that is drawn, and its joint takes that for the pose of rest.
  Transform& bones = *m_Hero->Syncher()->RenderRig->bonesRoot;
  // The drawn bones are borrowed as the pattern for the new body, so their pose is kept here and
  // put back at the end.
  const std::vector<BonePose> drawn = PosesFrom(bones);
  rigPreset->ApplyToBones(bones);
  bones.SetLocalScale(Vector3(scale));
  Transform* root = NewObject(Format("resized_physics_{0}", scale), this)->GetTransform();
  root->SetPose(bones.Position(), bones.Rotation());
  root->SetLocalScale(bones.LocalScale());
  ragdollPreset->CreateRagdoll(root, &bones);
  auto body = std::make_shared<BodyParts>();
  body->scale = scale;
  body->Setup(m_Hero.Get(), root);
  root->GetObject()->SetActive(false);
  ScaledBodies.Set(scale, body);
  for (const BonePose& pose : drawn) pose.Restore();
}

bool HeroPhysicsScaler::IsItSafeToScale(float scale, Vector3& pelvisPosition) const {
  scale = KeyOf(scale);
  const Transform& pelvis = *m_Hero->Body->Pelvis.trans;
  pelvisPosition = pelvis.Position();
  // A smaller body fits where the larger one is, so the pelvis stays and no room is looked for.
  if (m_Hero->Body->scale > scale) return true;
  LayerMask level = Constants::Layers->ENVIRONMENT_SHIFTED;
  RayHit ground;
  Vector3 above = pelvisPosition + Vector3(0, 0.05f, 0);  // in a ride the pelvis lies on the ground
  // Lifts the pelvis to the standing height of the new size if the ray meets ground; it never
  // lowers it.
  if (Physics::Ray(above, -Vector3::Up(), 10, {"Environment", "Mover"}, &ground))
    pelvisPosition.y = std::max(pelvisPosition.y, ground.point.y + RigPreset::kStandingHeight * scale);
  // One slot is enough, as only the difference between none and some matters. At scale 2 the
  // capsule has a radius of 0.46, and its top lies 1.9 from the present pelvis along the pelvis's
  // up direction.
  Collider* found[1];
  Vector3 top = pelvis.Position() + pelvis.Up() * 0.95f * scale;
  return Physics::OverlapCapsule(pelvisPosition, top, 0.23f * scale, level, found) == 0;
}

void HeroPhysicsScaler::ScaleBody(float scale, Vector3 pelvisPosition) {
  scale = KeyOf(scale);
  // The size must have been made by CreateScaledBody before this, unless it is 1.
  std::shared_ptr<BodyParts> body = ScaledBodies[scale], old = m_Hero->Body;
  body->PhysicsParent->SetPosition(pelvisPosition);
  if (body == old) return Log::Error("Hero already has that body applied");
  // Grips are undone while the old body is still the hero's, since they concern its parts.
  LetGo(*m_Hero);
  bool isSimulated = old->PhysicsParent->GetObject()->IsActive();  // not while a power stands in for the body
  old->PhysicsParent->GetObject()->SetActive(false);

  body->Pelvis.trans->SetPose(pelvisPosition, old->Pelvis.trans->Rotation());
  rigPreset->Apply(*body);
  Still(*body);
  // The old body is stilled too, or it could come back with stale speed when its size is next
  // chosen.
  Still(*old);
  m_Hero->Body = body;
  body->PhysicsParent->GetObject()->SetActive(isSimulated);
  for (const Ref<BodyPartController>& part : body->Controllers) part->OnHeroMovementModulesChanged();

  Movement& movement = *m_Hero->Movement;
  // A longer pause that is already running isn't cut short: with the clock at 10, a value of 12
  // stays, while 9 becomes 10.1.
  movement.disableUntil = std::max(movement.disableUntil, Clock::Now() + 0.1);
  if (scale < old->scale) movement.grabbing->DelayFor(0.2);
}

void HeroPhysicsScaler::ForEachBody(game::Hero& hero, const std::function<void(BodyParts&)>& visit) {
  // Looks for a scaler without making one, as Get would; a hero without one has just its present
  // body to visit.
  Ref<HeroPhysicsScaler> scaler = hero.GetInChildren<HeroPhysicsScaler>();
  if (!scaler) return visit(*hero.Body);
  for (const auto& [scale, body] : scaler->ScaledBodies) visit(*body);
}

void HeroPhysicsScaler::Still(const BodyParts& body) {
  for (BodyPart* part : body.All) {
    part->rigid->SetVelocity({});
    part->rigid->SetAngularVelocity({});
  }
}

void HeroPhysicsScaler::LetGo(game::Hero& hero) {
  for (const auto& action : hero.Movement->actions) action->Reset();
  // The transform's id serves as the group of the hero's parts, which tells whose part another
  // hero is holding.
  int group = hero.GetTransform()->Id();
  for (game::Hero& other : *game::Hero::Spawned) {
    const BodyParts& hands = *other.Body;
    for (const Ref<InteractableObject>& held : {hands.leftGrabObject, hands.rightGrabObject})
      if (held && held->groupId == group) other.Movement->grabbing->Reset();
  }
}

}  // namespace game
