/*
 * Reads the physics components of one body part into presets, and adds or removes the same set on
 * another transform. CopyFrom records in the flags which components were found, and ApplyTo and
 * DestroyFrom go by those flags in choosing what to touch. The extended kind adds local position,
 * rotation and scale to this.
 */
#include "match/hero/rig/BodyPartPreset.h"

namespace game {

REGISTER(BodyPartPreset);
REGISTER(BodyPartPresetExtended);

void BodyPartPreset::CopyFrom(Transform* transform) {
  hasRigidbody = TryCopyComponent<RigidBody>(transform, rigidbody);
  hasSphereCollider = TryCopyComponent<SphereCollider>(transform, sphereCollider);
  hasCapsuleCollider = TryCopyComponent<CapsuleCollider>(transform, capsuleCollider);
  hasConfigurableJoint = TryCopyComponent<ConfigurableJoint>(transform, configurableJoint);
  hasBodyPartController = TryCopyComponent<BodyPartController>(transform, bodyPartController);
}

Transform* BodyPartPreset::ApplyTo(Transform* transform) const {
  // The rigid body comes before the joint, which can't work without one.
  if (hasRigidbody) TryAddComponent<RigidBody>(transform, rigidbody);
  if (hasSphereCollider) TryAddComponent<SphereCollider>(transform, sphereCollider);
  if (hasCapsuleCollider) TryAddComponent<CapsuleCollider>(transform, capsuleCollider);
  if (hasConfigurableJoint) TryAddComponent<ConfigurableJoint>(transform, configurableJoint);
  if (hasBodyPartController) TryAddComponent<BodyPartController>(transform, bodyPartController);
  return transform;
}

Transform* BodyPartPreset::DestroyFrom(Transform* transform) const {
  // The reverse holds here: the joint is taken off while its rigid body is still there.
  if (hasBodyPartController) TryDestroyComponent<BodyPartController>(transform, bodyPartController);
  if (hasConfigurableJoint) TryDestroyComponent<ConfigurableJoint>(transform, configurableJoint);
  if (hasRigidbody) TryDestroyComponent<RigidBody>(transform, rigidbody);
  if (hasSphereCollider) TryDestroyComponent<SphereCollider>(transform, sphereCollider);
  if (hasCapsuleCollider) TryDestroyComponent<CapsuleCollider>(transform, capsuleCollider);
  return transform;
}

void BodyPartPresetExtended::CopyFrom(Transform* transform, bool copyPos, bool copyRot, bool copyScale) {
  BodyPartPreset::CopyFrom(transform);
  hasLocalPos = copyPos;
  hasLocalRot = copyRot;
  hasLocalScale = copyScale;
  // Values not asked for stay as they were, and their cleared flags keep ApplyTo from using them.
  if (copyPos) localPos = transform->LocalPosition();
  if (copyRot) localRot = transform->LocalEulerAngles();
  if (copyScale) localScale = transform->LocalScale();
}

Transform* BodyPartPresetExtended::ApplyTo(Transform* transform) const {
  BodyPartPreset::ApplyTo(transform);
  // The base call bears a null transform, as its helpers only log then, but the setters below
  // would dereference it.
  if (!transform) return nullptr;
  if (hasLocalPos) transform->SetLocalPosition(localPos);
  if (hasLocalRot) transform->SetLocalEulerAngles(localRot);
  if (hasLocalScale) transform->SetLocalScale(localScale);
  return transform;
}

}  // namespace game
