/*
 * Holds a hero's body parts as direct members and offers three ways to them: by name, in a loop
 * through All, and by side as a small group of references. Update walks All to refresh each part's
 * caches, so it has to run before the readers of the same step.
 */
#pragma once

#include <array>

#include "match/hero/BodyPart.h"
#include "match/hero/movement/HeroState.h"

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
  // Pointers into this very object, so a memberwise copy would still lead to the source's parts. A
  // part missing here is passed by in Update.
  const std::array<BodyPart*, 18> All{&Head,      &Breast,     &Middle,    &Pelvis,    &LeftShoulder,  &LeftArm,
                                      &LeftHand,  &LeftFemur,  &LeftKnee,  &LeftFoot,  &RightShoulder, &RightArm,
                                      &RightHand, &RightFemur, &RightKnee, &RightFoot, &AnchorSphere,  &Anchor};

  // References to the members themselves, which must not outlive the body.
  struct ArmParts {
    BodyPart &shoulder, &arm;
    BodyPartExtended& hand;
  };
  struct LegParts {
    BodyPart &femur, &knee, &foot;
  };
  ArmParts ArmOf(Side side) {
    return side == Side::Left ? ArmParts{LeftShoulder, LeftArm, LeftHand}
                              : ArmParts{RightShoulder, RightArm, RightHand};
  }
  LegParts LegOf(Side side) {
    return side == Side::Left ? LegParts{LeftFemur, LeftKnee, LeftFoot} : LegParts{RightFemur, RightKnee, RightFoot};
  }

  virtual void Initialize(Transform* physicsParent);
  void Update() {  // each step, before anybody reads
    for (BodyPart* part : All) part->UpdateCaches();
  }
  BodyPart* GetBodyPart(BodyOrgan organ);  // null for the sphere and for several at once
};

}  // namespace game
