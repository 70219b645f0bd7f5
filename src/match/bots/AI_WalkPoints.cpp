/*
 * Sorts an arena's marked points once, on creation, into kill spots and safe spots, so that
 * Filtered can hand out a ready list.
 */
#include "match/bots/AI_WalkPoints.h"

namespace game {

REGISTER(WalkPoint);
REGISTER(AI_WalkPoints);

const List<WalkPoint>& WalkPoint::Filtered(WalkTargetType type) {
  // Static, because the caller gets a reference that must outlive this call.
  static const List<WalkPoint> none = Fresh;
  Ref<AI_WalkPoints> arena = AI_WalkPoints::Inst();
  if (!arena) return none;
  return type == WalkTargetType::KillSpot ? arena->m_KillSpots : arena->m_SafeSpots;
}

const WalkPoint* WalkPoint::FindNearest(const List<WalkPoint>& points, Vector3 position) {
  const WalkPoint* nearest = nullptr;
  for (const WalkPoint& point : points)
    if (!nearest || LengthSquared(point.position - position) < LengthSquared(nearest->position - position))
      nearest = &point;
  return nearest;
}

void AI_WalkPoints::OnCreate() {
  // A further set goes before it has sorted anything.
  if (Inst() != this) return Destroy(GetObject());  // one set is enough
  for (const WalkPoint& point : points) (point.type == WalkTargetType::KillSpot ? m_KillSpots : m_SafeSpots).Add(point);
}

}  // namespace game
