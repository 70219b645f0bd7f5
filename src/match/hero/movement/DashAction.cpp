/*
 * Carries a body part to an end point by setting its velocity on each Update, following an easing
 * curve over Timeline. The other overloads lead to the first TimeDash: a speed becomes a duration,
 * and a transform is stored so that Update can refresh the end point. Stop clears the part and the
 * transform, whether time ran out or a caller ended the dash.
 */
#include "match/hero/movement/DashAction.h"

#include "engine/physics/Physics.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"

namespace game {

void DashAction::TimeDash(game::BodyPart& part, Vector3 endPosition, float duration, Vector3 endVelocityScale,
                          Easing ease) {
  // Whoever hears that it starts already knows its end.
  Timeline = {Clock::Now(), Clock::Now() + std::max(duration, 0.01f) + 0.05};
  BodyPart = &part;
  startPos = part.Position();
  endPos = endPosition;
  easing = ease;
  scaleVelocityOnStop = endVelocityScale;
  IsDashing.SetValue(true);
}

void DashAction::TimeDash(game::BodyPart& part, Transform* endTransform, Vector3 endTransformOffset, float duration,
                          Vector3 endVelocityScale, Easing ease) {
  endTrans = endTransform;
  endTransOffset = endTransformOffset;
  // The offset isn't in the position handed on; Update adds it before endPos is used.
  TimeDash(part, endTransform->Position(), duration, endVelocityScale, ease);
}

void DashAction::SpeedDash(game::BodyPart& part, Vector3 endPosition, float speed) {
  TimeDash(part, endPosition, Distance(part.Position(), endPosition) / speed, Vector3(1), Easing::Linear);
}

void DashAction::SpeedDash(game::BodyPart& part, Transform* endTransform, Vector3 endTransformOffset, float speed) {
  endTrans = endTransform;
  endTransOffset = endTransformOffset;
  SpeedDash(part, endTransform->Position(), speed);
}

void DashAction::Update() {
  if (!IsDashing) return;
  if (endTrans) endPos = endTrans->Position() + endTransOffset;
  // The span is at least 0.06 s even for a duration of 0, so this can't divide by zero.
  float progress = float((Clock::Now() - Timeline.min) / (Timeline.max - Timeline.min));
  Vector3 wanted = Lerp(startPos, endPos, EasingFunctions::Evaluate(easing, Clamp01(progress)));
  // This velocity would close the whole gap in one physics step: with a step of 0.02 s, 0.1 m
  // needs 5 m/s. Whatever the joints hold back is made up in the next step.
  BodyPart->rigid->SetVelocity((wanted - BodyPart->Position()) / Physics::kStep);
  if (Clock::Now() > Timeline.max) Stop();
}

void DashAction::Stop() {
  // Reset also calls Stop, so without the check on IsDashing the body would be slowed when no dash
  // is running.
  if (IsDashing && !(scaleVelocityOnStop == Vector3(1)))
    for (game::BodyPart* part : Body().All) part->rigid->SetVelocity(part->rigid->Velocity() * scaleVelocityOnStop);
  IsDashing.SetValue(false);
  BodyPart = nullptr;
  endTrans = nullptr;
  endTransOffset = {};
}

}  // namespace game
