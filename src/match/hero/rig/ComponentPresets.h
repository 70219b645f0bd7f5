/*
 * Mirrors the engine's rigid body, colliders and joint, and the game's body part controller, as
 * described structs that can be kept apart from any object. AddTo makes a fresh component on an
 * object and lets PasteTo fill it, while CopyFrom goes the other way. The templates hold the
 * fields that related kinds share, and the concrete structs add their own. Field names matter,
 * because CopyAlike pairs them with those of the live class.
 */
#pragma once

#include "engine/base/Copy.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/RigidBody.h"
#include "engine/world/Object.h"
#include "match/hero/BodyPartController.h"

// The settings of physics components as plain data, for bodies that are made at run time. Each kind reads them from a
// live component and writes them to one.
namespace game {

// Copies the members that both classes describe under one name. Whether a component is enabled is left alone: that has
// its own setter.
void CopyAlike(const ClassInfo& to, void* target, const ClassInfo& from, const void* source);

template <class T>
struct ObjectComponent {
  virtual ~ObjectComponent() = default;
  virtual void CopyFrom(const T& component) = 0;
  virtual void PasteTo(T& component) const = 0;
  // The component is on the object already when PasteTo runs, so setters called there act on a
  // live one.
  virtual T* AddTo(Object* object) const {
    T* component = object->AddComponent<T>();
    PasteTo(*component);
    return component;
  }
  // For callers that have only the transform, such as BodyPartPreset. The virtual overload does
  // the work, so an override of it counts here too.
  T* AddTo(Transform* transform) const { return AddTo(transform->GetObject()); }
};

struct RigidbodyComponent : ObjectComponent<RigidBody> {
  // Each single axis has a bit of its own, and the combined names are sums: FreezePosition is 2 +
  // 4 + 8 = 14, FreezeRotation is 16 + 32 + 64 = 112, and FreezeAll is 14 + 112 = 126.
  enum class Constraints : int {
    None = 0,
    FreezePositionX = 2,
    FreezePositionY = 4,
    FreezePositionZ = 8,
    FreezePosition = 14,
    FreezeRotationX = 16,
    FreezeRotationY = 32,
    FreezeRotationZ = 64,
    FreezeRotation = 112,
    FreezeAll = 126,
  };

  // These defaults stand until a copy overwrites them, and where the live body has no member to
  // match, they remain.
  DESCRIBED(RigidbodyComponent)
  FIELD(mass, float) = 1;
  FIELD(drag, float) = 0;
  FIELD(angularDrag, float) = 0.05f;
  FIELD(useGravity, bool) = true;
  FIELD(isKinematic, bool) = false;
  FIELD(interpolation, Interpolation) = Interpolation::None;
  FIELD(collisionDetectionMode, Detection) = Detection::Discrete;
  FIELD(constraints, Constraints) = Constraints::None;

  void CopyFrom(const RigidBody& body) override;
  void PasteTo(RigidBody& body) const override;
};
ENUM_NAMES(RigidbodyComponent::Constraints, None, FreezePositionX, FreezePositionY, FreezePositionZ, FreezePosition,
           FreezeRotationX, FreezeRotationY, FreezeRotationZ, FreezeRotation, FreezeAll)

template <class T>
struct ColliderComponent : ObjectComponent<T> {
  // A collider preset that was never filled in from a live one is off, and pasting it switches the
  // collider off.
  DESCRIBED(ColliderComponent)
  FIELD(enabled, bool) = false;
  FIELD(isTrigger, bool) = false;
  FIELD(material, Ref<PhysicsMaterial>);
};
REGISTER_TEMPLATE(ColliderComponent)

struct SphereColliderComponent : ColliderComponent<SphereCollider> {
  DESCRIBED(SphereColliderComponent, ColliderComponent<SphereCollider>)
  FIELD(center, Vector3);
  FIELD(radius, float) = 0.5f;

  void CopyFrom(const SphereCollider& collider) override;
  void PasteTo(SphereCollider& collider) const override;
};

struct CapsuleColliderComponent : ColliderComponent<CapsuleCollider> {
  using Direction = CapsuleCollider::Direction;

  DESCRIBED(CapsuleColliderComponent, ColliderComponent<CapsuleCollider>)
  FIELD(center, Vector3);
  FIELD(radius, float) = 0.5f;
  FIELD(height, float) = 1;
  FIELD(direction, Direction) = Direction::X;

  void CopyFrom(const CapsuleCollider& collider) override;
  void PasteTo(CapsuleCollider& collider) const override;
};

template <class T>
struct JointComponent : ObjectComponent<T> {
  DESCRIBED(JointComponent)
  FIELD(anchor, Vector3);
  FIELD(axis, Vector3) = Vector3::Right();
  FIELD(autoConfigureConnectedAnchor, bool) = true;
  FIELD(connectedAnchor, Vector3);
  FIELD(breakForce, float) = INFINITY;
  FIELD(breakTorque, float) = INFINITY;
  FIELD(enableCollision, bool) = false;
  FIELD(enablePreprocessing, bool) = true;
  FIELD(massScale, float) = 1;
  FIELD(connectedMassScale, float) = 1;
};
REGISTER_TEMPLATE(JointComponent)

struct ConfigurableJointComponent : JointComponent<ConfigurableJoint> {
  DESCRIBED(ConfigurableJointComponent, JointComponent<ConfigurableJoint>)
  FIELD(secondaryAxis, Vector3) = Vector3::Up();
  // Free leaves an axis without any limit, so the limits further down only matter on axes whose
  // motion is limited.
  FIELD(xMotion, JointMotion) = JointMotion::Free;
  FIELD(yMotion, JointMotion) = JointMotion::Free;
  FIELD(zMotion, JointMotion) = JointMotion::Free;
  FIELD(angularXMotion, JointMotion) = JointMotion::Free;
  FIELD(angularYMotion, JointMotion) = JointMotion::Free;
  FIELD(angularZMotion, JointMotion) = JointMotion::Free;
  FIELD(linearLimitSpring, SoftJointLimitSpring);
  FIELD(linearLimit, SoftJointLimit);
  FIELD(angularXLimitSpring, SoftJointLimitSpring);
  FIELD(lowAngularXLimit, SoftJointLimit);
  FIELD(highAngularXLimit, SoftJointLimit);
  FIELD(angularYZLimitSpring, SoftJointLimitSpring);
  FIELD(angularYLimit, SoftJointLimit);
  FIELD(angularZLimit, SoftJointLimit);
  FIELD(targetPosition, Vector3);
  FIELD(targetVelocity, Vector3);
  FIELD(xDrive, JointDrive);
  FIELD(yDrive, JointDrive);
  FIELD(zDrive, JointDrive);
  FIELD(targetRotation, Quaternion) = {0, 0, 0, 0};
  FIELD(targetAngularVelocity, Vector3);
  // In this mode the angular X and YZ drives turn the joint; slerpDrive counts only in the slerp
  // mode.
  FIELD(rotationDriveMode, RotationDriveMode) = RotationDriveMode::XYAndZ;
  FIELD(angularXDrive, JointDrive);
  FIELD(angularYZDrive, JointDrive);
  FIELD(slerpDrive, JointDrive);
  FIELD(projectionMode, JointProjectionMode) = JointProjectionMode::None;
  FIELD(projectionDistance, float) = 0;
  FIELD(projectionAngle, float) = 0;
  FIELD(configuredInWorldSpace, bool) = false;
  FIELD(swapBodies, bool) = false;

  void CopyFrom(const ConfigurableJoint& joint) override;
  void PasteTo(ConfigurableJoint& joint) const override;
};

template <class T>
struct InteractableObjectComponent : ObjectComponent<T> {
  DESCRIBED(InteractableObjectComponent)
  FIELD(category, Category) = Category::Empty;
  // The spelling matters: CopyAlike pairs members by name, so it has to match the live class for
  // the value to be carried over.
  FIELD(priotity, Priority) = Priority::Empty;
  FIELD(property, Property) = Property::Empty;
  FIELD(radius, float) = 0.1f;
  FIELD(groupId, int) = 0;
  FIELD(organ, BodyOrgan) = BodyOrgan::Empty;

  void CopyFrom(const T& interactable) override {
    // The class named here is this template and not the preset's own type, so fields that a
    // derived preset adds have to be copied by its own overrides.
    CopyAlike(ClassOf<InteractableObjectComponent>(), this, ClassOf<T>(), &interactable);
  }
  void PasteTo(T& interactable) const override {
    CopyAlike(ClassOf<T>(), &interactable, ClassOf<InteractableObjectComponent>(), this);
    // Run after the shared values are in place, so that it finds the pasted ones.
    interactable.Initialize();
  }
};
REGISTER_TEMPLATE(InteractableObjectComponent)

struct BodyPartControllerComponent : InteractableObjectComponent<BodyPartController> {
  DESCRIBED(BodyPartControllerComponent, InteractableObjectComponent<BodyPartController>)
  FIELD(groundCheckRayDistance, float) = 0.25f;

  void CopyFrom(const BodyPartController& controller) override;
  void PasteTo(BodyPartController& controller) const override;
};

}  // namespace game
