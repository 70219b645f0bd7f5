#pragma once

#include <array>

#include "engine/world/Transform.h"
#include "foundation/core/Engine.h"
#include "match/hero/BodyOrgan.h"

namespace game {

class HeroTransformSyncher;

// The 14 render bones of a hero's model, or of a copy of it.
class HeroRig {
 public:
  static constexpr int kBoneCount = 14;
  static const std::array<const char*, kBoneCount> kNames;  // in the order of All

  enum Bone {
    Pelvis,
    LeftFemur,
    LeftKnee,
    RightFemur,
    RightKnee,
    Middle,
    Breast,
    Head,
    LeftShoulder,
    LeftArm,
    LeftHand,
    RightShoulder,
    RightArm,
    RightHand
  };
  static constexpr bool IsHand(int bone) { return bone == LeftHand || bone == RightHand; }
  static constexpr bool Grows(int bone) {  // while it strikes
    return IsHand(bone) || bone == Head || bone == LeftKnee || bone == RightKnee;
  }

  explicit HeroRig(const HeroTransformSyncher& syncher);
  // Of a copy: its bones lose their names, so that nobody takes them for others.
  explicit HeroRig(Transform* bonesRoot);
  HeroRig(const HeroRig&) = delete;

  Ref<Transform> bonesRoot;
  std::array<Ref<Transform>, kBoneCount> All;  // the host sends them in this order
  Ref<Transform>&pelvis = All[0], &leftFemur = All[1], &leftKnee = All[2], &rightFemur = All[3], &rightKnee = All[4],
  &middle = All[5], &breast = All[6], &head = All[7], &leftShoulder = All[8], &leftArm = All[9], &leftHand = All[10],
  &rightShoulder = All[11], &rightArm = All[12], &rightHand = All[13];

  void Replace(HeroTransformSyncher& syncher);        // the hero's pose goes on here
  void SyncTransforms(const HeroRig& target);         // takes over what peers know of the other's pose
  Ref<Transform> GetBodyPart(BodyOrgan organ) const;  // none for feet and anchor
};

}  // namespace game
