#pragma once

#include "engine/base/Map.h"
#include "engine/base/Quaternion.h"
#include "engine/base/Vector3.h"
#include "engine/world/Transform.h"
#include "foundation/core/Engine.h"

namespace game {

class BodyParts;

// A place as seen from another part of the same body.
struct RelativeTransform {
  Vector3 pos;  // the other's scale counts
  Quaternion rot;
  Vector3 scale;  // local

  static RelativeTransform Of(const Transform& part, const Transform& origin);
  void ApplyTo(Transform& part, const Transform& origin) const;
};

// The rest pose of a hero's body around its pelvis; the feet belong to the knees.
class RigPreset {
 public:
  static constexpr float kPelvisHeight = 0.56f;    // above the feet
  static constexpr float kStandingHeight = 0.57f;  // for a pelvis above ground: a body put deeper would stay in it

  static inline PerWorld<Map<Text, std::shared_ptr<RigPreset>>> CachedPresets;  // by hero id, for the whole run
  static std::shared_ptr<RigPreset> Get(const Text& heroId);

  RelativeTransform leftFemur, leftKnee, leftFoot, rightFemur, rightKnee, rightFoot, middle, breast, head, leftShoulder,
      leftArm, leftHand, rightShoulder, rightArm, rightHand, anchor, anchorSphere;

  void Apply(BodyParts& body) const;              // the pelvis stays where it is
  void ApplyToBones(Transform& bonesRoot) const;  // upright, around the pelvis

 private:
  explicit RigPreset(const Text& heroId);

  Quaternion m_PelvisRotation;  // local
};

}  // namespace game
