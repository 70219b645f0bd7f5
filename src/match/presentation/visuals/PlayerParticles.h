#pragma once

#include "engine/graphics/Particles.h"
#include "foundation/core/MonoSpawnable.h"
#include "match/hero/movement/HeroState.h"
#include "match/players/DamageInfo.h"
#include "match/players/HealthState.h"

namespace game {

class FastShadowProjector;
class NetworkCharacter;
class PlayerData;

// The effects that a hero carries along. They know how far the ground is from its shadow.
class PlayerParticles : public MonoSpawnable<PlayerParticles> {
  DESCRIBED(PlayerParticles, MonoSpawnable<PlayerParticles>)

 public:
  static inline PerWorld<Event<PlayerParticles*>> OnJumpedStart, OnJumpEnd;

  static Ref<PlayerParticles> Local();  // of the hero that is controlled on this device
  static game::Hero* LocalHero();       // null without one

  Ref<game::Hero> Hero;
  bool IsJumping = false;
  bool IsPowerPunching = false;

  bool IsLocal() const;
  Transform* Pelvis() const;
  float JumpDistance() const;                   // to the ground: farther away it is in the air
  bool Disabled() const { return m_disabled; }  // as long as it is invisible
  void SetDisabled(bool value);
  void RemoveVitalSigns();  // the stars of a knock-out and the glow of healing, which clones lack

  void OnCreate() override;
  void OnFirstFrame() override { Start(SetUp()); }
  void OnEachFrame() override;

 private:
  Routine SetUp();
  bool IsHealthy() const;
  void LeaveFootprints();
  void PuffOnJumps();
  void DustOnTurns();
  void Puff(const Event<PlayerParticles*>& event);
  void StopSteps();

  void OnPowerPunchChange(game::Hero* hero, bool on, Side side);
  void OnPlayerDefeated(const Hit& hit);
  void OnPlayerTookDamage(const Hit& hit);
  void OnHealthChanged(NetworkCharacter* character, uint16_t health, int delta);
  void OnHealthStateChange(NetworkCharacter* character, HealthState state);

  FIELD(jumpGroundPuff, Ref<ParticleSystem>);
  FIELD(runChangeDirection, Ref<ParticleSystem>);
  FIELD(smokeContinuous, Ref<ParticleSystem>);
  FIELD(leftFeetStep, Ref<ParticleSystem>);
  FIELD(footprint, Ref<ParticleSystem>);
  FIELD(regenerationParticles, Ref<ParticleSystem>);
  FIELD(starsParticles, Ref<ParticleSystem>);
  FIELD(leftPowerPunch, Ref<ParticleSystem>);
  Ref<ParticleSystem> rightFeetStep, rightPowerPunch;  // copies of the left ones
  Ref<FastShadowProjector> projector;

  static inline PerWorld<Ref<PlayerParticles>> m_local;
  bool m_disabled = false;
  bool isReady = false;
  double jumpCheckTime = 0, runCheckTime = 0;  // game time
  float prevGroundDistance = std::numeric_limits<float>::max();
  Vector3 prevPosition, prevMovementDirectionNormalized, prevFootprintPos;
  bool footprintSide = false;  // the left foot's turn
};

}  // namespace game
