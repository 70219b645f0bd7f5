#include "match/hero/movement/GrabAction.h"

#include "engine/world/Object.h"
#include "match/hero/AimDriver.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/WalkAction.h"
#include "match/net/InputState.h"
#include "match/net/NetworkSceneObject.h"
#include "match/players/NetworkCharacter.h"

namespace game {

using namespace Constants::Hero;

namespace {

// Pushes and holds as in WalkAction.

// What it takes: the nearer edge lies within reach, and in front of it
constexpr float kReach = 2.25f, kWidest = 105;           // m, degrees
constexpr int kCheckInterval = 5, kTargetInterval = 30;  // steps; whether the load is still there, what else to take

// Arms without a target go forward, then up
constexpr double kForwardTime = 0.25;  // s
constexpr float kRaisedAhead = 0.2f, kArmsApart = 0.2f, kRaiseHold = 20;

// Reaching. The shoulder is pushed back as the hand is pulled.
constexpr float kHandPush = 6;
constexpr float kReachHold = 100;
constexpr float kFarSqr = 0.45f, kFarPull = 4.5f, kNearPull = 3;  // m^2
constexpr float kBendPush = 10, kBendHold = 20;

// Carrying: kg m/s in each step and hand. The ground bears the load: what lifts it and the chest presses shoulder and
// anchor down, so the sum is nothing and nobody flies with his load. A hero is heavier than a prop.
constexpr float kLiftOfBody = 60, kLiftOfThing = 15;
constexpr float kCarryHold = 4;

HandSide HandOf(Side side) { return side == Side::Left ? HandSide::Left : HandSide::Right; }

}  // namespace

GrabAction::GrabAction(Hero& hero) : RagdollBreakableAction(hero) {
  NetworkSceneObject::OnTakenAway->Add(this, &GrabAction::OnTakenAway);
}

void GrabAction::Destroy() { NetworkSceneObject::OnTakenAway->Remove(this, &GrabAction::OnTakenAway); }

void GrabAction::Update() {
  if (Clock::Steps() % kCheckInterval == 0) DropWhatIsGone();
  bool isWanted = input.Lift.State && !IsDelayed();
  IsGrabbing.SetValue(isWanted);
  if (!isWanted) {
    grabTarget = nullptr;
    if (!IsDelayed()) Body().DetachJoints();  // while it is held off it keeps what it has
    return;
  }
  if (!grabTarget || Clock::Steps() % kTargetInterval == 0) FindTarget();
  if (!grabTarget) return RaiseArms();
  for (Side side : {Side::Left, Side::Right}) {
    if (Body().GripOf(HandOf(side)).object)
      Carry(side);
    else
      Reach(side);
  }
}

void GrabAction::Reset() {
  IsGrabbing.SetValue(false);
  grabTarget = nullptr;
  Body().DetachJoints();
}

// A joint whose other body has ended would nail the hand to the air.
void GrabAction::DropWhatIsGone() {
  for (HandSide side : {HandSide::Left, HandSide::Right}) {
    BodyParts::Grip grip = Body().GripOf(side);
    if (!grip.holds) continue;
    bool isThere = grip.joint && grip.joint->IsHolding() && !grip.object.WasDestroyed();
    if (isThere && grip.joint->connectedBody) isThere = grip.joint->connectedBody->GetObject()->IsActiveInHierarchy();
    if (!isThere) Body().DetachJoint(side);
  }
}

void GrabAction::OnTakenAway(NetworkSceneObject* thing) {
  for (const Ref<InteractableObject>& held : {Body().leftGrabObject, Body().rightGrabObject})
    if (held && held->GetObject() == thing->GetObject()) Reset();
}

void GrabAction::FindTarget() {
  BodyParts& body = Body();
  Ref<InteractableObject> found = hero.Targeting->HasTarget ? hero.Targeting->Target()
                                  : body.leftGrabObject     ? body.leftGrabObject
                                                            : body.rightGrabObject;
  if (!found) return;
  Vector3 way = found->GetTransform()->Position() - body.Breast.Position(), ahead = body.Breast.Forward();
  way.y = ahead.y = 0;
  grabSqrDistance = LengthSquared(way) - found->radius * found->radius;
  if (grabSqrDistance >= kReach * kReach || Angle(ahead, way) >= kWidest) return;
  grabTarget = found;
  auto* part = dynamic_cast<BodyPartController*>(found.Get());
  if (!part || !part->hero) return;
  // Whoever lies there is lifted by his hips, and nobody by his head.
  if (part->hero->Character()->HealthState() != HealthState::Healthy)
    grabTarget = part->hero->Body->Pelvis.controller;
  else if (part->organ == BodyOrgan::Head)
    grabTarget = part->hero->Body->Middle.controller;
}

// Forward, then up.
void GrabAction::RaiseArms() {
  BodyParts& body = Body();
  Vector3 ahead = body.Breast.Forward(), aside = body.Breast.Right() * kArmsApart;
  Vector3 way = IsGrabbing.TimeElapsed() < kForwardTime ? ahead : body.Breast.Up() + ahead * kRaisedAhead;
  for (BodyPart* part : {&body.LeftShoulder, &body.LeftArm}) part->ATV1(part->Up(), way - aside, kRaiseHold);
  for (BodyPart* part : {&body.RightShoulder, &body.RightArm}) part->ATV1(part->Up(), way + aside, kRaiseHold);
}

void GrabAction::Carry(Side side) {
  BodyParts& body = Body();
  auto [shoulder, arm, hand] = body.ArmOf(side);
  Vector3 up = Vector3::Up() + body.Breast.Forward();
  shoulder.ATV1(shoulder.Up(), up, kCarryHold);
  arm.ATV1(arm.Up(), up, kCarryHold);
  if (!movement.walking->isOnGround) return;

  Ref<InteractableObject> load = body.GripOf(HandOf(side)).object;
  float strength = load->category == Category::Body ? kLiftOfBody : kLiftOfThing;
  body.AnchorSphere.Impulse({0, -strength, 0});
  body.Breast.Impulse({0, strength, 0});
  Vector3 lift = movement.control->direction * (strength / 2) + Vector3(0, strength, 0);
  if (load->rigid) load->rigid->Add(lift, ForceMode::Impulse);
  shoulder.Impulse(-lift);
}

void GrabAction::Reach(Side side) {
  BodyParts& body = Body();
  auto [shoulder, arm, hand] = body.ArmOf(side);
  hand.Push(Normalized(grabTarget->GetTransform()->Position() - hand.Position()) * kHandPush);
  if (!movement.walking->isOnGround || !grabTarget->coll) return;

  Vector3 goal = grabTarget->coll->Bounds().center, way = Normalized(goal - hand.Position());
  arm.ATV1(arm.Up(), way / 10, kReachHold);
  shoulder.ATV1(shoulder.Up(), way / 10, kReachHold);
  if (goal.y < body.Middle.Position().y) BendDown();
  Vector3 pull = way * (grabSqrDistance > kFarSqr ? kFarPull : kNearPull);
  shoulder.Push(-pull);
  hand.Push(pull);
}

void GrabAction::BendDown() {
  BodyParts& body = Body();
  Vector3 down = -Vector3::Up(), push = down * (kBendPush * ragdoll->appliedForce);
  body.Middle.Push(-push);
  for (BodyPart* part : {&body.LeftFoot, &body.RightFoot, &body.Breast}) part->Push(push);
  for (BodyPart* part : {&body.Breast, &body.Middle, &body.Pelvis})
    part->ATV1(part->Forward(), down, ragdoll->appliedForce * kBendHold);
}

}  // namespace game
