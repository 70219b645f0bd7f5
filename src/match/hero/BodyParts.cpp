/*
 * Prepares the parts of a hero's body and manages what his two hands hold. AttachJoint first asks
 * MakesRoomFor whether the other hand's load allows the new one, then connects a joint that is
 * created on first use and kept afterwards. DetachJoint frees that joint and undoes the records.
 * Both tell the held hero or thing who lifts it, so a grip should end through DetachJoint.
 */
#include "match/hero/BodyParts.h"

#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/hero/ILiftable.h"
#include "match/hero/StatusHandler.h"
#include "match/players/NetworkCharacter.h"

namespace game {
namespace {

// Null for null, and for things that are no body part.
Hero* HeroOf(InteractableObject* object) {
  auto* part = dynamic_cast<BodyPartController*>(object);
  return part ? part->hero.Get() : nullptr;
}

Ref<ILiftable> LiftableOf(const InteractableObject* object) { return object ? object->Get<ILiftable>() : nullptr; }

void SetMotions(ConfigurableJoint& joint, JointMotion motion) {
  joint.xMotion = joint.yMotion = joint.zMotion = motion;
  joint.angularXMotion = joint.angularYMotion = joint.angularZMotion = motion;
}

}  // namespace

void BodyParts::Setup(Hero* owner, Transform* physicsParent) {
  hero = owner;
  Initialize(physicsParent);
  // The flags below derive from each part's organ, which therefore has to be set by now.
  Controllers = PhysicsParent->GetAllInChildren<BodyPartController>();
  for (const Ref<BodyPartController>& part : Controllers) {
    part->takeDamage = part->organ == BodyOrgan::Head || part->organ == BodyOrgan::LeftHand ||
                       part->organ == BodyOrgan::RightHand || part->organ == BodyOrgan::LeftKnee ||
                       part->organ == BodyOrgan::RightKnee;
    part->grabCheck = part->organ == BodyOrgan::LeftHand || part->organ == BodyOrgan::RightHand;
    part->hero = owner;
    part->groupId = owner->GetTransform()->Id();
  }
}

// The grip refers to the fields of that side, so writing to it changes the body itself.
BodyParts::Grip BodyParts::GripOf(HandSide side) {
  if (side == HandSide::Left) return {hasLeftGrabJoint, leftGrabJoint, leftGrabObject, leftGrabComponent};
  return {hasRightGrabJoint, rightGrabJoint, rightGrabObject, rightGrabComponent};
}

void BodyParts::CreateJoint(HandSide side, Object* hand) {
  auto* joint = hand->AddComponent<ConfigurableJoint>();
  joint->enablePreprocessing = false;
  joint->projectionMode = JointProjectionMode::PositionAndRotation;
  joint->projectionDistance = 0.1f;
  joint->projectionAngle = 180;
  joint->enableCollision = false;
  joint->breakForce = joint->breakTorque = 530000;
  joint->Release();  // until it is given something
  SetMotions(*joint, JointMotion::Locked);
  GripOf(side).joint = joint;
}

// Whether the hand may take it beside what the other one holds, which may have to go.
bool BodyParts::MakesRoomFor(InteractableObject* interactable, HandSide otherSide) {
  Grip other = GripOf(otherSide);
  if (!other.holds) return true;
  InteractableObject* held = other.object.Get();
  // If neither object is registered, both hands may hold on. A registered one makes the other hand
  // drop an unregistered one, but never the reverse.
  if (!held || !interactable) {
    if (held) return false;
    if (interactable) DetachJoint(otherSide);
    return true;
  }
  Hero *touchedHero = HeroOf(interactable), *heldHero = HeroOf(held);
  uint8_t team = hero->Character()->TeamID();
  // With team 0 nobody counts as an enemy here.
  auto isEnemy = [&](Hero* who) { return who && team != 0 && who->Character()->TeamID() != team; };
  if (touchedHero != heldHero) {
    // An enemy takes precedence over whatever the other hand holds, unless it is the same hero,
    // whom both hands may hold.
    if (isEnemy(touchedHero)) {
      DetachJoint(otherSide);
      return true;
    }
    // Whoever holds an enemy does not take anyone or anything else beside him.
    if (isEnemy(heldHero)) return false;
  }
  if (touchedHero) return true;
  // For things the priority decides: a held 1 is dropped for a 2, a held 2 refuses a 1, and equals
  // stay in both hands.
  if (int(held->priotity) < int(interactable->priotity)) DetachJoint(otherSide);
  return int(held->priotity) <= int(interactable->priotity);
}

void BodyParts::AttachJoint(HandSide side, Object* hand, RigidBody* body, InteractableObject* interactable) {
  // Looks after the other hand only. This one should be empty, which CheckGrab makes sure of.
  if (!MakesRoomFor(interactable, side == HandSide::Left ? HandSide::Right : HandSide::Left)) return;

  Grip grip = GripOf(side);
  if (!grip.joint) CreateJoint(side, hand);
  grip.holds = true;
  grip.object = interactable;
  grip.joint->anchor = {};
  SetMotions(*grip.joint, JointMotion::Locked);
  grip.joint->Connect(body);
  if (!interactable) {
    // Clearing both sides loses nothing, as MakesRoomFor lets null pass only if the other hand
    // holds no registered object. Nobody is told of such a grip.
    leftGrabComponent = rightGrabComponent = nullptr;
    return;
  }

  if (Hero* lifted = HeroOf(interactable)) {
    lifted->Status->LiftedBy.SetPickedUpBy(hero.Get(), side);
    grip.component = interactable;
  } else {
    if (Ref<ILiftable> thing = LiftableOf(interactable)) thing->LiftedBy.SetPickedUpBy(hero.Get(), side);
    grip.component = body ? body->GetTransform() : interactable->GetTransform();
  }
  OnJointAttached->RaiseGuarded(hero.Get(), side, interactable);
}

void BodyParts::DetachJoint(HandSide side) {
  Grip grip = GripOf(side);
  // A second call for the same hand changes nothing.
  if (!grip.holds) return;
  grip.holds = false;
  Ref<InteractableObject> released = std::exchange(grip.object, nullptr);
  if (grip.joint) {
    grip.joint->Release();
    // The joint stays on the hand with all axes free, and AttachJoint locks it again.
    SetMotions(*grip.joint, JointMotion::Free);
  }

  if (Hero* dropped = HeroOf(released.Get())) {
    dropped->Status->LiftedBy.SetDroppedBy(hero.Get(), side);
    if (dropped->Status->HealthState() == HealthState::Unconscious) {
      BodyPart& breast = dropped->Body->Breast;
      Vector3 away = breast.Position() - Breast.Position();
      // An unconscious hero is thrown away from the holder's breast, almost level: an offset of 1
      // along x gives about (398, 40, 0).
      breast.Impulse(Normalized(Vector3(away.x, 0.1f, away.z)) * 400);
    }
  } else if (Ref<ILiftable> thing = LiftableOf(released.Get())) {
    thing->LiftedBy.SetDroppedBy(hero.Get(), side);
  }
  grip.component = nullptr;
}

}  // namespace game
