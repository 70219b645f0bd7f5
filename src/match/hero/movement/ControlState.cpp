/*
 * Turns the input state into directions for movement, aim and gaze on each Update. Movement is
 * settled before Look runs, because the gaze falls back on direction when there is no target or it
 * lies behind.
 */
#include "match/hero/movement/ControlState.h"

#include "engine/world/Clock.h"
#include "match/hero/AimDriver.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/net/InputState.h"

namespace game {

ControlState::ControlState(Hero& hero) : MovementModule(hero) {
  if (hero.IsActive()) Reset();
}

void ControlState::Reset() { direction = Body().Breast.trans->Forward(); }

void ControlState::Update() {
  Vector3 wanted;
  if (Clock::Now() >= disableUntil) wanted = {input.Horizontal, 0, input.Vertical};
  // Input that is NaN or infinite repeats the last push, so it can't spread into direction, and
  // the delta becomes zero.
  if (!IsFinite(wanted)) wanted = rawDirection;
  if (wanted.x != 0 || wanted.z != 0) {
    // A push of (1, 0, 1) is cut to length 1, while (0.3, 0, 0.4) keeps its 0.5; direction has
    // length 1 in both cases.
    if (LengthSquared(wanted) > 1) wanted = Normalized(wanted);
    direction = Normalized(wanted);
  }
  rawDirectionDelta = wanted - rawDirection;
  rawDirection = wanted;
  aimDirection = {input.AimHorizontal, 0, input.AimVertical};
  Look();
}

void ControlState::Look() {
  if (!hero.Targeting || !hero.Targeting->HasTarget) {
    lookDirection = MoveTowards(lookDirection, direction, 0.04f);
    return;
  }
  constexpr float kBehind = 160;  // degrees
  Vector3 way = hero.Targeting->Target()->GetTransform()->Position() - Body().Head.Position();
  bool isBehind = Angle(Vector3(way.x, 0, way.z), Vector3(direction.x, 0, direction.z)) >= kBehind;
  lookDirection = isBehind ? Lerp(lookDirection, direction, 0.04f) : Lerp(lookDirection, Normalized(way), 0.1f);
}

}  // namespace game
