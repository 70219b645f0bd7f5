#pragma once

#include <span>

#include "engine/navigation/NavPath.h"
#include "foundation/core/Engine.h"

namespace game {

// A place on a line of corners.
struct TimeOnPath {
  int prevIdx = 0, nextIdx = 0;  // the corners around it
  float percentageBetween = 0;   // 0..1, from the one to the other
};

enum class Dimension { XYZ, XZ };

// The way from one place to another over the arena's ground. Times are parts of its length, 0..1; a way without length
// has its beginning only.
class NavigationPath {
 public:
  explicit NavigationPath(int maxCorners) : m_MaxCorners(maxCorners) {}

  Dimension distanceDimension = Dimension::XYZ;  // how its length is measured
  engine::NavPath navPath;                       // as it was found
  std::vector<Vector3> Corners;
  float TotalDistance = 0;

  void Calculate(Vector3 position, Vector3 destination, int areaMask);  // ends off the ground: the ground near them
  void LoadPath(const engine::NavPath& path);
  void Clear();

  float GetTime(int corner) const { return TimeAt(cumulativeDistances[corner]); }
  TimeOnPath CalculatePercentOnPathData(float time) const;
  Vector3 GetPoint(TimeOnPath place) const;
  Vector3 GetPointAtTime(float time) const { return GetPoint(CalculatePercentOnPathData(time)); }
  Vector3 GetPointAtDistance(float distance) const { return GetPointAtTime(TimeAt(distance)); }
  Vector3 GetLookForwardPoint(Vector3 position, float lookForwardDistance) const {
    return GetPointAtDistance(GetClosestDistanceAlongPath(position) + lookForwardDistance);
  }
  float TimeAt(float distance) const { return TotalDistance > 0 ? distance / TotalDistance : 0; }
  float GetClosestDistanceAlongPath(Vector3 worldPoint) const;
  TimeOnPath CalculateClosestPointOnPathData(Vector3 worldPoint) const { return ClosestOnLine(Corners, worldPoint); }

  static TimeOnPath ClosestOnLine(std::span<const Vector3> corners, Vector3 worldPoint);
  static Vector3 ClosestPointOnLineSegment(Vector3 p, Vector3 a, Vector3 b);

 private:
  int m_MaxCorners;
  std::vector<float> cumulativeDistances;  // from the first corner to each
};

}  // namespace game
