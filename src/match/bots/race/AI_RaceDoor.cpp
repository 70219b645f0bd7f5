/*
 * Keeps what bots know of a door apart from whether it is locked. While the state is concealed the
 * nav links stay on, so bots plan through a locked door too; the first bot in the volume reveals
 * it, and a locked door then switches its links off. Changing the lock, or the timer running out,
 * conceals it again.
 */
#include "match/bots/race/AI_RaceDoor.h"

#include "engine/navigation/NavLink.h"
#include "engine/physics/Joint.h"
#include "match/rules/arena/Mechanism.h"

namespace game {

REGISTER(AI_RaceDoor);

// Broken ones are gone.
template <class Visit>
void AI_RaceDoor::ForEachJoint(Visit visit) const {
  for (const Ref<FixedJoint>& joint : fixedJoints)
    if (joint) visit(*joint);
  for (const Ref<HingeJoint>& joint : hingeJoints)
    if (joint) visit(*joint);
}

void AI_RaceDoor::OnCreate() {
  AI_VolumeTrigger::OnCreate();
  Init();
}

void AI_RaceDoor::Init() {
  // Bodies once gathered are not gathered twice; a door that found none looks again at the next
  // call.
  if (!rigids.IsEmpty()) return;
  ForEachJoint([&](Joint& joint) { rigids.Add(joint.Get<RigidBody>()); });
  OnLockedUpdated();
}

void AI_RaceDoor::SetIsLocked(bool value) {
  // Setting the same value again leaves what the bots have learned untouched.
  if (std::exchange(m_isLocked, value) != value) OnLockedUpdated();
}

void AI_RaceDoor::OnLockedUpdated() {
  if (setKinematicWhenLocked && !Mechanism::IsShownOnly())
    for (const Ref<RigidBody>& rigid : rigids)
      if (rigid) rigid->SetKinematic(m_isLocked);
  if (setJointBreakForces)
    ForEachJoint([&](Joint& joint) {
      joint.breakForce = m_isLocked ? INFINITY : unlockedBreakForce;
      joint.breakTorque = m_isLocked ? INFINITY : unlockedBreakTorque;
    });
  Conceal();
}

void AI_RaceDoor::Conceal() {
  for (const Ref<NavLink>& link : navLinks) link->SetEnabled(true);
  m_IsStateRevealed = false;
  enableNavMeshTimestamp = kNever;
}

void AI_RaceDoor::Reveal(bool sendNotification) {
  // Raises the event at most once until the next Conceal.
  if (std::exchange(m_IsStateRevealed, true)) return;
  if (m_isLocked) {
    for (const Ref<NavLink>& link : navLinks) link->SetEnabled(false);
    enableNavMeshTimestamp = reEnableNavMesh ? Clock::Now() + reEnableNavMeshTimer : kNever;
  }
  if (sendNotification) OnStateRevealed.RaiseGuarded(this);
}

void AI_RaceDoor::OnVolumeEnter(AI_Controller* bot) {
  AI_VolumeTrigger::OnVolumeEnter(bot);
  Reveal();
}

void AI_RaceDoor::OnEachFrame() {
  AI_VolumeTrigger::OnEachFrame();
  // kNever is the largest double, so without a running timer this stays false.
  if (Clock::Now() > enableNavMeshTimestamp) Conceal();
}

}  // namespace game
