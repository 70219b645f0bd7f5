/*
 * Declares a planted tower whose lasting state and passing effects reach the peers by different
 * ways. The active flag and the health are synced variables, and a change of either runs its hook.
 * The start, the heal pulses and the hit effects are remote calls. A separate damagable type,
 * which keeps a reference to the controller, stands for the tower as a target.
 */
#pragma once

#include "engine/motion/Tween.h"
#include "match/hero/DamagableObject.h"
#include "match/powers/healtower/HealTower.h"
#include "match/powers/planted/PlantedObject.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace engine {
class ParticleSystem;
class Renderer;
}  // namespace engine

namespace game {

// The totem. It heals in pulses until time and its opponents' hits have used its health up.
class HealTowerController : public PlantedObject<HealTowerController, HealTower> {
  DESCRIBED(HealTowerController, PlantedObject<HealTowerController, HealTower>)

 public:
  SyncVar<uint32_t> playerNetId{this};  // of its owner's record

  // Both getters read the synced flag, so a tower is busy for as long as it is active.
  bool IsBusy() const override { return m_isActive; }
  bool IsActive() const { return m_isActive; }
  void SetIsActive(bool value);
  float Health() const;  // 0..100; exact on the host
  void SetHealth(float value);
  bool DisableTweenIsPlaying() const;

  void ReceiveDamage(const DamageInfo& damage);  // host

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;

 private:
  void Begin(Vector3 position, Quaternion rotation);
  void Heal();
  void HealFriends();
  void DamageReceivedFX(uint8_t aggressorControllerId);
  // This one and the next are the hooks of the synced variables and get the value as an argument.
  void OnIsActiveChange(bool value);
  void OnHealthChange(uint8_t value);
  void OnIsActiveChanged();
  void OnHealthChanged();
  void SetSolid(bool isSolid);
  void ShowSide() override;
  void FitWave();
  Routine WaitAndDisable();

  FIELD(waveParticleFX, Ref<ParticleSystem>);  // 10 wide
  FIELD(towerMeshRenderer, Ref<MeshRenderer>);
  FIELD(rubyRenderers, List<Ref<Renderer>>);
  FIELD(blueRubyMaterial, Ref<Material>);
  FIELD(redRubyMaterial, Ref<Material>);
  FIELD(healthSliderBlue, Color) = Color(0, 1, 1, 1);
  FIELD(healthSliderRed, Color) = Color(1, 0, 0, 1);
  FIELD(raiseUpSfx, SoundIdentityReferenceArray);
  FIELD(goDownSfx, SoundIdentityReferenceArray);
  FIELD(waveSfx, SoundIdentityReferenceArray);
  FIELD(healTweens, List<Ref<TweenPlayer>>);
  FIELD(startTweens, List<Ref<TweenPlayer>>);
  FIELD(disableTweens, List<Ref<TweenPlayer>>);

  SyncVar<bool> m_isActive{this, &HealTowerController::OnIsActiveChange};
  SyncVar<uint8_t> m_health{this, &HealTowerController::OnHealthChange};
  // The synced byte has no room for fractions, so the health is also kept here as a float.
  float m_healthUncompressed = 0;
  double nextHealTime = 0;  // game time
  Tween damageTween, damageEmissionTween;

 public:
  // Sent without the Unreliable flag of the two below: a lost pulse or hit effect is soon
  // forgotten, a lost start is not.
  ClientRpc<Vector3, Quaternion> RpcBegin{this, "RpcBegin", &HealTowerController::Begin};
  ClientRpc<> RpcHeal{this, "RpcHeal", &HealTowerController::Heal, net::Unreliable};
  ClientRpc<uint8_t> RpcDamageReceivedFX{this, "RpcDamageReceivedFX", &HealTowerController::DamageReceivedFX,
                                         net::Unreliable};
};

// What heroes aim at and hit of it.
class HealTowerDamageListener : public DamagableObject {
  DESCRIBED(HealTowerDamageListener, DamagableObject)

 public:
  void OnCreate() override;
  void ReceiveDamage(DamageInfo damage) override;

 private:
  Ref<HealTowerController> controller;
};

}  // namespace game
