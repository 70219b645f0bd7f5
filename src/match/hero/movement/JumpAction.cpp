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

void JumpAction::Update() {
  if (IsDelayed()) return jump.SetValue(false);
  bool isOver = jump.ElapsedSinceTrue() > JUMP_PERIOD;
  bool isWanted = input.Jump.State || input.Jump.TimeSinceStateUpdate() < 0.2f;
  if (!jump && isOver && isWanted) {
    if (ragdoll->State() != HeroState::Jump && ragdoll->State() != HeroState::Fall) {
      jump.SetValue(true);
      movement.walking->fallTimeStart = Clock::Now() + WalkAction::kTimeToFall;
      movement.walking->airTimeEnd = Clock::Now() + 0.1;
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
    movement.grabbing->DelayFor(0.1);
    if (jump && (!dive || dive.TimeElapsed() < 0.6) && body.Pelvis.rigid->Velocity().y < 2) push(jumpForce);
  }
  if (!dive && dive.ElapsedSinceFalse() > 1 && !movement.walking->isOnGround)
    push(jumpForce * (Clamp01((0.5f - float(jump.TimeElapsed())) * 2) * 0.015f));
  if (control.rawDirection.x != 0 || control.rawDirection.z != 0) push(control.direction * jumpLenght);

  PoseInAir();
  if (LengthSquared(control.rawDirection) > 0.01f) body.Middle.ATV1(body.Middle.Forward(), control.direction, 3);
}

void JumpAction::PoseInAir() {
  BodyParts& body = Body();
  const ControlState& control = *movement.control;
  body.Head.ATV1(body.Head.Forward(), control.lookDirection, 4);
  body.Head.ATV1(body.Head.Up(), Vector3::Up(), 4);
  if (LengthSquared(control.rawDirection) > 0.01f) {
    body.Breast.ATV1(body.Breast.Forward(), control.direction + Vector3::Up(), 3);
    body.Pelvis.ATV1(body.Pelvis.Forward(), control.direction - Vector3::Up(), 3);
  }

  Vector3 ahead = body.Breast.Forward();
  ahead.y = 0;
  Vector3 aside = Vector3(-ahead.z, 0, ahead.x) * 0.2f, droop(0, -0.5f, 0);
  auto spread = [&](Side side, BodyPart& shoulder, BodyPart& arm, Vector3 aside) {
    if (input.Lift.State || movement.punching->IsPunchingWith(side)) return;
    arm.ATV1(arm.Up(), ahead + droop, 5);
    shoulder.ATV1(shoulder.Up(), aside - ahead + droop, 5);
  };
  spread(Side::Left, body.LeftShoulder, body.LeftArm, aside);
  spread(Side::Right, body.RightShoulder, body.RightArm, -aside);
  body.Breast.Push({0, 2, 0});
  body.Pelvis.Push({0, -2, 0});

  Vector3 down = -body.Middle.Up();
  for (auto [femur, knee] : {std::pair(&body.LeftFemur, &body.LeftKnee), {&body.RightFemur, &body.RightKnee}}) {
    femur->ATV1(femur->Up(), ahead + down, 5);
    knee->ATV1(knee->Up(), down, 5);
  }
}

}  // namespace game
