#pragma once

#include "engine/base/Event.h"
#include "match/hero/DamageInfo.h"
#include "match/hero/HealthState.h"
#include "match/hero/LiftedByInfo.h"

namespace game {

class Superpower;

// A simulated hero's vitals: what hits do to it, and how it recovers.
class StatusHandler {
 public:
  Ref<Superpower> superpower;
  LiftedByInfo LiftedBy;
  Event<Hero*, DamageInfo> OnDamageReceived;  // host: aggressor, or none; each hit that really hurt

  void Setup(Hero* hero);
  void OnDestroy();
  void Update();  // each physics step

  game::HealthState HealthState() const;
  void SetHealthState(game::HealthState state);
  void AddDamage(const DamageInfo& damage);
  bool CanTeammatesHurt() const { return false; }  // by the mode's rules

 private:
  Ref<Hero> hero;
};

}  // namespace game
