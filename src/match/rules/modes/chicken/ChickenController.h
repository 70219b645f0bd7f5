#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "engine/physics/RigidBody.h"
#include "engine/world/Component.h"
#include "engine/world/Layers.h"
#include "foundation/core/Engine.h"

namespace engine {
class NavPlanner;
}

namespace game {

class ChickenObject;
class ChickenTarget;

// A chicken is a body that balances on a ball. On the host it picks a target, and rolls and waddles after a point that
// its planner moves.
class ChickenController : public Component {
  DESCRIBED(ChickenController, Component)

 public:
  static inline PerWorld<Event<ChickenController*>> OnTargetChanged;

  FIELD(physicsParent, Ref<Transform>);
  FIELD(body, Ref<RigidBody>);
  FIELD(bonesRoot, Ref<Transform>);  // all that is seen
  FIELD(anchor, Ref<RigidBody>);     // between the two, in a build that needs one
  FIELD(sphere, Ref<RigidBody>);
  FIELD(bodyRadius, float) = 0.3f;
  FIELD(walkableLayers, LayerMask);
  // Of the ball and of the waddle, in radians per second.
  FIELD(walkSpeedMin, float) = 4;
  FIELD(walkSpeedMax, float) = 8;
  FIELD(runSpeedMin, float) = 15;
  FIELD(runSpeedMax, float) = 20;
  FIELD(walkAnimSpeed, float) = 30;
  FIELD(runAnimSpeed, float) = 30;
  FIELD(WalkRelativeTorque, Vector3) = {0, 0, 100};
  FIELD(RunRelativeTorque, Vector3) = {0, 0, 140};
  FIELD(CounterForce, Vector3) = {0, 1, 0};  // lifts the body and presses the ball down
  FIELD(applyedForce, float) = 1;

  bool IsOnGround = false;
  bool HasAppledForce() const;  // it walks by itself
  bool IsStuck() const;

  const Ref<ChickenTarget>& Target() const { return m_target; }
  void SetTarget(Ref<ChickenTarget> target);

  void OnCreate() override;
  void OnPhysicsStep() override;
  void OnDestroying() override;

 private:
  void SetUp();
  Vector3 Position() const { return body->GetTransform()->Position(); }
  void CheckGround();
  void SearchTarget();
  bool IsDoneWith(const ChickenTarget& target) const;
  bool IsCandidate(const ChickenTarget& target) const;
  void DropTarget();
  void PlanWay(const ChickenTarget& target);
  void PlanFlight(const ChickenTarget& danger);
  void Walk();
  void Waddle();
  void KeepPlannerNear();

  Ref<NavPlanner> agent;
  Ref<ChickenObject> chickenObject;
  Ref<ChickenTarget> m_target;
  Vector3 walkTargetDirection;
  double lastSearchTargetTimestamp = 0, nextGroundCheckTimestamp = 0, lastSignificantVelocityTimestamp = 0;
  float random01 = 0;  // the waddle's phase
  float walkSpeed = 0, runSpeed = 0, currentSpeed = 0;
};

}  // namespace game
