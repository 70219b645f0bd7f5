#pragma once

#include "match/hero/DeadlyCollider.h"

namespace engine {
class FixedJoint;
}

namespace game {

class InteractableObject;

// Takes hold of a hero or a thing and drags it along a line, unless its grip breaks.
class KinematicObjectPuller : public DeadlyCollider {
  DESCRIBED(KinematicObjectPuller, DeadlyCollider)

 public:
  FIELD(startPoint, Vector3);
  FIELD(endPoint, Vector3);
  FIELD(duration, float) = 2;
  FIELD(breakForce, float) = 20000;  // a hero needs 50000 of both
  FIELD(breakTorque, float) = 100;
  FIELD(distanceToReachFoPlayerAction, float) = 0;  // the share of the pull from which on the hero is harmed
  FIELD(localSpace, bool) = false;                  // content gives the two points from its object's parent
  FIELD(pullSfx, SoundIdentityReference);

  bool IsPulling = false;
  Ref<BodyPartController> ConnectedBodyPart;
  Ref<InteractableObject> ConnectedInteractableObject;

  engine::FixedJoint& FixedJoint();  // a new one after it broke
  void StartPulling(BodyPartController* bp);
  void StartPulling(InteractableObject* io);
  void StartPulling(const Ref<RigidBody>& body, Vector3 start, Vector3 end, float seconds);
  CALLABLE(StopPulling) void StopPulling();

  void OnCreate() override;
  void OnPhysicsStep() override;

 private:
  bool HoldsActiveBody() const;

  Ref<engine::FixedJoint> m_FixedJoint;
  Vector3 currentStartPoint, currentEndPoint;
  double startTimestamp = 0, endTimestamp = 0;  // game time
};

// Hands what enters its trigger to the nearest puller: one hero at a time, things to each that is free.
class PullInteractableObjects : public Component {
  DESCRIBED(PullInteractableObjects, Component)

 public:
  FIELD(pullers, List<Ref<KinematicObjectPuller>>);

  void OnTriggerBegin(Collider& other) override;

 private:
  void Pull(BodyPartController& part);
  void Pull(InteractableObject& thing);
  KinematicObjectPuller* NearestFree(const Component& to) const;  // null when all are busy
};

}  // namespace game
