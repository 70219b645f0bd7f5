#pragma once

#include "match/hero/movement/HeroState.h"
#include "match/net/NetworkObject.h"
#include "match/players/HealthState.h"

namespace game {

class Hero;
class NetworkCharacter;

// Tells all peers when a hero draws back its fist for a hard punch. Each match has one.
class NetworkedVFX : public NetworkBehaviour {
  DESCRIBED(NetworkedVFX, NetworkBehaviour)

 public:
  static inline PerWorld<Event<Hero*, bool, Side>> OnPowerPunchChange;  // whether it begins, with which hand

  void OnCreate() override;

 private:
  void OnHeroSpawned(Hero* hero);
  void OnHealthStateChange(NetworkCharacter* character, HealthState state);
  void RaisePowerPunchChange(Hero* hero, bool value);
  void Receive(uint32_t playerNetId, bool value, bool isLeft);

  ClientRpc<uint32_t, bool, bool> RpcRaisePowerPunchChange{this, "RpcRaisePowerPunchChange", &NetworkedVFX::Receive};
};

}  // namespace game
