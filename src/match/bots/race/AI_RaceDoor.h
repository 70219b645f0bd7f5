#pragma once

#include "match/bots/AI_VolumeTrigger.h"

namespace engine {
class FixedJoint;
class HingeJoint;
class NavLink;
}  // namespace engine

namespace game {

// A door that gives way, or only looks so. Bots learn which when one of them gets into its volume.
class AI_RaceDoor : public AI_VolumeTrigger {
  DESCRIBED(AI_RaceDoor, AI_VolumeTrigger)

 public:
  FIELD(fixedJoints, List<Ref<FixedJoint>>);
  FIELD(hingeJoints, List<Ref<HingeJoint>>);
  FIELD(navLinks, List<Ref<NavLink>>);  // through it; off while it is known to be locked
  FIELD(m_isLocked, bool) = false;
  FIELD(setKinematicWhenLocked, bool) = false;
  FIELD(setJointBreakForces, bool) = false;  // locked, they never break
  FIELD(unlockedBreakForce, float) = 1000;
  FIELD(unlockedBreakTorque, float) = 1000;
  FIELD(reEnableNavMesh, bool) = false;  // bots forget that it is locked
  FIELD(reEnableNavMeshTimer, float) = 20;

  Event<AI_RaceDoor*> OnStateRevealed;

  bool IsLocked() const { return m_isLocked; }
  void SetIsLocked(bool value);
  bool IsStateRevealed() const { return m_IsStateRevealed; }
  void Init();
  void Reveal(bool sendNotification = true);

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  static constexpr double kNever = std::numeric_limits<double>::max();

  void OnVolumeEnter(AI_Controller* bot) override;
  void OnLockedUpdated();
  void Conceal();
  template <class Visit>
  void ForEachJoint(Visit visit) const;

  bool m_IsStateRevealed = false;
  double enableNavMeshTimestamp = kNever;  // game time
  List<Ref<RigidBody>> rigids;
};

}  // namespace game
