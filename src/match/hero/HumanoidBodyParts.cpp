/*
 * Builds the parts of a humanoid body from a table and lets neighbouring ones overlap. Initialize
 * creates the parts first and only then tells physics which pairs to ignore, since that step
 * dereferences their colliders. GetBodyPart leads from an organ back to its part.
 */
#include "match/hero/HumanoidBodyParts.h"

#include "engine/physics/Physics.h"
#include "match/hero/Constants.h"

namespace game {

// Overlap is allowed pair by pair and doesn't carry over along a chain: Pelvis and LeftKnee are
// listed although Pelvis and LeftFemur, and LeftFemur and LeftKnee, are too. The feet and the
// anchors are in no pair. A new part needs a row in the table, its pairs, and a case in
// GetBodyPart if it is to be found by organ.
void HumanoidBodyParts::Initialize(Transform* physicsParent) {
  using namespace Constants::HeroParts;
  PhysicsParent = physicsParent;
  struct Entry {
    // A reference, so that Create fills the body's own member and not a copy that dies with the
    // table.
    BodyPart& part;
    const char* name;
    BodyOrgan organ;
    // Rows that give no fourth value keep Unset, which means that no property is switched on.
    Property property = Property::Unset;
  };
  // The first row names its type so that the compiler can deduce the list's element type; the
  // plain braces after it are converted to the same.
  for (const Entry& entry : {
           Entry{Head, HEAD_COLLIDER, BodyOrgan::Head},
           {Breast, BREAST_COLLIDER, BodyOrgan::Breast},
           {Middle, MIDDLE_COLLIDER, BodyOrgan::Middle},
           {Pelvis, PELVIS_COLLIDER, BodyOrgan::Pelvis},
           {LeftShoulder, LEFT_SHOULDER_COLLIDER, BodyOrgan::LeftShoulder},
           {LeftArm, LEFT_ARM_COLLIDER, BodyOrgan::LeftArm, Property::CantHit},
           {LeftHand, LEFT_HAND_COLLIDER, BodyOrgan::LeftHand, Property::TargetingIgnore},
           {LeftFemur, LEFT_FEMUR_COLLIDER, BodyOrgan::LeftFemur},
           {LeftKnee, LEFT_KNEE_COLLIDER, BodyOrgan::LeftKnee, Property::TargetingIgnore},
           {LeftFoot, LEFT_FOOT_COLLIDER, BodyOrgan::LeftFoot, Property::TargetingIgnore},
           {RightShoulder, RIGHT_SHOULDER_COLLIDER, BodyOrgan::RightShoulder},
           {RightArm, RIGHT_ARM_COLLIDER, BodyOrgan::RightArm, Property::CantHit},
           {RightHand, RIGHT_HAND_COLLIDER, BodyOrgan::RightHand, Property::TargetingIgnore},
           {RightFemur, RIGHT_FEMUR_COLLIDER, BodyOrgan::RightFemur},
           {RightKnee, RIGHT_KNEE_COLLIDER, BodyOrgan::RightKnee, Property::TargetingIgnore},
           {RightFoot, RIGHT_FOOT_COLLIDER, BodyOrgan::RightFoot, Property::TargetingIgnore},
           {AnchorSphere, ANCHOR_SPHERE_COLLIDER, BodyOrgan::AnchorSphere, Property::TargetingIgnore},
           {Anchor, ANCHOR_COLLIDER, BodyOrgan::Anchor, Property::TargetingIgnore},
       }) {
    entry.part.Create(entry.name, physicsParent, entry.organ);
    // The controller is checked first, so a part without one is passed over. LeftArm, for
    // instance, gets CantHit set to true, while Head, being Unset, is left as Create made it.
    if (entry.property != Property::Unset && entry.part.controller) entry.part.controller->Set(entry.property, true);
  }

  // These are meant to overlap.
  for (auto [part, other] :
       std::initializer_list<std::pair<BodyPart*, BodyPart*>>{{&Breast, &Head},           {&Breast, &LeftShoulder},
                                                              {&Breast, &LeftArm},        {&Breast, &RightShoulder},
                                                              {&Breast, &RightArm},       {&Breast, &Middle},
                                                              {&Pelvis, &Breast},         {&Pelvis, &Middle},
                                                              {&Pelvis, &LeftFemur},      {&Pelvis, &LeftKnee},
                                                              {&Pelvis, &RightFemur},     {&Pelvis, &RightKnee},
                                                              {&LeftArm, &LeftShoulder},  {&LeftArm, &LeftHand},
                                                              {&LeftShoulder, &LeftHand}, {&RightArm, &RightShoulder},
                                                              {&RightArm, &RightHand},    {&RightShoulder, &RightHand},
                                                              {&LeftFemur, &LeftKnee},    {&RightFemur, &RightKnee}})
    Physics::Ignore(*part->coll, *other->coll);
}

// The pointer leads into this body and is not the caller's to delete. Since a hero's Body can be
// replaced when its size changes, ask again rather than keep it.
BodyPart* HumanoidBodyParts::GetBodyPart(BodyOrgan organ) {
  switch (organ) {
    case BodyOrgan::Pelvis:
      return &Pelvis;
    case BodyOrgan::LeftFemur:
      return &LeftFemur;
    case BodyOrgan::LeftKnee:
      return &LeftKnee;
    case BodyOrgan::LeftFoot:
      return &LeftFoot;
    case BodyOrgan::RightFemur:
      return &RightFemur;
    case BodyOrgan::RightKnee:
      return &RightKnee;
    case BodyOrgan::RightFoot:
      return &RightFoot;
    case BodyOrgan::Middle:
      return &Middle;
    case BodyOrgan::Breast:
      return &Breast;
    case BodyOrgan::Head:
      return &Head;
    case BodyOrgan::LeftShoulder:
      return &LeftShoulder;
    case BodyOrgan::LeftArm:
      return &LeftArm;
    case BodyOrgan::LeftHand:
      return &LeftHand;
    case BodyOrgan::RightShoulder:
      return &RightShoulder;
    case BodyOrgan::RightArm:
      return &RightArm;
    case BodyOrgan::RightHand:
      return &RightHand;
    case BodyOrgan::Anchor:
      return &Anchor;
    // An organ without a case above, AnchorSphere among them, gives null, so callers have to check
    // the result.
    default:
      return nullptr;
  }
}

}  // namespace game
