#pragma once

#include "engine/physics/Physics.h"
#include "match/hero/movement/MovementModule.h"
#include "match/players/HealthState.h"

namespace game {

class JumpKickAction;

struct JetPackProperties {
  DESCRIBED(JetPackProperties)
  FIELD(thrustAccelSpeed, float) = 1.5f;  // of the thrust, a second
  FIELD(thrustDecelSpeed, float) = 1.5f;
  FIELD(maxAltitude, float) = 5;  // above the ground
  FIELD(flySpeed, float) = 5;
};

// Flies while the button is held, then glides to the ground. Its power adds it.
class JetpackAction : public RagdollAction {
 public:
  explicit JetpackAction(Hero& hero);

  JetPackProperties props;
  Event<bool> OnIgnitionChanged, OnBoostChanged;
  float thrust = 0;  // -1..1

  bool Ignition() const { return m_ignition; }
  void SetIgnition(bool on);
  bool Boost() const { return m_boost; }
  void SetBoost(bool on);

  void Update() override;
  void Reset() override { SetIgnition(false); }
  void OnModulesChanged() override;
  void Destroy() override;

 private:
  void OnKicking(bool starts) {
    if (starts) Reset();
  }
  void FindGround();
  void Fly();
  void Pose();

  bool m_ignition = false, m_boost = false;
  bool isOverGround = false;
  RayHit groundHit;
  Vector3 targetPos;  // where the breast is carried
  Ref<JumpKickAction> kicking;
};

}  // namespace game
