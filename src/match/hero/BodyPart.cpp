#include "match/hero/BodyPart.h"

#include "engine/physics/Joint.h"
#include "engine/world/Object.h"
#include "foundation/core/SceneTools.h"

namespace game {

void BodyPart::Create(const char* transformName, Transform* parent, BodyOrgan organ) {
  Setup(Tools::FindTransformViaName(parent, transformName, true).Get(), parent, organ);
}

void BodyPart::Setup(Transform* transform, Transform* parent, BodyOrgan organ) {
  trans = transform;
  if (!transform) return;
  if (transform->Get<Joint>()) transform->SetParent(parent);

  rigid = transform->Get<RigidBody>();
  if (rigid) {
    rigid->drag = 1.5f;
    rigid->angularDrag = 1;
    rigid->maxDepenetrationVelocity = 0.01f;
    rigid->maxAngularVelocity = 20;
    rigid->useGravity = true;
    rigid->collisionDetection = Detection::Discrete;
    rigid->SetInertiaTensor(rigid->InertiaTensor() * 10);  // light parts would tremble under the torques
  }
  coll = transform->Get<Collider>();
  controller = transform->Get<BodyPartController>();
  if (controller) {
    controller->Initialize();
    controller->organ = organ;
  }
}

void BodyPartExtended::Setup(Transform* transform, Transform* parent, BodyOrgan organ) {
  BodyPart::Setup(transform, parent, organ);
  sphereColl = transform ? transform->Get<SphereCollider>() : nullptr;
}

void BodyPart::ATV10(Vector3 alignmentVector, Vector3 targetVector10, float speed) {
  constexpr float Rad2Deg01 = 5.729578f;
  if (!(m_IsRead & kSpin)) {
    m_IsRead |= kSpin;
    m_Spin = rigid->AngularVelocity();
    m_SpinSpeed = Length(m_Spin);
  }
  // Where the vector will be a moment later: that keeps the part from swinging past its target.
  Vector3 predicted = AngleAxis(m_SpinSpeed * Rad2Deg01 / speed, m_Spin) * alignmentVector;
  Vector3 torque = Cross(predicted, targetVector10) * (speed * speed);
  if (!std::isnan(torque.x)) rigid->AddTorque(torque);
}

}  // namespace game
