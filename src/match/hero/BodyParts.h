#pragma once

#include "engine/physics/Joint.h"
#include "match/hero/HumanoidBodyParts.h"

namespace game {

// A hero's simulated body, and what its hands hold.
class BodyParts : public HumanoidBodyParts {
 public:
  static inline PerWorld<Event<Hero*, HandSide, InteractableObject*>> OnJointAttached;

  Ref<Hero> hero;
  float scale = 1;
  bool hasLeftGrabJoint = false, hasRightGrabJoint = false;  // the hand holds something
  Ref<ConfigurableJoint> leftGrabJoint, rightGrabJoint;      // each hand's own, used again and again
  Ref<InteractableObject> leftGrabObject, rightGrabObject;   // none: something that isn't interactable
  Ref<Component> leftGrabComponent, rightGrabComponent;      // a hero's part, or else a transform
  List<Ref<BodyPartController>> Controllers;

  struct Grip {  // of one hand
    bool& holds;
    Ref<ConfigurableJoint>& joint;
    Ref<InteractableObject>& object;
    Ref<Component>& component;
  };
  Grip GripOf(HandSide side);
  bool HoldsSomething() const { return hasLeftGrabJoint || hasRightGrabJoint; }

  virtual void Setup(Hero* hero, Transform* physicsParent);

  // One hand takes hold of what it touches; of the still world without a body. What the other hand holds may forbid it,
  // or be let go.
  void AttachJoint(HandSide side, Object* hand, RigidBody* body, InteractableObject* interactable);
  void DetachJoint(HandSide side);
  void DetachJoints() {
    DetachJoint(HandSide::Left);
    DetachJoint(HandSide::Right);
  }
  void CreateJoint(HandSide side, Object* hand);

 private:
  bool MakesRoomFor(InteractableObject* interactable, HandSide otherSide);
};

}  // namespace game
