#pragma once

#include "engine/physics/Physics.h"
#include "match/hero/DamagableObject.h"

namespace game {

class Hero;
class PowerPunchAction;

// A part of a simulated hero as others meet it: it is hit, and if it may, it strikes and grabs.
class BodyPartController : public DamagableObject {
  DESCRIBED(BodyPartController, DamagableObject)

 public:
  static inline PerWorld<ObjectContainer<BodyPartController>> Spawned;

  FIELD(groundCheckDistance, float) = 0.3f;
  FIELD(grabCheck, bool) = false;   // hands
  FIELD(takeDamage, bool) = false;  // deals it: head, hands, knees
  Ref<Hero> hero;
  double lastDamageTimestamp = 0;  // of its last strike, in game time
  RayHit groundRaycast;            // after a miss it has no collider, and the last point

  bool GroundCheckRaycast();  // straight down
  void OnHeroMovementModulesChanged();
  void BeginSwing() { hasStruck = false; }  // the next blow may hit what it touches already
  void ReceiveDamage(DamageInfo damage) override;

  void Initialize() override;
  void OnFirstFrame() override;
  void OnDestroying() override;
  void OnContactStay(const Contact& contact) override;

 private:
  static constexpr float damageMinimumVelocitySquared = 0.25f * 0.25f;

  void OnTouched(const Contact& contact);
  void CheckGrab(const Contact& contact);
  void CheckStrike(const Contact& contact);

  Ref<PowerPunchAction> powerPunch;
  bool hasStruck = true;  // since its swing began
};

}  // namespace game
