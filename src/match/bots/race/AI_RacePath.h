#pragma once

#include "foundation/core/MonoSpawnable.h"
#include "match/bots/NavigationPath.h"

namespace game {

// A line of waypoints from the start to the finish, which bots follow.
class AI_RacePath : public MonoSpawnable<AI_RacePath> {
  DESCRIBED(AI_RacePath, MonoSpawnable<AI_RacePath>)

 public:
  FIELD(points, List<Vector3>) = {Vector3(0, 1, 0), Vector3(-3, 1, 0), Vector3(3, 1, 0)};  // in the world
  List<float> progressValues;                                                              // of each

  // Of equally near ones the first.
  static Ref<AI_RacePath> GetNearestPath(Vector3 target);
  int GetNearestPointIndex(Vector3 target) const;  // -1 without points
  Vector3 GetNearestPoint(Vector3 target) const { return points[GetNearestPointIndex(target)]; }
  TimeOnPath CalculateClosestPointOnPathData(Vector3 worldPoint) const {
    return NavigationPath::ClosestOnLine({points.begin(), points.end()}, worldPoint);
  }

  void OnCreate() override;
};

}  // namespace game
