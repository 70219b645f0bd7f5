#include "match/hero/movement/WalkAction.h"

#include "engine/base/Curve.h"
#include "engine/physics/Physics.h"
#include "engine/world/Random.h"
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

// The numbers of the gait. None of them was tuned to the simulation: the body was fitted to them, by trying masses,
// sizes and joints until it stood, walked and turned (docs/ragdoll.md). Whoever wants another gait changes the body or
// the hero's `walkSpeed` first.
//
// A push is what a part's speed changes by in a step, in m/s. A hold is the speed of `ATV1`, how firmly a part turns to
// its target; but for those of arms and stride, holds are multiplied by the hero's strength, `appliedForce`. Times are
// in seconds.

// On the ground or not
constexpr double kCoyoteTime = 0.2;     // it still stands on what it has left
constexpr double kJumpUntilFall = 0.5;  // so long before it falls, it jumps
constexpr float kStrengthToWalk = 0.5f;

// Upright
constexpr float kTrunkHold = 8, kStandingPelvisHold = 6, kStandingLegHold = 6;
constexpr float kHeadTurnHold = 3, kStandingHeadHold = 5, kWalkingHeadHold = 2.5f;
constexpr float kHeadTurn = 3, kTrunkTurn = 10;  // lengths of the targets to which they turn

// Diving on the spot: it leaps, goes down and lies
constexpr double kLeapEnd = 0.05, kLieStart = 0.15, kLieDownEnd = 0.4;
constexpr double kGetUpTime = 0.3;  // afterwards
constexpr float kLeapBreastPush = 4, kLeapHeadPush = -10;
constexpr float kLeapHeadHold = 5, kLieHold = 5;

// Diving while it walks
constexpr double kDiveStart = 0.3;
constexpr float kDiveStrength = 0.5f, kDiveHeadHold = 4;
constexpr float kDiveLift = 8, kDiveBendPush = 2, kDivePelvisPush = 4;

// The ball that rolls below it; the drive is its spin in radians a second
constexpr float kDriveForBreast = 35, kDriveForPelvis = 32;  // that gives a push of 1
constexpr float kSpinUp = 0.5f;                              // of the drive, in a step
constexpr float kTurnAssistPush = 3, kNoTurnAssist = 0.001f;
// From the cosine between where it is told to go and where it goes.
const Curve kTurnAssist{
    {{-1.0020599f, 1, -1.3180438f, -1.3180438f}, {1.0047475f, -0.06084659f, -0.09137662f, -0.09137662f}}};

// Uphill it gets more drive
constexpr int kSlopeInterval = 3;  // steps
constexpr float kSlopeAhead = 0.1f, kSlopeDepth = 4;
constexpr float kDrivePerDegree = 0.05f, kSteepest = 9;

// The body while it walks
constexpr float kStretchPush = 16;                  // the breast up, pelvis and ball down by half of it
constexpr float kFightTime = 0.7f;                  // after a blow it faces its target
constexpr float kLeanAhead = 0.25f, kLeanHold = 4;  // breast and middle: more down than ahead
constexpr float kHipTorque = 300;                   // with each stride

// Legs and arms
constexpr float kFullPace = 0.04f, kSlowestPace = 0.5f;  // metres in a step; the least share of it
constexpr float kStridePush = 4, kStrideHold = 10, kTreadPush = 4;
constexpr float kArmCycle = 0.48f, kArmHold = 8;
constexpr float kArmLift = 0.5f, kShoulderAhead = 0.5f, kArmsApart = 0.1f;

// Starting and stopping
constexpr float kStickJerkSqr = 0.2f * 0.2f, kStickIdleSqr = 0.1f * 0.1f, kNoSwaySqr = 0.1f * 0.1f;
constexpr float kSwayPush = 20, kSwayFade = 20;  // the latter in a second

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
    fallTimeStart = std::max(fallTimeStart, now + kTimeToFall);
    coyoteTimeEnd = now + kCoyoteTime;
    SetOnGround(true);
  } else if (now > coyoteTimeEnd) {
    SetOnGround(false);
  }
}

void WalkAction::ChooseState() {
  if (isOnGround) {
    Vector3 stick = movement.control->rawDirection;
    bool isWalking = ragdoll->appliedForce > kStrengthToWalk && (stick.x != 0 || stick.z != 0);
    return ragdoll->SetState(isWalking ? HeroState::Walk : HeroState::Stand);
  }
  double left = fallTimeStart - Clock::Now();
  if (left < 0)
    ragdoll->SetState(HeroState::Fall);
  else if (left < kJumpUntilFall)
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

  if (headbutt.dive.ElapsedSinceFalse() < kGetUpTime) {
    body.Breast.Push(counterForce);
    body.Pelvis.Push(-counterForce);
  }
  body.Breast.Push(counterForce);
  HoldHead(kStandingHeadHold);
  body.Breast.ATV1(body.Breast.Up(), kUp, af * kTrunkHold);
  body.Middle.ATV1(body.Middle.Up(), kUp, af * kTrunkHold);
  body.Pelvis.ATV1(body.Pelvis.Up(), kUp, af * kStandingPelvisHold);
  if (!movement.punching->IsPunching) {
    body.Breast.ATV1(body.Breast.Forward(), control.direction * kTrunkTurn, af * kTrunkHold);
    body.Middle.ATV1(body.Middle.Forward(), control.direction * kTrunkTurn, af * kTrunkHold);
  }
  StandLegs(counterForce);
}

void WalkAction::HoldHead(float hold) {
  BodyPart& head = Body().Head;
  float af = ragdoll->appliedForce;
  head.ATV1(head.Forward(), movement.control->lookDirection * kHeadTurn, af * kHeadTurnHold);
  head.ATV1(head.Up(), kUp, af * hold);
}

void WalkAction::HoldHeadDiving(float hold) {
  BodyPart& head = Body().Head;
  float af = ragdoll->appliedForce;
  head.ATV1(head.Forward(), movement.control->lookDirection, af * hold);
  head.ATV1(head.Up(), kUp, af * hold);
}

void WalkAction::StandLegs(Vector3 counterForce) {
  BodyParts& body = Body();
  float hold = ragdoll->appliedForce * kStandingLegHold;
  for (auto [femur, knee, foot] : {std::tuple(&body.LeftFemur, &body.LeftKnee, &body.LeftFoot),
                                   std::tuple(&body.RightFemur, &body.RightKnee, &body.RightFoot)}) {
    femur->ATV1(femur->Up(), kUp, hold);
    knee->ATV1(knee->Up(), kUp, hold);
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
  if (elapsed >= kLieStart) {
    if (elapsed < kLieDownEnd) body.Breast.Push(-counterForce);
    body.Pelvis.Push(counterForce);
    body.LeftFoot.Push(-counterForce);
    body.RightFoot.Push(-counterForce);
    for (BodyPart* part : {&body.Breast, &body.Middle, &body.Pelvis}) part->ATV1(part->Forward(), kDown, af * kLieHold);
    body.AnchorSphere.rigid->SetAngularVelocity({});
    return FollowThrough();
  }
  if (elapsed < kLeapEnd) {
    body.Breast.Push(control.direction * kLeapBreastPush);
    body.Head.Push(control.direction * kLeapHeadPush);
  }
  body.Breast.Push(counterForce);
  HoldHeadDiving(kLeapHeadHold);
  for (BodyPart* part : {&body.Breast, &body.Middle}) {
    part->ATV1(part->Forward(), control.direction, af * kTrunkHold);
    part->ATV1(part->Up(), kUp, af * kTrunkHold);
  }
  body.Pelvis.ATV1(body.Pelvis.Up(), kUp, af * kStandingPelvisHold);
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
  float pace = std::max(Clamp01(velocity2D / kFullPace), kSlowestPace) * WalkSpeedMultiplier.Value();
  nextWalkCycleTime = Clock::Now() + WALK_CYCLE_DURATION / pace;
  std::swap(leftLegPose, rightLegPose);
}

void WalkAction::RotateBall() {
  BodyParts& body = Body();
  const ControlState& control = *movement.control;
  if (Clock::Steps() % kSlopeInterval == 0) UpdateSlopeForce();
  AssistTurn();

  float drive = Config().walkSpeed * WalkSpeedMultiplier.Value() * std::max(body.scale, 1.0f) * (1 + slopeExtraForce);
  body.Breast.Push(control.direction * (drive / kDriveForBreast));
  body.Pelvis.Push(control.direction * (drive / kDriveForPelvis));
  Vector3 ball = body.AnchorSphere.Position();
  velocity2D = Length(Flat(ball - prevBallPosition));
  prevBallPosition = ball;

  RigidBody& sphere = *body.AnchorSphere.rigid;
  Vector3 spin(control.rawDirection.z * drive, 0, -control.rawDirection.x * drive);
  sphere.maxAngularVelocity = drive;
  sphere.SetAngularVelocity(MoveTowards(sphere.AngularVelocity(), spin, drive * (kSpinUp + dotForceValue)));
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
  if (dotForceValue > kNoTurnAssist)
    for (BodyPart* part : body.All) part->Push(direction * (dotForceValue * kTurnAssistPush));
}

void WalkAction::UpdateSlopeForce() {
  Vector3 direction = movement.control->direction;
  if (LengthSquared(direction) == 0) return;
  BodyPart& sphere = Body().AnchorSphere;
  RayHit ahead;
  slopeExtraForce = 0;
  if (!Physics::Ray(sphere.Position() + direction * kSlopeAhead, kDown, kSlopeDepth,
                    Constants::Layers->WALKABLE_SHIFTED, &ahead))
    return;
  float rise = Normalized(ahead.point - sphere.controller->groundRaycast.point).y;
  slopeExtraForce = kDrivePerDegree * std::clamp(std::atan(rise) * kRadToDeg, 0.0f, kSteepest);
}

void WalkAction::PoseBody() {
  BodyParts& body = Body();
  const ControlState& control = *movement.control;
  if (movement.headbutting->dive) {
    PoseDiving();
  } else {
    float af = ragdoll->appliedForce;
    Vector3 stretch = kUp * (kStretchPush * af);
    body.Breast.Push(stretch);
    body.Pelvis.Push(stretch / -2);
    body.AnchorSphere.Push(stretch / -2);
    HoldHead(kWalkingHeadHold);
    body.Breast.ATV1(body.Breast.Up(), kUp, af * kTrunkHold);
    body.Middle.ATV1(body.Breast.Up(), kUp, af * kTrunkHold);  // the breast's: the middle follows it
    body.Pelvis.ATV1(body.Pelvis.Up(), kUp, af * kTrunkHold);
    if (!movement.punching->IsPunching) {
      bool isFighting = hero.Targeting->HasTarget && (input.Dive.TimeSinceStateUpdate() < kFightTime ||
                                                      input.Hit.TimeSinceStateUpdate() < kFightTime);
      Vector3 facing = OverTheSide(isFighting ? control.lookDirection : control.direction);
      Vector3 leaning = facing * kLeanAhead + kDown;
      body.Breast.ATV1(body.Breast.Forward(), leaning, af * kLeanHold);
      body.Pelvis.ATV1(body.Pelvis.Forward(), facing, af * kTrunkHold);
      body.Middle.ATV1(body.Middle.Forward(), leaning, af * kLeanHold);
    }
    SwingArms();
    FollowThrough();
  }
  body.Breast.rigid->AddTorque(body.Middle.Forward() * (rightLegPose == Pose::Up ? kHipTorque : -kHipTorque));
}

// Towards what lies behind there is hardly a torque, and towards the exact opposite none: it looks aside first.
Vector3 WalkAction::OverTheSide(Vector3 facing) {
  Vector3 ahead = Flat(Body().Pelvis.Forward()), right(ahead.z, 0, -ahead.x);
  if (Dot(ahead, facing) >= 0) return facing;
  return Normalized(Dot(right, facing) < 0 ? -right : right);
}

void WalkAction::PoseDiving() {
  BodyParts& body = Body();
  Vector3 direction = movement.control->direction;
  if (movement.headbutting->dive.TimeElapsed() < kDiveStart) body.Breast.Push(CounterForce * -ragdoll->appliedForce);
  float af = ragdoll->appliedForce = kDiveStrength;
  Vector3 lift = (kUp * kDiveLift + body.Pelvis.Up()) * af;
  body.Pelvis.Push(lift);
  body.AnchorSphere.Push(-lift);
  body.Breast.Push(direction * kDiveBendPush);
  body.Middle.Push(direction * -kDiveBendPush);
  body.Pelvis.Push((direction + kUp) * kDivePelvisPush);
  body.AnchorSphere.Push((kDown - direction) * kDivePelvisPush);
  HoldHeadDiving(kDiveHeadHold);
}

void WalkAction::SwingArms() {
  handPoseStopwatch = Repeat(handPoseStopwatch + Clock::Delta(), kArmCycle);
  if (input.Lift.State) return;
  BodyParts& body = Body();
  Vector3 ahead = Flat(body.Breast.Forward()), aside = Vector3(-ahead.z, 0, ahead.x) * kArmsApart;
  bool isFirstHalf = handPoseStopwatch < kArmCycle / 2;
  if (Clock::Now() > leftHandDelayUntil) SwingArm(body.LeftShoulder, body.LeftArm, isFirstHalf, aside);
  if (Clock::Now() > rightHandDelayUntil) SwingArm(body.RightShoulder, body.RightArm, !isFirstHalf, -aside);
}

void WalkAction::SwingArm(BodyPart& shoulder, BodyPart& arm, bool isAhead, Vector3 aside) {
  Vector3 ahead = Flat(Body().Breast.Forward());
  arm.ATV1(arm.Up(), isAhead ? ahead + kUp * kArmLift : kDown, kArmHold);
  shoulder.ATV1(shoulder.Up(), isAhead ? ahead * kShoulderAhead + kDown + aside : aside - ahead, kArmHold);
}

void WalkAction::PoseLeg(BodyPart& femur, BodyPart& knee, BodyPart& foot, Pose pose) {
  Vector3 direction = movement.control->direction;
  if (pose == Pose::Down) {
    knee.Push(direction * -kStridePush);
    femur.ATV1(femur.Up(), -direction, kStrideHold);
    knee.ATV1(knee.Up(), -direction, kStrideHold);
  } else {
    knee.Push(direction * kStridePush);
    femur.ATV1(femur.Up(), direction, kStrideHold);
    knee.ATV1(knee.Up(), kDown, kStrideHold);
  }
  Body().Pelvis.Push(kUp * kTreadPush);
  foot.Push(kDown * kTreadPush);
  knee.Push(kDown * kTreadPush);
}

void WalkAction::Stumble() { followTroughForce = Euler(0, Random::Float(0, 360), 0) * Vector3(0, 0, kSwayPush); }

void WalkAction::FollowThrough() {
  const ControlState& control = *movement.control;
  if (LengthSquared(control.rawDirectionDelta) > kStickJerkSqr) {
    followTroughForce = (followTroughForce + control.direction * kSwayPush) / 2;
    if (LengthSquared(control.rawDirection) < kStickIdleSqr) followTroughForce = -followTroughForce;
  }
  if (LengthSquared(followTroughForce) > kNoSwaySqr) {
    Body().Breast.Push(-followTroughForce);
    Body().Pelvis.Push(followTroughForce);
  }
  followTroughForce = MoveTowards(followTroughForce, Vector3(), kSwayFade * Clock::Delta());
}

}  // namespace game
