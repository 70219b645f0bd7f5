#include "match/hero/movement/JumpAction.h"

#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/GrabAction.h"
#include "match/hero/movement/HeadbuttAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PunchAction.h"
#include "match/hero/movement/WalkAction.h"
#include "match/net/InputState.h"

namespace game {

using namespace Constants::Hero;

namespace {

// Pushes and holds as in WalkAction. How high and how far it jumps is `jumpForce` and `jumpLenght`.

// The start, in seconds
constexpr float kPressMemory = 0.2f;    // a press shortly before it lands counts
constexpr double kNoGroundTime = 0.1;   // its feet have yet to leave the floor
constexpr double kNoGrabTime = 0.1;     // it has just left the ground
constexpr double kLongestCrouch = 0.6;  // who has dived for longer stays on the ground
constexpr float kFastRise = 2;          // m/s; a pelvis that rises so fast needs no push

// The first part of the flight is lighter
constexpr double kHeavyAfterDive = 1;                     // s
constexpr float kLightTime = 0.5f, kLightShare = 0.015f;  // s; of `jumpForce`, in each step, less and less

// The pose
constexpr float kStickIdleSqr = 0.01f;
constexpr float kHeadHold = 4, kTrunkHold = 3, kLimbHold = 5;
constexpr float kArmsApart = 0.2f, kArmDroop = 0.5f;
constexpr float kStretchPush = 2;  // the breast up, the pelvis down: they weigh nearly the same, so it lifts nobody

}  // namespace

void JumpAction::Update() {
  if (IsDelayed()) return jump.SetValue(false);
  bool isOver = jump.ElapsedSinceTrue() > JUMP_PERIOD;
  bool isWanted = input.Jump.State || input.Jump.TimeSinceStateUpdate() < kPressMemory;
  if (!jump && isOver && isWanted) {
    if (ragdoll->State() != HeroState::Jump && ragdoll->State() != HeroState::Fall) {
      jump.SetValue(true);
      movement.walking->fallTimeStart = Clock::Now() + WalkAction::kTimeToFall;
      movement.walking->airTimeEnd = Clock::Now() + kNoGroundTime;
      ragdoll->SetState(HeroState::Jump);
      for (BodyPart* part : Body().All) {
        Vector3 velocity = part->rigid->Velocity();
        part->rigid->SetVelocity({velocity.x, std::max(velocity.y, 0.0f), velocity.z});
      }
    }
  } else if (isOver) {
    jump.SetValue(false);
  }
  if (ragdoll->State() == HeroState::Jump) Jump();
}

void JumpAction::Jump() {
  BodyParts& body = Body();
  const ControlState& control = *movement.control;
  const ActionState& dive = movement.headbutting->dive;
  auto push = [&](Vector3 force) {
    for (BodyPart* part : {&body.Breast, &body.Middle, &body.Pelvis}) part->Push(force);
  };

  if (ragdoll->State() != ragdoll->prevFrameState) {
    movement.grabbing->DelayFor(kNoGrabTime);
    if (jump && (!dive || dive.TimeElapsed() < kLongestCrouch) && body.Pelvis.rigid->Velocity().y < kFastRise)
      push(jumpForce);
  }
  if (!dive && dive.ElapsedSinceFalse() > kHeavyAfterDive && !movement.walking->isOnGround)
    push(jumpForce * (Clamp01((kLightTime - float(jump.TimeElapsed())) / kLightTime) * kLightShare));
  if (control.rawDirection.x != 0 || control.rawDirection.z != 0) push(control.direction * jumpLenght);

  PoseInAir();
  if (LengthSquared(control.rawDirection) > kStickIdleSqr)
    body.Middle.ATV1(body.Middle.Forward(), control.direction, kTrunkHold);
}

void JumpAction::PoseInAir() {
  BodyParts& body = Body();
  const ControlState& control = *movement.control;
  body.Head.ATV1(body.Head.Forward(), control.lookDirection, kHeadHold);
  body.Head.ATV1(body.Head.Up(), Vector3::Up(), kHeadHold);
  if (LengthSquared(control.rawDirection) > kStickIdleSqr) {
    body.Breast.ATV1(body.Breast.Forward(), control.direction + Vector3::Up(), kTrunkHold);
    body.Pelvis.ATV1(body.Pelvis.Forward(), control.direction - Vector3::Up(), kTrunkHold);
  }

  Vector3 ahead = body.Breast.Forward();
  ahead.y = 0;
  Vector3 aside = Vector3(-ahead.z, 0, ahead.x) * kArmsApart, droop(0, -kArmDroop, 0);
  auto spread = [&](Side side, BodyPart& shoulder, BodyPart& arm, Vector3 aside) {
    if (input.Lift.State || movement.punching->IsPunchingWith(side)) return;
    arm.ATV1(arm.Up(), ahead + droop, kLimbHold);
    shoulder.ATV1(shoulder.Up(), aside - ahead + droop, kLimbHold);
  };
  spread(Side::Left, body.LeftShoulder, body.LeftArm, aside);
  spread(Side::Right, body.RightShoulder, body.RightArm, -aside);
  body.Breast.Push({0, kStretchPush, 0});
  body.Pelvis.Push({0, -kStretchPush, 0});

  Vector3 down = -body.Middle.Up();
  for (auto [femur, knee] : {std::pair(&body.LeftFemur, &body.LeftKnee), {&body.RightFemur, &body.RightKnee}}) {
    femur->ATV1(femur->Up(), ahead + down, kLimbHold);
    knee->ATV1(knee->Up(), down, kLimbHold);
  }
}

}  // namespace game
