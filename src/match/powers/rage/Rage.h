#pragma once

#include "engine/world/Clock.h"
#include "match/hero/power/Superpower.h"
#include "match/players/HealthState.h"
#include "match/powers/rage/RageProperties.h"

namespace engine {
class ParticleSystem;
}

namespace game {

class NetworkCharacter;
class RageHeroController;
class RageTargetController;

// For a while its hero is faster and stronger, and so are teammates who come close. Each hero of the team gets a
// controller, on every peer; the host tells who rages.
class Rage : public Superpower {
  DESCRIBED(Rage, Superpower)

 public:
  RageProperties Props;

  void OnCreate() override;
  void OnEachFrame() override;
  void OnPhysicsStep() override;

 protected:
  Routine StartUp() override;

 private:
  void OnSpawned(game::Hero* hero);
  void OnHealthStateChange(NetworkCharacter* character, HealthState state);
  void Spread();
  void Apply(uint32_t netId, bool infected, float duration);
  void ShowSphere(float duration);
  void TellOfRages();  // host: to those who have just joined
  void Resume(uint32_t netId, float left) { Start(ResumeWhenReady(netId, Clock::Now() + left)); }
  Routine ResumeWhenReady(uint32_t netId, double end);

  FIELD(controllerEtalon, Ref<RageHeroController>);
  FIELD(rageFx, Ref<ParticleSystem>);
  FIELD(rageSphereFx, Ref<ParticleSystem>);  // below that one; shows how far it spreads

  Ref<RageTargetController> heroRage;
  ClientRpc<uint32_t, bool, float> RpcApply{this, "RpcApply", &Rage::Apply};
  ClientRpc<uint32_t, float> RpcResume{this, "RpcResume", &Rage::Resume};
};

}  // namespace game
