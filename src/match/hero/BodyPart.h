#pragma once

#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "foundation/physics/PhysX.h"
#include "match/hero/BodyPartController.h"

namespace game {

// One rigid part of a simulated body. What it reads of its pose holds for the whole physics step.
class BodyPart {
 public:
  virtual ~BodyPart() = default;

  Ref<Transform> trans;
  Ref<RigidBody> rigid;
  Ref<Collider> coll;
  Ref<BodyPartController> controller;

  void Create(const char* transformName, Transform* parent, BodyOrgan organ);  // the descendant of that name
  void Create(Transform* transform, Transform* parent, BodyOrgan organ) { Setup(transform, parent, organ); }

  void UpdateCaches() { m_IsRead = 0; }  // as each step begins
  Vector3 Position() const { return trans->Position(); }
  Vector3 Up() { return Read(1); }
  Vector3 Forward() { return Read(2); }
  Vector3 Right() { return Read(0); }

  // Turns the part so that the vector, which moves with it, comes to the target's direction. The torque grows with the
  // target's length and with the square of the speed.
  void ATV1(Vector3 alignmentVector, Vector3 targetVector, float speed) {
    PhysX::ATV1(*rigid, alignmentVector, targetVector, 0.1f, speed);
  }

  // Whatever it weighs, it is faster by this.
  void Push(Vector3 velocityChange) { rigid->Add(velocityChange, ForceMode::VelocityChange); }
  void Impulse(Vector3 impulse) { rigid->Add(impulse, ForceMode::Impulse); }

 protected:
  virtual void Setup(Transform* transform, Transform* parent, BodyOrgan organ);

 private:
  Vector3 Read(int axis) {
    if (!(m_IsRead >> axis & 1)) {
      m_IsRead |= 1 << axis;
      Vector3 unit;
      unit[axis] = 1;
      m_Axes[axis] = trans->DirectionToWorld(unit);
    }
    return m_Axes[axis];
  }

  int m_IsRead = 0;
  Vector3 m_Axes[3];
};

// Head and hands: they grow while they strike.
class BodyPartExtended : public BodyPart {
 public:
  Ref<SphereCollider> sphereColl;

  void SetStriking(bool harmful, float radius) {
    controller->Set(Property::Harmfull, harmful);
    sphereColl->radius = radius;
  }

 protected:
  void Setup(Transform* transform, Transform* parent, BodyOrgan organ) override;
};

}  // namespace game
