/*
 * Poses the head and shoulders of a falling hero, but only while both movement axes are exactly
 * zero.
 */
#include "match/hero/movement/FallAction.h"

#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/net/InputState.h"

namespace game {

void FallAction::Update() {
  if (Clock::Now() < disableUntilTime) return;
  if (input.Horizontal == 0 && input.Vertical == 0 && ragdoll->State() == HeroState::Fall) Fall();
}

void FallAction::Fall() {
  BodyParts& body = Body();
  // The stick is at rest here, yet direction still holds the last heading, so the head has
  // somewhere to turn.
  body.Head.ATV1(body.Head.Up(), movement.control->direction, 2);
  for (auto [shoulder, arm] : {std::pair(&body.LeftShoulder, &body.LeftArm), {&body.RightShoulder, &body.RightArm}})
    shoulder->ATV1(-arm->Up(), -body.Pelvis.Up(), ragdoll->appliedForce * 20);  // the arm's axis, turned round
}

}  // namespace game
