#pragma once

#include "engine/motion/Tween.h"
#include "engine/physics/Path.h"
#include "engine/physics/RigidBody.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// A body that chases a point by its velocity. While the component is disabled the body stands fast.
class RigidbodyFollowPosition : public Component {
  DESCRIBED(RigidbodyFollowPosition, Component)

 public:
  FIELD(setCenterOfMass, bool) = false;
  FIELD(centerOfMass, Vector3);
  FIELD(followPosition, bool) = false;
  FIELD(lerpPositionSpeed, float) = 1;  // the share of the gap that a step closes

  virtual Vector3 TargetPosition() const = 0;

  void OnCreate() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnPhysicsStep() override;

 protected:
  Ref<RigidBody> rigid;
};

class RigidbodyFollowTransform : public RigidbodyFollowPosition {
  DESCRIBED(RigidbodyFollowTransform, RigidbodyFollowPosition)

 public:
  FIELD(target, Ref<Transform>);
  FIELD(positionOffset, Vector3);
  FIELD(followRotation, bool) = false;
  FIELD(followRotationSpeed, float) = 0.3f;  // about the target's up

  Vector3 TargetPosition() const override { return target->Position() + positionOffset; }
  void OnPhysicsStep() override;
};

class RigidbodyFollowSplinePath : public RigidbodyFollowPosition {
  DESCRIBED(RigidbodyFollowSplinePath, RigidbodyFollowPosition)

 public:
  FIELD(target, Ref<Path>);
  FIELD(loops, int) = -1;  // passes; below 0: without end
  FIELD(loopType, LoopType) = LoopType::Restart;
  FIELD(duration, float) = 10;  // of one pass
  FIELD(speedCurve, Curve) = Curve::Linear(0, 0, 1, 1);
  FIELD(positionUnits, Path::Unit) = Path::Unit::Normalized;  // of the curve's values
  int CurentLoops = 0;

  float PathPosition() const { return pathPosition; }  // in a pass, from 0 to 1
  void SetPathPosition(float value);
  CALLABLE(Play) void Play();  // from the beginning, unless it is on its way
  CALLABLE(Restart) void Restart();

  Vector3 TargetPosition() const override { return target->Point(speedCurve.Evaluate(pathPosition), positionUnits); }
  void OnPhysicsStep() override;

 private:
  FIELD(pathPosition, float) = 0;
  float moveSign = 1;
};

}  // namespace game
