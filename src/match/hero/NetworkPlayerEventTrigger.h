#pragma once

#include "engine/base/Registry.h"
#include "engine/world/Component.h"
#include "match/players/DamageInfo.h"
#include "match/players/HealthState.h"

namespace game {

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
struct ITeamChangeListener {
  virtual void OnTeamChanged(uint8_t teamId) = 0;
};
struct IDamageListenerFromLocalPlayer {
  virtual void OnReceivedDamageFromLocalPlayer(uint16_t damageValue) = 0;
};

// Tells what shows a hero of that hero's vitals alone. It stands on the hero or below it. Listeners get the present
// values as soon as the hero is ready.
class NetworkPlayerEventTrigger : public Component {
  DESCRIBED(NetworkPlayerEventTrigger, Component)

 public:
  Registry<IEnergyChangeListener> EnergyChangeListeners;
  Registry<IHealthChangeListener> HealthChangeListeners;
  Registry<IHealthStateChangeListener> HealthStateChangeListeners;
  Registry<ITeamChangeListener> TeamChangeListeners;  // also when the local player's team changes
  Registry<IDamageListenerFromLocalPlayer> DamageListenersFromLocalPlayer;

  game::Hero* Hero();
  NetworkCharacter* Target();

  void OnCreate() override;
  void OnFirstFrame() override { Start(TellPresentValues()); }

 private:
  Routine TellPresentValues();
  void OnEnergyChanged(NetworkCharacter* character, uint8_t energy, int delta);
  void OnHealthChanged(NetworkCharacter* character, uint16_t health, int delta);
  void OnHealthStateChange(NetworkCharacter* character, HealthState state);
  void OnPlayerTeamChanged(PlayerData* player, uint8_t teamId);
  void OnLocalPlayerTookDamage(const Hit& hit);

  Ref<game::Hero> m_hero;
  Ref<NetworkCharacter> m_target;
};

}  // namespace game
