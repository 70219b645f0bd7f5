#pragma once

#include "engine/base/Plane.h"
#include "foundation/core/MonoSpawnable.h"
#include "online/records/Volumes.h"

namespace game {

class PlayerData;

// A goal. Its object stands in the middle of its mouth, with x across that. On the host it notices the ball, and makes
// one of its defenders the keeper.
class Goalpost : public MonoSpawnable<Goalpost> {
  DESCRIBED(Goalpost, MonoSpawnable<Goalpost>)

 public:
  using GoalkeeperBoxVolume = BoxVolume;  // in the world

  static Ref<Goalpost> Find(uint8_t teamId);         // the one that this team defends
  static Ref<Goalpost> FindOpposer(uint8_t teamId);  // the one that it attacks
  static inline PerWorld<Event<Goalpost*>> OnIsInsideChanged;

  FIELD(teamId, uint8_t) = 0;  // of its defenders
  FIELD(height, float) = 2.2f;
  FIELD(width, float) = 4;
  FIELD(accuracyRadius, float) = 1.5f;  // by which the worst shot misses its point
  FIELD(scoreTriggerVolume, GoalkeeperBoxVolume);
  FIELD(goalkeeperVolume, GoalkeeperBoxVolume);

  bool IsInside() const { return isInside; }  // the ball
  uint8_t GoalkeeperId() const;               // his controller's; 0 = nobody
  bool SuitsToBeAGoalkeeper(const Ref<PlayerData>& record) const;
  // Where a shot goes that is kicked in this direction.
  Vector3 GetShootPoint(Vector3 start, Vector3 direction, float height01, float accuracy01) const;

  void OnCreate() override;
  void OnPhysicsStep() override;

 private:
  void SetIsInside(bool value);
  void SetGoalkeeperId(uint8_t id);
  void UpdateGoalkeeper();
  void FindGoalkeeper();

  bool isInside = false;
  Plane plane;
};

}  // namespace game
