#pragma once

#include "foundation/core/MonoSpawnable.h"

namespace engine {
class NavObstacle;
}

namespace game {

class ChickenController;

// What chickens go to, or away from. It lures within its outer radius until they reach the inner one; it scares within
// the inner one until they are beyond the outer one.
class ChickenTarget : public MonoSpawnable<ChickenTarget> {
  DESCRIBED(ChickenTarget, MonoSpawnable<ChickenTarget>)

 public:
  enum class TargetType : int { Ignore = -1, RunTo = 0, RunFrom = 1, WalkTo = 2, WalkFrom = 3 };

  FIELD(targetType, TargetType) = TargetType::RunTo;
  FIELD(trans, Ref<Transform>);  // where it is; none: its own
  FIELD(priority, int) = 0;      // a chicken changes only to a higher one
  FIELD(innerRadius, float) = 0.3f;
  FIELD(outerRadius, float) = 0.5f;
  List<Ref<ChickenController>> Users = List<Ref<ChickenController>>::Empty();

  bool Lures() const { return targetType == TargetType::RunTo || targetType == TargetType::WalkTo; }
  bool Scares() const { return targetType == TargetType::RunFrom || targetType == TargetType::WalkFrom; }
  bool Hurries() const { return targetType == TargetType::RunTo || targetType == TargetType::RunFrom; }
  Vector3 Position() const;
  bool IsInsideInnerRadius(Vector3 position, float radius) const { return IsWithin(innerRadius, position, radius); }
  bool IsInsideOuterRadius(Vector3 position, float radius) const { return IsWithin(outerRadius, position, radius); }

  virtual void AddUser(ChickenController* chicken);
  virtual void RemoveUser(ChickenController* chicken);

 private:
  bool IsWithin(float reach, Vector3 position, float radius) const;
};
ENUM_NAMES(ChickenTarget::TargetType, Ignore, RunTo, RunFrom, WalkTo, WalkFrom)

// A hero, round whom the chickens plan their ways while any of them minds him. On the host only.
class HeroChickenTarget : public ChickenTarget {
  DESCRIBED(HeroChickenTarget, ChickenTarget)

 public:
  void AddUser(ChickenController* chicken) override;
  void RemoveUser(ChickenController* chicken) override;

  void OnEachFrame() override { FollowBody(); }

 private:
  static constexpr float obstacleHeight = 2, obstacleRadius = 2;

  void OnInitialized() override { FollowBody(); }
  void FollowBody();

  Ref<NavObstacle> obstacle;
};

}  // namespace game
