/*
 * Holds the physics of a body part as described data: a flag for each component kind and a preset
 * with its settings. Three static helpers do the work for one kind at a time, so that the virtual
 * methods only need to go through the kinds. The extended struct also keeps the part's local
 * place, with a flag each for position, rotation and scale.
 */
#pragma once

#include "engine/base/Log.h"
#include "match/hero/rig/ComponentPresets.h"

namespace game {

// Which physics components one part of a body carries, and their settings.
struct BodyPartPreset {
  virtual ~BodyPartPreset() = default;

  DESCRIBED(BodyPartPreset)
  FIELD(hasRigidbody, bool) = false;
  FIELD(hasSphereCollider, bool) = false;
  FIELD(hasCapsuleCollider, bool) = false;
  FIELD(hasConfigurableJoint, bool) = false;
  FIELD(hasBodyPartController, bool) = false;
  FIELD(rigidbody, Shared<RigidbodyComponent>);
  FIELD(sphereCollider, Shared<SphereColliderComponent>);
  FIELD(capsuleCollider, Shared<CapsuleColliderComponent>);
  FIELD(configurableJoint, Shared<ConfigurableJointComponent>);
  FIELD(bodyPartController, Shared<BodyPartControllerComponent>);

  virtual void CopyFrom(Transform* transform);
  virtual Transform* ApplyTo(Transform* transform) const;
  virtual Transform* DestroyFrom(Transform* transform) const;

  template <class T, class Preset>
  static T* TryAddComponent(Transform* target, const Shared<Preset>& preset) {
    // A flag can be set while its preset is empty, for they are separate fields, so both ends are
    // checked before use.
    if (preset && target) return preset->AddTo(target);
    Log::Info("Can't add component " + NameOf(target));
    return nullptr;
  }
  template <class T, class Preset>
  static bool TryCopyComponent(Transform* target, Shared<Preset>& preset) {
    // The target must exist here, unlike in the other two helpers. A missing component also drops
    // a preset left from an earlier copy.
    Ref<T> component = target->Get<T>();
    preset = component ? Shared<Preset>::Make() : nullptr;
    if (component) preset->CopyFrom(*component);
    return bool(component);
  }
  template <class T, class Preset>
  static bool TryDestroyComponent(Transform* target, const Shared<Preset>& preset) {
    if (!preset || !target) {
      Log::Info("Can't destroy component " + NameOf(target));
      return false;
    }
    Ref<T> component = target->Get<T>();
    if (component) DestroyNow(Ref<Component>(component));
    // Asked right after the destroying, which therefore has to happen at once and not at the end
    // of the frame.
    return component.WasDestroyed();
  }

 private:
  static Text NameOf(const Transform* target) { return target ? target->Name() : Text(""); }
};

// One that also has its place below its parent: the feet, which have no bones.
struct BodyPartPresetExtended : BodyPartPreset {
  DESCRIBED(BodyPartPresetExtended, BodyPartPreset)
  FIELD(hasLocalPos, bool) = false;
  FIELD(hasLocalRot, bool) = false;
  FIELD(hasLocalScale, bool) = false;
  FIELD(localPos, Vector3);
  FIELD(localRot, Vector3);  // Euler degrees
  FIELD(localScale, Vector3);

  // A call through a BodyPartPreset reference lands here, so the place is then copied in full as
  // well.
  void CopyFrom(Transform* transform) override { CopyFrom(transform, true, true, true); }
  Transform* ApplyTo(Transform* transform) const override;
  virtual void CopyFrom(Transform* transform, bool copyPos, bool copyRot, bool copyScale);
};

}  // namespace game
