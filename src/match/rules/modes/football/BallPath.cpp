/*
 * Turns four control points into a row of vertices at even times and sums the straight distances
 * between them. The closest-point queries walk these segments, not the curve itself, so they mean
 * nothing until Create has run.
 */
#include "match/rules/modes/football/BallPath.h"

#include "engine/base/Numbers.h"

namespace game {

void BallPath::Create(Vector3 start, Vector3 afterStart, Vector3 beforeEnd, Vector3 end) {
  p0 = start, p1 = afterStart, p2 = beforeEnd, p3 = end;
  TotalDistance = 0;
  for (size_t i = 0; i < vertices.size(); ++i) {
    vertices[i] = GetPositionAtTime(float(i) / float(vertices.size() - 1));
    if (i > 0) TotalDistance += Distance(vertices[i - 1], vertices[i]);
  }
}

Vector3 BallPath::GetPositionAtTime(float t) const {
  t = Clamp01(t);
  const float u = 1 - t;
  return p0 * (u * u * u) + p1 * (3 * u * u * t) + p2 * (3 * u * t * t) + p3 * (t * t * t);
}

BallPath::Place BallPath::CalculateClosestPointOnPathData(Vector3 point) const {
  Place closest;
  float least = INFINITY;
  for (size_t i = 0; i + 1 < vertices.size(); ++i) {
    const Vector3 segment = vertices[i + 1] - vertices[i];
    // Two vertices may coincide. Dividing by their zero length would give NaN, so the segment then
    // counts as its start point.
    const float fraction =
        segment == Vector3() ? 0 : Clamp01(Dot(point - vertices[i], segment) / LengthSquared(segment));
    const float distance = LengthSquared(vertices[i] + segment * fraction - point);
    if (distance < least) least = distance, closest = {int(i), int(i) + 1, fraction};
  }
  return closest;
}

float BallPath::GetClosestTimeOnPath(Vector3 point) const {
  const Place place = CalculateClosestPointOnPathData(point);
  // With 8 vertices there are 7 segments: halfway along segment 3 gives 3.5 / 7 = 0.5.
  return (float(place.start) + place.fraction) / float(vertices.size() - 1);
}

}  // namespace game
