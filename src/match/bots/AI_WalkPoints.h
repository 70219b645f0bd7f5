#pragma once

#include "foundation/core/MonoSingleton.h"
#include "models/Fresh.h"

namespace game {

enum class WalkTargetType : int {
  KillSpot = 0,  // whoever is dropped there is lost
  SafeSpot = 1,  // to catch one's breath
};
ENUM_NAMES(WalkTargetType, KillSpot, SafeSpot)

struct WalkPoint {
  DESCRIBED(WalkPoint)
  FIELD(type, WalkTargetType) = WalkTargetType::KillSpot;
  FIELD(position, Vector3);

  static const List<WalkPoint>& Filtered(WalkTargetType type);  // of this arena; empty where none are marked
  static const WalkPoint* FindNearest(const List<WalkPoint>& points, Vector3 position);  // the first of equals, or null
};

// The places of an arena that bots know.
class AI_WalkPoints : public MonoSingleton<AI_WalkPoints> {
  DESCRIBED(AI_WalkPoints, MonoSingleton<AI_WalkPoints>)

 public:
  FIELD(points, List<WalkPoint>) = Fresh;

  void OnCreate() override;

 private:
  friend struct WalkPoint;
  List<WalkPoint> m_KillSpots = Fresh, m_SafeSpots = Fresh;
};

}  // namespace game
