#include "match/hero/movement/WalkAction.h"

#include "engine/base/Curve.h"
#include "engine/physics/Physics.h"
#include "match/hero/AimDriver.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/GrabAction.h"
#include "match/hero/movement/HeadbuttAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PunchAction.h"
#include "match/net/InputState.h"
#include "models/HeroConfig.h"

namespace game {

using namespace Constants::Hero;

namespace {

constexpr Vector3 kUp = Vector3::Up(), kDown = -Vector3::Up();

// From the cosine between where it is told to go and where it goes.
const Curve kTurnAssist{
    {{-1.0020599f, 1, -1.3180438f, -1.3180438f}, {1.0047475f, -0.06084659f, -0.09137662f, -0.09137662f}}};

Vector3 Flat(Vector3 v) { return {v.x, 0, v.z}; }

}  // namespace

WalkAction::WalkAction(Hero& hero) : RagdollBreakableAction(hero) {
  if (hero.IsActive()) prevBallPosition = Body().AnchorSphere.Position();
}

void WalkAction::Update() {
  CheckGround();
  ChooseState();
  if (IsDelayed()) return;
  if (ragdoll->State() == HeroState::Walk) Walk();
  if (ragdoll->State() == HeroState::Stand) Stand();
}

// ---- Ground

void WalkAction::SetOnGround(bool value) {
  if (isOnGround == value) return;
  isOnGround = value;
  onGroundChangeTime = Clock::Now();
}

void WalkAction::CheckGround() {
  double now = Clock::Now();
  BodyParts& body = Body();
  if (now < airTimeEnd) {
    SetOnGround(false);
  } else if (body.AnchorSphere.controller->GroundCheckRaycast() || body.LeftKnee.controller->GroundCheckRaycast() ||
             body.RightKnee.controller->GroundCheckRaycast()) {
    fallTimeStart = std::max(fallTimeStart, now + 0.6);
    coyoteTimeEnd = now + 0.2;
    SetOnGround(true);
  } else if (now > coyoteTimeEnd) {
    SetOnGround(false);
  }
}

void WalkAction::ChooseState() {
  if (isOnGround) {
    Vector3 stick = movement.control->rawDirection;
    bool isWalking = ragdoll->appliedForce > 0.5f && (stick.x != 0 || stick.z != 0);
    return ragdoll->SetState(isWalking ? HeroState::Walk : HeroState::Stand);
  }
  double left = fallTimeStart - Clock::Now();
  if (left < 0)
    ragdoll->SetState(HeroState::Fall);
  else if (left < 0.5)
    ragdoll->SetState(HeroState::Jump);
}

// ---- Standing

void WalkAction::Stand() {
  BodyParts& body = Body();
  const ControlState& control = *movement.control;
  const HeadbuttAction& headbutt = *movement.headbutting;
  float af = ragdoll->appliedForce;
  Vector3 counterForce = CounterForce * af;
  if (headbutt.dive) return StandDiving(counterForce);

  if (headbutt.dive.ElapsedSinceFalse() < 0.3) {  // getting up
    body.Breast.Push(counterForce);
    body.Pelvis.Push(-counterForce);
  }
  body.Breast.Push(counterForce);
  body.Head.ATV10(body.Head.Forward10(), control.lookDirection * 3, af * 3);
  body.Head.ATV1(body.Head.Up(), kUp, af * 5);
  body.Breast.ATV10(body.Breast.Up(), UP10, af * 8);
  body.Middle.ATV10(body.Middle.Up(), UP10, af * 8);
  body.Pelvis.ATV10(body.Pelvis.Up(), UP10, af * 6);
  if (!movement.punching->IsPunching) {
    body.Breast.ATV10(body.Breast.Forward10(), control.direction10, af * 8);
    body.Middle.ATV10(body.Middle.Forward10(), control.direction10, af * 8);
  }
  StandLegs(counterForce);
}

void WalkAction::StandLegs(Vector3 counterForce) {
  BodyParts& body = Body();
  float strength = ragdoll->appliedForce * 6;
  for (auto [femur, knee, foot] : {std::tuple(&body.LeftFemur, &body.LeftKnee, &body.LeftFoot),
                                   std::tuple(&body.RightFemur, &body.RightKnee, &body.RightFoot)}) {
    femur->ATV10(femur->Up(), UP10, strength);
    knee->ATV10(knee->Up(), UP10, strength);
    foot->Push(-counterForce);
  }
  body.AnchorSphere.rigid->SetAngularVelocity({});
  FollowThrough();
}

void WalkAction::StandDiving(Vector3 counterForce) {
  BodyParts& body = Body();
  const ControlState& control = *movement.control;
  float af = ragdoll->appliedForce;
  double elapsed = movement.headbutting->dive.TimeElapsed();
  if (elapsed >= 0.15) {  // it lies
    if (elapsed < 0.4) body.Breast.Push(-counterForce);
    body.Pelvis.Push(counterForce);
    body.LeftFoot.Push(-counterForce);
    body.RightFoot.Push(-counterForce);
    for (BodyPart* part : {&body.Breast, &body.Middle, &body.Pelvis}) part->ATV10(part->Forward(), DOWN10, af * 5);
    body.AnchorSphere.rigid->SetAngularVelocity({});
    return FollowThrough();
  }
  if (elapsed < 0.05) {
    body.Breast.Push(control.direction * 4);
    body.Head.Push(-control.direction10);
  }
  body.Breast.Push(counterForce);
  body.Head.ATV1(body.Head.Forward(), control.lookDirection, af * 5);
  body.Head.ATV1(body.Head.Up(), kUp, af * 5);
  for (BodyPart* part : {&body.Breast, &body.Middle}) {
    part->ATV10(part->Forward(), control.direction10, af * 8);
    part->ATV10(part->Up(), UP10, af * 8);
  }
  body.Pelvis.ATV10(body.Pelvis.Up(), UP10, af * 6);
  StandLegs(counterForce);
}

// ---- Walking

void WalkAction::Walk() {
  BodyParts& body = Body();
  UpdateCycle();
  RotateBall();
  PoseBody();
  PoseLeg(body.LeftFemur, body.LeftKnee, body.LeftFoot, leftLegPose);
  PoseLeg(body.RightFemur, body.RightKnee, body.RightFoot, rightLegPose);
}

void WalkAction::UpdateCycle() {
  if (Clock::Now() <= nextWalkCycleTime) return;
  float pace = std::max(Clamp01(velocity2D / 0.04f), 0.5f) * WalkSpeedMultiplier.Value();
  nextWalkCycleTime = Clock::Now() + WALK_CYCLE_DURATION / pace;
  std::swap(leftLegPose, rightLegPose);
}

void WalkAction::RotateBall() {
  BodyParts& body = Body();
  const ControlState& control = *movement.control;
  if (Clock::Steps() % 3 == 0) UpdateSlopeForce();
  AssistTurn();

  float drive = Config().walkSpeed * WalkSpeedMultiplier.Value() * std::max(body.scale, 1.0f) * (1 + slopeExtraForce);
  body.Breast.Push(control.direction * (drive / 35));
  body.Pelvis.Push(control.direction * (drive / 32));
  Vector3 ball = body.AnchorSphere.Position();
  velocity2D = Length(Flat(ball - prevBallPosition));
  prevBallPosition = ball;

  RigidBody& sphere = *body.AnchorSphere.rigid;
  Vector3 spin(control.rawDirection.z * drive, 0, -control.rawDirection.x * drive);
  sphere.maxAngularVelocity = drive;
  sphere.SetAngularVelocity(MoveTowards(sphere.AngularVelocity(), spin, drive * (0.5f + dotForceValue)));
}

// The whole body is pushed while it doesn't go where it is told to.
void WalkAction::AssistTurn() {
  BodyParts& body = Body();
  const GrabAction& grabbing = *movement.grabbing;
  dotForceValue = 0;
  if (grabbing.IsGrabbing && grabbing.grabTarget && !body.hasLeftGrabJoint && !body.hasRightGrabJoint) return;
  Vector3 direction = movement.control->direction;
  Vector3 way = Normalized(Flat(body.Breast.rigid->Velocity() + body.Pelvis.rigid->Velocity()) / 2);
  dotForceValue = std::max(0.0f, kTurnAssist.Evaluate(direction.x * way.x + direction.z * way.z));
  if (dotForceValue > 0.001f)
    for (BodyPart* part : body.All) part->Push(direction * (dotForceValue * 3));
}

void WalkAction::UpdateSlopeForce() {
  Vector3 direction = movement.control->direction;
  if (LengthSquared(direction) < 0.05f) return;
  BodyPart& sphere = Body().AnchorSphere;
  RayHit ahead;
  slopeExtraForce = 0;
  if (!Physics::Ray(sphere.Position() + direction * 0.1f, kDown, 4, Constants::Layers->WALKABLE_SHIFTED, &ahead))
    return;
  float rise = Normalized(ahead.point - sphere.controller->groundRaycast.point).y;
  float degrees = std::atan(rise) * kRadToDeg;
  if (degrees > 9)
    slopeExtraForce = 0.45f;
  else if (degrees > 0)
    slopeExtraForce = 0.05f * degrees;
}

void WalkAction::PoseBody() {
  BodyParts& body = Body();
  const ControlState& control = *movement.control;
  if (movement.headbutting->dive) {
    PoseDiving();
  } else {
    float af = ragdoll->appliedForce;
    body.Breast.Push(UP16 * af);
    body.Pelvis.Push(UP8 * -af);
    body.AnchorSphere.Push(UP8 * -af);
    body.Head.ATV10(body.Head.Forward10(), control.lookDirection * 3, af * 3);
    body.Head.ATV1(body.Head.Up(), kUp, af * 2.5f);
    body.Breast.ATV10(body.Breast.Up(), UP10, af * 8);
    body.Middle.ATV10(body.Breast.Up(), UP10, af * 8);  // the breast's: the middle follows it
    body.Pelvis.ATV10(body.Pelvis.Up(), UP10, af * 8);
    if (!movement.punching->IsPunching) {
      bool isFighting = hero.Targeting->HasTarget &&
                        (input.Dive.TimeSinceStateUpdate() < 0.7f || input.Hit.TimeSinceStateUpdate() < 0.7f);
      Vector3 facing = isFighting ? control.lookDirection * 10 : control.direction10;
      body.Breast.ATV10(body.Breast.Forward(), facing * 0.25f + DOWN10, af * 4);
      body.Pelvis.ATV10(body.Pelvis.Forward(), facing, af * 8);
      body.Middle.ATV10(body.Middle.Forward(), facing * 0.25f + DOWN10, af * 4);
    }
    SwingArms();
    FollowThrough();
  }
  body.Breast.rigid->AddTorque(body.Middle.Forward() * (rightLegPose == Pose::Up ? 300.0f : -300.0f));
}

void WalkAction::PoseDiving() {
  BodyParts& body = Body();
  const ControlState& control = *movement.control;
  if (movement.headbutting->dive.TimeElapsed() < 0.3) body.Breast.Push(CounterForce * -ragdoll->appliedForce);
  float af = ragdoll->appliedForce = 0.5f;
  Vector3 lift = (UP8 + body.Pelvis.Up()) * af;
  body.Pelvis.Push(lift);
  body.AnchorSphere.Push(-lift);
  body.Breast.Push(control.direction * 2);
  body.Middle.Push(control.direction * -2);
  body.Pelvis.Push((control.direction + kUp) * 4);
  body.AnchorSphere.Push((kDown - control.direction) * 4);
  body.Head.ATV1(body.Head.Forward(), control.lookDirection, af * 4);
  body.Head.ATV1(body.Head.Up(), kUp, af * 4);
}

void WalkAction::SwingArms() {
  constexpr float kCycle = 0.48f;
  handPoseStopwatch = Repeat(handPoseStopwatch + Clock::Delta(), kCycle);
  if (input.Lift.State) return;
  BodyParts& body = Body();
  Vector3 ahead = Flat(body.Breast.Forward()), aside = Vector3(-ahead.z, 0, ahead.x) * 0.1f;
  bool isFirstHalf = handPoseStopwatch < kCycle / 2;
  if (Clock::Now() > leftHandDelayUntil) SwingArm(body.LeftShoulder, body.LeftArm, isFirstHalf, aside);
  if (Clock::Now() > rightHandDelayUntil) SwingArm(body.RightShoulder, body.RightArm, !isFirstHalf, -aside);
}

void WalkAction::SwingArm(BodyPart& shoulder, BodyPart& arm, bool isAhead, Vector3 aside) {
  Vector3 ahead = Flat(Body().Breast.Forward());
  arm.ATV1(arm.Up(), isAhead ? ahead + UP05 : kDown, 8);
  shoulder.ATV1(shoulder.Up(), isAhead ? ahead * 0.5f + kDown + aside : aside - ahead, 8);
}

void WalkAction::PoseLeg(BodyPart& femur, BodyPart& knee, BodyPart& foot, Pose pose) {
  Vector3 direction = movement.control->direction;
  if (pose == Pose::Down) {
    knee.Push(direction * -4);
    femur.ATV1(femur.Up(), -direction, 10);
    knee.ATV1(knee.Up(), -direction, 10);
  } else {
    knee.Push(direction * 4);
    femur.ATV1(femur.Up(), direction, 10);
    knee.ATV1(knee.Up(), kDown, 10);
  }
  Body().Pelvis.Push(UP4);
  foot.Push(-UP4);
  knee.Push(-UP4);
}

void WalkAction::FollowThrough() {
  const ControlState& control = *movement.control;
  if (LengthSquared(control.rawDirectionDelta) > 0.04f) {
    followTroughForce = Lerp(followTroughForce, ClampLength(control.direction * 5, 1) * 20, 0.5f);
    if (LengthSquared(control.rawDirection) < 0.01f) followTroughForce = -followTroughForce;
  }
  if (LengthSquared(followTroughForce) > 0.01f) {
    Body().Breast.Push(-followTroughForce);
    Body().Pelvis.Push(followTroughForce);
  }
  followTroughForce = MoveTowards(followTroughForce, Vector3(), 20 * Clock::Delta());
}

}  // namespace game
