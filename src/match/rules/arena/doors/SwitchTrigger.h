#pragma once

#include "engine/world/WiredEvent.h"
#include "match/hero/DamagableObject.h"
#include "online/records/Volumes.h"

namespace engine {
class TweenAnimation;
}

namespace game {

class Hero;

// A button that heroes hit. Whoever does gets the credit for what then happens to those in its areas.
class SwitchTrigger : public DamagableObject {
  DESCRIBED(SwitchTrigger, DamagableObject)

 public:
  FIELD(minDelayBetweenActions, float) = 0.1f;
  FIELD(onTrigerred, WiredEvent);
  FIELD(areasToApplyIndirectAttack, List<BoxVolume>);
  FIELD(areasSpace, Ref<Transform>);  // that they are given from; none: the world

  void ReceiveDamage(DamageInfo damage) override;
  void OnCreate() override;

 private:
  bool IsInDanger(const Hero& hero) const;

  Ref<TweenAnimation> anim;                // its press
  double lastActionTimestamp = -INFINITY;  // game time
};

}  // namespace game
