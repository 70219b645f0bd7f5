#pragma once

#include <array>

#include "match/hero/BodyPart.h"

namespace game {

// The 18 parts of a simulated body.
class HumanoidBodyParts : public Tracked {
 public:
  Ref<Transform> PhysicsParent;
  BodyPartExtended Head;
  BodyPart Breast, Middle, Pelvis, LeftShoulder, LeftArm;
  BodyPartExtended LeftHand;
  BodyPart LeftFemur, LeftKnee, LeftFoot, RightShoulder, RightArm;
  BodyPartExtended RightHand;
  BodyPart RightFemur, RightKnee, RightFoot, AnchorSphere, Anchor;
  const std::array<BodyPart*, 18> All{&Head,      &Breast,        &Middle,   &Pelvis,    &LeftShoulder, &LeftArm,
                                      &LeftHand,  &LeftFemur,     &LeftKnee, &LeftFoot,  &RightShoulder, &RightArm,
                                      &RightHand, &RightFemur,    &RightKnee, &RightFoot, &AnchorSphere, &Anchor};

  virtual void Initialize(Transform* physicsParent);
  void Update() {  // each step, before anybody reads
    for (BodyPart* part : All) part->UpdateCaches();
  }
  BodyPart* GetBodyPart(BodyOrgan organ);  // null for the sphere and for several at once
};

}  // namespace game
