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

void DoubleJumpAction::Update() {
  if (IsDelayed()) return doubleJump.SetValue(false);
  // The press that starts the jump isn't one for this.
  bool isInAir = movement.jumping->jump.TimeElapsed() > 0.03;
  if (isInAir && input.Jump.JustDown() && !doubleJump && doubleJump.ElapsedSinceFalse() > 1) {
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
  if (doubleJump.TimeElapsed() < 0.05) {
    body.Breast.Impulse(direction * 120);
    body.Middle.Impulse(direction * 120);
  }
  body.LeftFemur.rigid->Add(Vector3::Up() * 20);
  body.RightFemur.rigid->Add(Vector3::Up() * 20);
  Vector3 down(0, -10, 0);  // long, to turn them firmly
  body.Head.ATV1(body.Head.Forward(), direction * 10 + down * 0.4f, 5);
  body.Middle.ATV1(body.Middle.Forward(), down, 5);
  body.Pelvis.ATV1(body.Middle.Forward(), down, 5);  // the middle's: both pitch together

  Vector3 aside = Cross(body.Breast.Forward(), Vector3::Up()) * 0.2f;
  auto stretch = [&](Side side, BodyPart& shoulder, BodyPart& arm, Vector3 aside) {
    if (input.Lift.State || movement.punching->IsPunchingWith(side)) return;
    arm.ATV1(arm.Up(), -direction, 10);
    shoulder.ATV1(shoulder.Up(), aside - direction, 10);
  };
  stretch(Side::Left, body.LeftShoulder, body.LeftArm, aside);
  stretch(Side::Right, body.RightShoulder, body.RightArm, -aside);
  for (BodyPart* part : {&body.LeftFemur, &body.LeftKnee, &body.RightFemur, &body.RightKnee})
    part->ATV1(part->Up(), -direction, 10);
}

}  // namespace game
