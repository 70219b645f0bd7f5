#pragma once

#include "engine/base/Vector3.h"
#include "foundation/core/TrackableValue.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/power/Superpower.h"

namespace game {

struct FireBreathingProperties {
  DESCRIBED(FireBreathingProperties)
  FIELD(disableEnergyCollectionWhenActive, bool) = false;
  FIELD(attackMultiplier, float) = 1;
  FIELD(attackInterval, float) = 0.4f;
};

// A stun doesn't put it out.
class FireBreathingConsumer : public EnergyPerSecondConsumer {
 public:
  using EnergyPerSecondConsumer::EnergyPerSecondConsumer;

  bool CanConsume() const override;
};

// While its button is down, a cone of fire before the hero's head burns opponents and melts ice. Frost nearby puts it
// out.
class FireBreathing : public Superpower {
  DESCRIBED(FireBreathing, Superpower)

 public:
  FireBreathingProperties Props;
  TrackValueChange<bool> trackIsActive;
  bool IsBreathing() const { return isActive; }

  void OnEachFrame() override;

 protected:
  Routine StartUp() override;

 private:
  void Control();
  void DealFireDamage();
  void OnFreezeEvent(Vector3 position, float radius);

  FIELD(maxAttackAngle, float) = 25;  // degrees, to each side
  FIELD(maxAttackDistance, float) = 2.3f;

  SyncVar<bool> isActive{this};
  double nextDealDamageTime = 0;  // game time
};

}  // namespace game
