/*
 * Finds a way over the navigation mesh and measures it, so that a place on it can be given as a
 * distance, as a part of the length or as a pair of corners. LoadPath fills Corners,
 * cumulativeDistances and TotalDistance together, and the lookups rely on these matching. They go
 * through TimeOnPath: one step finds the two corners, the next blends between them.
 */
#include "match/bots/NavigationPath.h"

#include "engine/navigation/Navigation.h"

namespace game {

using engine::Navigation;

void NavigationPath::Calculate(Vector3 position, Vector3 destination, int areaMask) {
  auto onMesh = [&](Vector3 place) {
    Vector3 nearest;
    return Navigation::Nearest(place, 3, areaMask, nearest) ? nearest : place;
  };
  // The ends are moved onto the mesh just when the exact ones fail; an end with no mesh within 3
  // is passed on as it is.
  if (!Navigation::FindPath(position, destination, areaMask, navPath))
    Navigation::FindPath(onMesh(position), onMesh(destination), areaMask, navPath);
  LoadPath(navPath);
}

void NavigationPath::LoadPath(const engine::NavPath& path) {
  // A path with more corners is cut here, and TotalDistance then ends at the last one kept.
  int count = std::min(int(path.corners.size()), m_MaxCorners);
  Corners.assign(path.corners.begin(), path.corners.begin() + count);
  cumulativeDistances.assign(count, 0);
  TotalDistance = 0;
  for (int i = 1; i < count; ++i) {
    Vector3 way = Corners[i] - Corners[i - 1];
    if (distanceDimension == Dimension::XZ) way.y = 0;
    // From (0, 0, 0) to (3, 4, 0) this adds 5, or 3 where height is left out.
    cumulativeDistances[i] = TotalDistance += Length(way);
  }
}

void NavigationPath::Clear() {
  navPath.Clear();
  LoadPath(navPath);
}

TimeOnPath NavigationPath::CalculatePercentOnPathData(float time) const {
  if (Corners.size() < 2) return {};
  float distance = std::clamp(time, 0.0f, 1.0f) * TotalDistance;
  const auto& distances = cumulativeDistances;
  // The search skips the first and last entries, so next lies between 1 and the last index. With
  // distances 0, 3, 7 and time 0.5, distance is 3.5, next is 2 and the result is {1, 2, 0.125}.
  int next = int(std::lower_bound(distances.begin() + 1, distances.end() - 1, distance) - distances.begin());
  float length = distances[next] - distances[next - 1];
  return {next - 1, next, length > 0 ? std::clamp((distance - distances[next - 1]) / length, 0.0f, 1.0f) : 0};
}

Vector3 NavigationPath::GetPoint(TimeOnPath place) const {
  if (Corners.empty()) return {};
  return Lerp(Corners[place.prevIdx], Corners[place.nextIdx], place.percentageBetween);
}

float NavigationPath::GetClosestDistanceAlongPath(Vector3 worldPoint) const {
  if (Corners.size() < 2) return 0;
  TimeOnPath place = CalculateClosestPointOnPathData(worldPoint);
  return std::lerp(cumulativeDistances[place.prevIdx], cumulativeDistances[place.nextIdx], place.percentageBetween);
}

TimeOnPath NavigationPath::ClosestOnLine(std::span<const Vector3> corners, Vector3 worldPoint) {
  TimeOnPath nearest;
  float least = INFINITY;
  for (int i = 0; i + 1 < int(corners.size()); ++i) {
    Vector3 a = corners[i], b = corners[i + 1], point = ClosestPointOnLineSegment(worldPoint, a, b);
    float distance = LengthSquared(point - worldPoint), length = Length(b - a);
    // On a tie the earlier segment stays.
    if (distance >= least) continue;
    least = distance;
    nearest = {i, i + 1, length > 0 ? std::min(Length(point - a) / length, 1.0f) : 0};
  }
  return nearest;
}

Vector3 NavigationPath::ClosestPointOnLineSegment(Vector3 p, Vector3 a, Vector3 b) {
  // Squared, so that the dot product divided by it is the part of the segment: with a at 0, b at 4
  // and p at 1 on one axis, 4 / 16 = 0.25.
  float length = LengthSquared(b - a);
  return length > 0 ? a + (b - a) * std::clamp(Dot(p - a, b - a) / length, 0.0f, 1.0f) : a;
}

}  // namespace game
