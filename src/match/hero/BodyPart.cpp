/*
 * Binds a body part to its transform and tunes the rigid body there for the simulation. Both
 * Create overloads end in the virtual Setup, which the extended part follows with its sphere
 * collider.
 */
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
  // The other references keep their former values in this case.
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
    float size = std::min(transform->WorldScale().y, 1.0f);
    // A scale of 0.5 gives 40 times the inertia, a scale of 1 or more 10 times. It multiplies the
    // present tensor, so a second Setup on the same body would raise it again.
    rigid->SetInertiaTensor(rigid->InertiaTensor() * (10 / (size * size)));  // light parts tremble under the torques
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

}  // namespace game
