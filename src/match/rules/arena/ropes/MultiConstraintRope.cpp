/*
 * Simulates a rope as a chain of points, some of them held by pins. Each physics step integrates
 * the points, puts the pinned ones in place and then restores the distances. An attractor shares
 * its pin with the rope's list and rewrites it each frame, so the next step picks up the new place
 * without a call.
 */
#include "match/rules/arena/ropes/MultiConstraintRope.h"

#include "engine/physics/Path.h"
#include "engine/world/Object.h"
#include "match/rules/arena/ropes/VerletChain.h"

namespace game {

REGISTER(RopeConstraint);
REGISTER(MultiConstraintRope);
REGISTER(MultiConstraintRopeAttractor);

void MultiConstraintRope::OnCreate() {
  if (std::exchange(useWorldSpace, true)) return;
  for (Shared<RopeConstraint>& pin : constraints)
    pin = Shared<RopeConstraint>::Make(pin->index, GetTransform()->ToWorld(pin->position));
}

void MultiConstraintRope::Rebuild() {
  lineRenderer = Get<LineRenderer>();
  segments.Clear();
  if (constraints.IsEmpty()) return;
  for (int i = 0; i < segmentCount; ++i) {
    float share = InverseLerp(0, float(segmentCount - 1), float(i));
    Vector3 place = Lerp(constraints[0]->position, constraints.Last()->position, share);
    // Equal old and new places mean that the point starts without speed.
    segments.Add({place, place});
  }
  DrawRope();
}

void MultiConstraintRope::Simulate() {
  VerletChain::Integrate(segments, gravity);
  ApplyConstraint();
}

void MultiConstraintRope::ApplyConstraint() {
  // An index outside the rope is skipped, which also covers a rope that has no points yet.
  for (const Shared<RopeConstraint>& pin : constraints)
    if (pin->index >= 0 && pin->index < segments.Count()) segments[pin->index].position = pin->position;
  VerletChain::KeepDistances(segments, segmentDistance);
}

void MultiConstraintRope::DrawRope() {
  if (lineRenderer) VerletChain::Draw(segments, *lineRenderer);
}

void MultiConstraintRopeAttractor::OnFirstFrame() {
  constraint = Shared<RopeConstraint>::Make(0, GetTransform()->Position());
  rope->constraints.Add(constraint);
}

void MultiConstraintRopeAttractor::OnEachFrame() {
  if (!rope) return;
  constraint->position = GetTransform()->Position();
  float share = Clamp01(pathCreator->Closest(constraint->position, Path::Unit::Normalized));
  // Turns the share of the path into a point: with 10 points, 0.6 gives 5.4 and so index 5.
  constraint->index = int(RoundEven(share * float(rope->segmentCount - 1)));
}

void MultiConstraintRopeAttractor::OnDestroying() {
  if (rope) rope->constraints.Remove(constraint);
}

}  // namespace game
