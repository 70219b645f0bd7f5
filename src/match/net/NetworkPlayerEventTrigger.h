#pragma once

#include "engine/base/Registry.h"
#include "foundation/core/AutorefMono.h"
#include "match/hero/DamageInfo.h"
#include "match/hero/HealthState.h"

namespace game {

class Hero;
class NetworkCharacter;
class PlayerData;

struct IEnergyChangeListener {
  virtual void OnEnergyChanged(uint8_t energy, int delta) = 0;
};
struct IHealthChangeListener {
  virtual void OnHealthChanded(uint16_t health, int delta) = 0;
};
struct IHealthStateChangeListener {
  virtual void OnHealthStateChanded(HealthState state) = 0;
};
struct ITeamChangeListener {  // of the hero or the local player: friend and foe may be others now
  virtual void OnTeamChanged(uint8_t teamId) = 0;
};
struct IDamageListenerFromLocalPlayer {
  virtual void OnReceivedDamageFromLocalPlayer(uint16_t damageValue) = 0;
};

// Tells those who show one hero what happens to it. They hear the present values once it is ready.
class NetworkPlayerEventTrigger : public AutorefMono {
  DESCRIBED(NetworkPlayerEventTrigger, AutorefMono)

 public:
  Registry<IHealthChangeListener> HealthChangeListeners;
  Registry<IEnergyChangeListener> EnergyChangeListeners;
  Registry<IHealthStateChangeListener> HealthStateChangeListeners;
  Registry<ITeamChangeListener> TeamChangeListeners;
  Registry<IDamageListenerFromLocalPlayer> DamageListenersFromLocalPlayer;

  Ref<game::Hero> Hero() const;  // above it
  Ref<NetworkCharacter> Target() const;

  void OnCreate() override;
  void OnFirstFrame() override;

 private:
  Routine TellAll();
  void OnEnergyChange(NetworkCharacter* character, uint8_t energy, int delta);
  void OnHealthChange(NetworkCharacter* character, uint16_t health, int delta);
  void OnHealthStateChange(NetworkCharacter* character, HealthState state);
  void OnTeamChange(PlayerData* player, uint8_t teamId);
  void OnDamage(PlayerData* localPlayer, PlayerData* victim, uint16_t damage, DamageType type, DamageFlags flags);

  mutable Ref<game::Hero> m_hero;
  mutable Ref<NetworkCharacter> m_target;
};

}  // namespace game
