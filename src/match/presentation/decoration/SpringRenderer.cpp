/*
 * Each frame takes both end points into world space, then spreads the line's points between them
 * and pushes each one off the straight line along a circle.
 */
#include "match/presentation/decoration/SpringRenderer.h"

#include "engine/graphics/LineRenderer.h"
#include "engine/world/Object.h"

namespace game {

REGISTER(SpringRenderer);

void SpringRenderer::Init() {
  UpdatePoints();
  lineRenderer = Get<LineRenderer>();
  if (lineRenderer) lineRenderer->SetPointCount(std::max(pointCount, 0));
}

void SpringRenderer::UpdatePoints() {
  startPoint = useWorldSpace ? StartPoint : GetTransform()->ToWorld(StartPoint);
  endPoint = useWorldSpace ? EndPoint : GetTransform()->ToWorld(EndPoint);
}

void SpringRenderer::OnEachFrame() {
  UpdatePoints();
  UpdateSpiral();
}

void SpringRenderer::UpdateSpiral() {
  if (!lineRenderer) return;
  const Vector3 right = GetTransform()->Right() * spiralWidth, up = GetTransform()->Up() * spiralWidth;
  // Asks the line, not the field: a changed pointCount has no effect until Init runs again.
  const int count = lineRenderer->PointCount();
  for (int i = 0; i < count; ++i) {
    float share = float(i) / float(count), angle = 2 * kPi * float(numberOfRevolutions) * share;
    // Taking 1 from the cosine makes the push zero at angle 0, so the coil begins exactly on the
    // start point.
    lineRenderer->SetPoint(i, Lerp(startPoint, endPoint, share) + right * (std::cos(angle) - 1) + up * std::sin(angle));
  }
}

}  // namespace game
