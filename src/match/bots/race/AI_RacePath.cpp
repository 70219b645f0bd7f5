/*
 * Registers waypoint paths and finds the nearest one, or the nearest point on one, by straight
 * distance.
 */
#include "match/bots/race/AI_RacePath.h"

#include "match/players/Players.h"
#include "match/rules/modes/race/PathProgressTracker.h"

namespace game {

REGISTER(AI_RacePath);

void AI_RacePath::OnCreate() {
  MonoSpawnable::OnCreate();
  // Filled in the order of the points, so one index serves both lists.
  for (Vector3 point : points) progressValues.Add(PathProgressTracker::Inst()->CalculateProgress(point));
}

Ref<AI_RacePath> AI_RacePath::GetNearestPath(Vector3 target) {
  // Paths without points give nullopt, since GetNearestPoint would index with -1.
  return Nearest(*Spawned, target, [&](const AI_RacePath& path) {
    return path.points.IsEmpty() ? std::nullopt : std::optional(path.GetNearestPoint(target));
  });
}

int AI_RacePath::GetNearestPointIndex(Vector3 target) const {
  auto nearest = std::ranges::min_element(points, {}, [&](Vector3 point) { return LengthSquared(point - target); });
  return points.IsEmpty() ? -1 : int(nearest - points.begin());
}

}  // namespace game
