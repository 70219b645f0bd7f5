#pragma once

#include "engine/base/Event.h"
#include "match/hero/IndirectlyAttackedByInfo.h"
#include "match/hero/LiftedByInfo.h"
#include "match/players/DamageInfo.h"
#include "match/players/HealthState.h"
#include "models/SuperpowerConfig.h"

namespace game {

class PlayerData;
class Superpower;
struct GameModeSettings;

// A simulated hero's vitals: what hits do to it, how it recovers, and what it earns by fighting. The values themselves
// stand in its NetworkCharacter. Times are game time.
class StatusHandler : public Tracked {
 public:
  Ref<Superpower> superpower;
  bool collectEnergy = true;  // off while some powers are on
  EnergyConfig energyConfig;  // the power's, once it has started
  IndirectlyAttackedByInfo IndirectlyAttackedBy;
  LiftedByInfo LiftedBy;
  Event<Hero*, DamageInfo> OnDamageReceived;  // aggressor, or none; each hit that really hurt
  double ignoreDamageUntil = 0;               // but for hazards
  Shared<GameModeSettings> modeSettings;
  Event<game::HealthState> OnHealthStateChanged;
  uint16_t maxHealth = 0;
  DamageInfo LastDamage;  // that really hurt
  double LastHealthDamageTimestamp = 0;
  double lastAttackTimestamp = 0;  // of the hero's own
  double lastHealthRegenTimestamp = 0;
  double nextStaminaRefill = 0;
  double nextSelfReviveTimestamp = 0;
  double beingRevivedByTeammateUntil = 0;

  void Setup(Hero* hero);
  void OnDestroy();
  void Update();  // each physics step

  float Health() const;
  void SetHealth(float value);
  float Energy() const;
  void SetEnergy(float value);
  void ModifyEnergy(float delta);
  game::HealthState HealthState() const;
  void SetHealthState(game::HealthState state);

  void AddDamage(const DamageInfo& damage);
  void KnockOut(const DamageInfo& damage);
  void Kill(const DamageInfo& damage);
  bool ConsumeStamina(float value01);        // false: too little is left, and nothing is taken
  Ref<Hero> WhoBroughtItIntoDanger() const;  // gets the credit when a hazard ends it; may be none
  bool CanTeammatesHurt() const;             // by the mode's rules

 private:
  bool IsDown() const;  // unconscious or dead
  void ChangeHealth(float value);
  void Revive();
  void HealthRegen();
  void StaminaRefill();

  bool IsOwn(const Ref<PlayerData>& record) const;
  void OnPlayerTookDamage(const Hit& hit);
  void OnPlayerKnockedOut(const Hit& hit);
  void OnPlayerKilled(const Hit& hit);

  Ref<Hero> hero;
};

}  // namespace game
