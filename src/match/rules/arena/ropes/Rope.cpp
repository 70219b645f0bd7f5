/*
 * Simulates a hanging line held at both ends, and draws a plain straight one between two
 * transforms. For the first, each physics step refreshes the world ends before Simulate uses them,
 * and each frame draws the points as the last step left them.
 */
#include "match/rules/arena/ropes/Rope.h"

#include "engine/world/Object.h"
#include "match/rules/arena/ropes/VerletChain.h"

namespace game {

REGISTER(Rope);
REGISTER(DrawLineBetweenTransforms);

void Rope::Init() {
  UpdatePoints();
  lineRenderer = Get<LineRenderer>();
  segments.Clear();
  for (int i = 0; i < segmentCount; ++i) {
    Vector3 place = startPoint - Vector3(0, segmentDistance * float(i), 0);
    segments.Add({place, place});
  }
  DrawRope();
}

void Rope::UpdatePoints() {
  startPoint = useWorldSpace ? StartPoint : GetTransform()->ToWorld(StartPoint);
  endPoint = useWorldSpace ? EndPoint : GetTransform()->ToWorld(EndPoint);
}

void Rope::OnPhysicsStep() {
  UpdatePoints();
  Simulate();
}

void Rope::Simulate() {
  VerletChain::Integrate(segments, gravity);
  ApplyConstraint();
}

void Rope::ApplyConstraint() {
  if (segments.IsEmpty()) return;
  segments[0].posNow = startPoint;
  // The far end is set last, so in a rope of a single point it wins over the start.
  segments.Last().posNow = endPoint;
  VerletChain::KeepDistances(segments, segmentDistance);
}

void Rope::DrawRope() {
  if (lineRenderer) VerletChain::Draw(segments, *lineRenderer);
}

void DrawLineBetweenTransforms::OnCreate() {
  lineRenderer = Get<LineRenderer>();
  // Draws once right away, so the line has its place before the first frame update.
  OnEachFrame();
}

void DrawLineBetweenTransforms::OnEachFrame() {
  if (!lineRenderer || !fromTransform || !toTransform) return;
  lineRenderer->SetPointCount(2);
  lineRenderer->SetPoint(0, fromTransform->Position());
  lineRenderer->SetPoint(1, toTransform->Position());
}

}  // namespace game
