#include "match/hero/movement/DoubleJumpAction.h"

#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/JumpAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PunchAction.h"
#include "match/hero/movement/WalkAction.h"
#include "match/net/InputState.h"

namespace game {

using namespace Constants::Hero;

namespace {

constexpr double kSecondPress = 0.03;  // s after the jump; the press that started it isn't one for this
constexpr double kPause = 1;           // s until the next one

// How far it goes: kg m/s on breast and middle in each step of the lunge, with nothing against them.
constexpr double kLungeTime = 0.05;  // s
constexpr float kLunge = 120;
constexpr float kLegLift = 20;  // N

// The pose: level, head up. Holds as in WalkAction; a long target turns a part firmly.
constexpr float kTrunkTurn = 10, kTrunkHold = 5, kLimbHold = 10;
constexpr float kHeadDown = 0.4f, kArmsApart = 0.2f;

}  // namespace

void DoubleJumpAction::Update() {
  if (IsDelayed()) return doubleJump.SetValue(false);
  bool isInAir = movement.jumping->jump.TimeElapsed() > kSecondPress;
  if (isInAir && input.Jump.JustDown() && !doubleJump && doubleJump.ElapsedSinceFalse() > kPause) {
    doubleJump.SetValue(true);
    movement.walking->DelayFor(DOUBLE_JUMP_RECOVER_PERIOD);
    movement.jumping->DelayFor(DOUBLE_JUMP_RECOVER_PERIOD);
  } else if (doubleJump.ElapsedSinceTrue() > JUMP_PERIOD) {
    doubleJump.SetValue(false);
  }
  if (doubleJump && ragdoll->State() == HeroState::Jump) DoubleJump();
}

void DoubleJumpAction::DoubleJump() {
  BodyParts& body = Body();
  Vector3 direction = movement.control->direction;
  if (doubleJump.TimeElapsed() < kLungeTime) {
    body.Breast.Impulse(direction * kLunge);
    body.Middle.Impulse(direction * kLunge);
  }
  body.LeftFemur.rigid->Add(Vector3::Up() * kLegLift);
  body.RightFemur.rigid->Add(Vector3::Up() * kLegLift);
  Vector3 down(0, -kTrunkTurn, 0);
  body.Head.ATV1(body.Head.Forward(), direction * kTrunkTurn + down * kHeadDown, kTrunkHold);
  body.Middle.ATV1(body.Middle.Forward(), down, kTrunkHold);
  body.Pelvis.ATV1(body.Middle.Forward(), down, kTrunkHold);  // the middle's: both pitch together

  Vector3 aside = Cross(body.Breast.Forward(), Vector3::Up()) * kArmsApart;
  auto stretch = [&](Side side, BodyPart& shoulder, BodyPart& arm, Vector3 aside) {
    if (input.Lift.State || movement.punching->IsPunchingWith(side)) return;
    arm.ATV1(arm.Up(), -direction, kLimbHold);
    shoulder.ATV1(shoulder.Up(), aside - direction, kLimbHold);
  };
  stretch(Side::Left, body.LeftShoulder, body.LeftArm, aside);
  stretch(Side::Right, body.RightShoulder, body.RightArm, -aside);
  for (BodyPart* part : {&body.LeftFemur, &body.LeftKnee, &body.RightFemur, &body.RightKnee})
    part->ATV1(part->Up(), -direction, kLimbHold);
}

}  // namespace game
