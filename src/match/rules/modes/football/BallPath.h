#pragma once

#include <vector>

#include "engine/base/Vector3.h"
#include "foundation/core/Engine.h"

namespace game {

// The way that a kicked ball is meant to take: a cubic Bezier curve. Its times run from 0 to 1.
class BallPath {
 public:
  struct Place {  // between two vertices
    int start = 0, end = 1;
    float fraction = 0;
  };

  explicit BallPath(int vertexCount) : vertices(size_t(std::max(vertexCount, 2))) {}

  Vector3 p0, p1, p2, p3;
  std::vector<Vector3> vertices;  // at even times
  float TotalDistance = 0;        // through them

  void Create(Vector3 start, Vector3 afterStart, Vector3 beforeEnd, Vector3 end);
  Vector3 GetPositionAtTime(float t) const;
  Place CalculateClosestPointOnPathData(Vector3 point) const;
  float GetClosestTimeOnPath(Vector3 point) const;
  Vector3 GetClosestPosition(Vector3 point) const { return GetPositionAtTime(GetClosestTimeOnPath(point)); }
};

}  // namespace game
