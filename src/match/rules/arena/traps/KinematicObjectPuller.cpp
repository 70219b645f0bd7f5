/*
 * Drags bodies by a kinematic body and a fixed joint: the puller jumps to its target, connects,
 * and moves towards a point that runs from start to end. The trigger component picks a free puller
 * for what enters, and the puller then runs by itself in the physics step. A pull ends when the
 * run is over, the joint breaks or the held body is no longer active.
 */
#include "match/rules/arena/traps/KinematicObjectPuller.h"

#include "engine/world/Object.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/rules/arena/Mechanism.h"

namespace game {

REGISTER(KinematicObjectPuller);
REGISTER(PullInteractableObjects);

void KinematicObjectPuller::OnCreate() {
  DeadlyCollider::OnCreate();
  rigid->SetKinematic(true);
  FixedJoint().Release();
  // The exchange clears the flag, so the points are converted once and count as world positions
  // from here on.
  if (!std::exchange(localSpace, false)) return;
  for (Vector3* point : {&startPoint, &endPoint}) *point = Mechanism::FromParent(*this, *point);
}

FixedJoint& KinematicObjectPuller::FixedJoint() {
  if (!m_FixedJoint) m_FixedJoint = Get<engine::FixedJoint>();
  // The reference is empty when the object has no joint or the last one broke. A joint made here
  // takes its limits from the fields; one that is found keeps its own.
  if (!m_FixedJoint) {
    m_FixedJoint = GetObject()->AddComponent<engine::FixedJoint>();
    m_FixedJoint->breakForce = breakForce;
    m_FixedJoint->breakTorque = breakTorque;
  }
  return *m_FixedJoint;
}

void KinematicObjectPuller::StartPulling(BodyPartController* bp) {
  // This is what marks the pull as a hero's: the physics step harms only what is set here.
  ConnectedBodyPart = bp;
  StartPulling(static_cast<InteractableObject*>(bp));
}

void KinematicObjectPuller::StartPulling(InteractableObject* io) {
  ConnectedInteractableObject = io;
  StartPulling(io->rigid, startPoint, endPoint, duration);
}

void KinematicObjectPuller::StartPulling(const Ref<RigidBody>& body, Vector3 start, Vector3 end, float seconds) {
  if (!body) return Log::Error("Rigidbody is null");
  IsPulling = true;
  // Must come before the joint connects, so that the joint holds the body without an offset
  // between the two.
  GetTransform()->SetPosition(body->GetTransform()->Position());
  currentStartPoint = start;
  currentEndPoint = end;
  startTimestamp = Clock::Now();
  endTimestamp = startTimestamp + seconds;
  FixedJoint().Connect(body.Get());
  Mechanism::PlayForAll(pullSfx, start);
}

// In the step, so that what it holds gets an even pull at any frame rate.
void KinematicObjectPuller::OnPhysicsStep() {
  if (!IsPulling) return;
  if (!HoldsActiveBody()) return StopPulling();
  const double window = endTimestamp - startTimestamp;
  // A pull of 2 s that began 1.5 s ago gives 0.75. A duration of zero stays at 0 instead of
  // dividing by zero.
  const float t = window > 0 ? Clamp01(float((Clock::Now() - startTimestamp) / window)) : 0;
  if (ConnectedBodyPart && t >= distanceToReachFoPlayerAction) PerformPlayerAction(ConnectedBodyPart.Get());
  if (t >= 0.999f) return StopPulling();
  rigid->MoveTo(Lerp(GetTransform()->Position(), Lerp(currentStartPoint, currentEndPoint, t), Clock::Share(t)));
}

// Whoever rides or changes his size has another body meanwhile: the old one would tear him back later.
bool KinematicObjectPuller::HoldsActiveBody() const {
  return m_FixedJoint && m_FixedJoint->connectedBody && m_FixedJoint->connectedBody->IsActiveAndEnabled();
}

void KinematicObjectPuller::StopPulling() {
  IsPulling = false;
  if (m_FixedJoint) m_FixedJoint->Release();
  // The body is released first, so it stays at the end while the puller goes back.
  GetTransform()->SetPosition(startPoint);
  ConnectedBodyPart = nullptr;
  ConnectedInteractableObject = nullptr;
}

// ---- Who is pulled

void PullInteractableObjects::OnTriggerBegin(Collider& other) {
  const int id = other.GetTransform()->Id();
  // A body part is an InteractableObject too, so this question comes first and the rules for
  // heroes apply to it.
  if (Ref<BodyPartController> part = BodyPartController::Spawned->Items.Get(id))
    Pull(*part);
  else if (Ref<InteractableObject> thing = InteractableObject::Spawned->Items.Get(id))
    Pull(*thing);
}

void PullInteractableObjects::Pull(BodyPartController& part) {
  if (!part.hero || pullers.Find([](const auto& puller) { return puller->IsPulling; })) return;
  // Relies on the order of BodyOrgan: parts from Middle to RightHand are pulled by the head,
  // others by the pelvis.
  const bool isUpper = part.organ >= BodyOrgan::Middle && part.organ <= BodyOrgan::RightHand;
  BodyParts& body = *part.hero->Body;
  if (KinematicObjectPuller* puller = NearestFree(part))
    puller->StartPulling((isUpper ? body.Head.controller : body.Pelvis.controller).Get());
}

void PullInteractableObjects::Pull(InteractableObject& thing) {
  auto holdsIt = [&](const auto& puller) { return puller->IsPulling && puller->ConnectedInteractableObject == &thing; };
  if (pullers.Find(holdsIt)) return;
  if (KinematicObjectPuller* puller = NearestFree(thing)) puller->StartPulling(&thing);
}

KinematicObjectPuller* PullInteractableObjects::NearestFree(const Component& to) const {
  Registry<KinematicObjectPuller> free;
  for (const Ref<KinematicObjectPuller>& puller : pullers)
    if (!puller->IsPulling) free.Add(puller.Get());
  return InteractableObject::FindNearest(free, to.GetTransform()->Position());
}

}  // namespace game
