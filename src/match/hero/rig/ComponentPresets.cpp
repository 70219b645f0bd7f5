/*
 * Moves settings between live components and their presets by matching the members that both
 * classes describe. Read and Write are the two directions of CopyAlike, with the class
 * descriptions looked up by type. What the matching can't carry, because the names differ or a
 * setter must be used, is added by hand in CopyFrom and PasteTo.
 */
#include "match/hero/rig/ComponentPresets.h"

namespace game {

REGISTER(RigidbodyComponent);
REGISTER(SphereColliderComponent);
REGISTER(CapsuleColliderComponent);
REGISTER(ConfigurableJointComponent);
REGISTER(BodyPartControllerComponent);

void CopyAlike(const ClassInfo& to, void* target, const ClassInfo& from, const void* source) {
  Copier copier(Copier::Refs::Follow);
  for (const Member& member : to.members) {
    // A member that the source lacks, or has with another kind of type, is skipped without a word,
    // and the target keeps its value.
    const Member* alike = from.FindMember(member.name);
    if (alike && alike->type->kind == member.type->kind && std::string_view(member.name) != "enabled")
      copier.CopyValue(*member.type, member.In(target), alike->In(source));
  }
}

namespace {

template <class Preset, class T>
void Read(Preset& preset, const T& component) {
  CopyAlike(ClassOf<Preset>(), &preset, ClassOf<T>(), &component);
}
template <class Preset, class T>
void Write(const Preset& preset, T& component) {
  CopyAlike(ClassOf<T>(), &component, ClassOf<Preset>(), &preset);
}

}  // namespace

void RigidbodyComponent::CopyFrom(const RigidBody& body) {
  Read(*this, body);
  isKinematic = body.IsKinematic();
  // The two names differ, so CopyAlike passes this one by.
  collisionDetectionMode = body.collisionDetection;
}
void RigidbodyComponent::PasteTo(RigidBody& body) const {
  body.SetKinematic(isKinematic);
  Write(*this, body);
  body.collisionDetection = collisionDetectionMode;
}

void SphereColliderComponent::CopyFrom(const SphereCollider& collider) {
  Read(*this, collider);
  enabled = collider.IsEnabled();
}
void SphereColliderComponent::PasteTo(SphereCollider& collider) const {
  Write(*this, collider);
  // The flag goes through the setter, as CopyAlike leaves out any member named enabled.
  collider.SetEnabled(enabled);
}

void CapsuleColliderComponent::CopyFrom(const CapsuleCollider& collider) {
  Read(*this, collider);
  enabled = collider.IsEnabled();
}
void CapsuleColliderComponent::PasteTo(CapsuleCollider& collider) const {
  Write(*this, collider);
  collider.SetEnabled(enabled);
}

void ConfigurableJointComponent::CopyFrom(const ConfigurableJoint& joint) { Read(*this, joint); }
void ConfigurableJointComponent::PasteTo(ConfigurableJoint& joint) const { Write(*this, joint); }

void BodyPartControllerComponent::CopyFrom(const BodyPartController& controller) {
  InteractableObjectComponent::CopyFrom(controller);
  // Again two names for one setting, so it is carried over by hand both here and in PasteTo.
  groundCheckRayDistance = controller.groundCheckDistance;
}
void BodyPartControllerComponent::PasteTo(BodyPartController& controller) const {
  InteractableObjectComponent::PasteTo(controller);
  controller.groundCheckDistance = groundCheckRayDistance;
}

}  // namespace game
