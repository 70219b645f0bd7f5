/*
 * Runs a planted tower that heals its team in pulses until age or blows use up its health. On the
 * server, Begin fills the health and turns the tower active, and OnEachFrame drains it, sends the
 * pulses and ends the tower when nothing is left. Health and activity are replicated, and their
 * hooks go through the setters the server uses, so a change is shown by the same path on each
 * peer. A tower can be begun again, even while it is still sinking from its last life.
 */
#include "match/powers/healtower/HealTowerController.h"

#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Particles.h"
#include "engine/navigation/NavObstacle.h"
#include "engine/physics/Collider.h"
#include "match/hero/BodyParts.h"
#include "match/net/Hook.h"
#include "match/players/Players.h"
#include "match/presentation/slowmotion/GameplaySlowMotion.h"
#include "match/presentation/slowmotion/SlowMotionEffect.h"
#include "match/presentation/sound/GameplaySfxManager.h"
#include "match/presentation/visuals/GameplayParticles.h"
#include "match/rules/ModeManagerBase.h"
#include "online/records/GameModeSettings.h"

namespace game {

REGISTER(HealTowerController);
REGISTER(HealTowerDamageListener);

using net::NetworkServer;

namespace {

constexpr float kFullHealth = 100;
constexpr PropertyId EMISSION_ID = "_Emission";

Tween GlowTo(Material& material, Color color) {
  return Tweens::Value(
             &material, [](Material& own) { return own.GetColor(EMISSION_ID); },
             [](Material& own, Color glow) { own.SetColor(EMISSION_ID, glow); }, color, 0.03f)
      .Ease(Ease::Linear);
}

// On its side towards who struck, as high as his breast.
Vector3 SparkPlace(Vector3 tower, Vector3 breast) {
  constexpr float kRadius = 0.5f;
  // A breast within kRadius is used as it is, which also keeps a zero distance from being
  // normalized. From 2 away, the spark lies 0.5 from the tower's position.
  Vector3 place = Distance(tower, breast) > kRadius ? tower + Normalized(breast - tower) * kRadius : breast;
  return {place.x, breast.y, place.z};
}

void SlowDown(const Ref<PlayerData>& aggressor) {
  Ref<SlowMotionEffect> effect = GameplaySlowMotion::Get(aggressor);
  if (!effect || !ModeManagerBase::HasInstance()) return;
  if (const auto& settings = ModeManagerBase::Inst()->Settings()->slowMoTookDamage; settings.enabled)
    effect->SlowMotion(settings);
}

}  // namespace

void HealTowerController::OnCreate() {
  PlantedObject::OnCreate();
  // With the child go the visible parts, so later code that shows something returns early on a
  // headless peer.
  if (NetworkServer::IsHeadless()) return Destroy(childTransform->GetObject());
  damageTween = Tweens::Punch(GetTransform(), PosePart::Rotation, Vector3(4), 0.25f, 20, 1).Delay(0.08f);
}

void HealTowerController::OnFirstFrame() {
  PlantedObject::OnFirstFrame();
  if (NetworkServer::IsHeadless()) return;
  FitWave();
  Material& wood = towerMeshRenderer->OwnMaterial();
  // The glow takes 0.03 s to rise, holds for 0.15 s and fades in 0.03 s, 0.21 s in all.
  damageEmissionTween =
      Tweens::Sequence(this).Append(GlowTo(wood, Color::White())).Interval(0.15f).Append(GlowTo(wood, Color::Black()));
}

// ---- Its life

void HealTowerController::Begin(Vector3 position, Quaternion rotation) {
  if (damageTween.IsPlaying()) damageTween.Complete();  // or it would end as it stood before
  StandAt(position, rotation);
  if (NetworkServer::IsActive()) {
    SetHealth(kFullHealth);
    SetIsActive(true);
  }
  if (NetworkServer::IsHeadless()) return;
  FitWave();
  raiseUpSfx.PlayRandom(position);
}

void HealTowerController::OnEachFrame() {
  if (!NetworkServer::IsActive() || !IsActive()) return;
  if (Clock::Now() > nextHealTime) {
    nextHealTime = Clock::Now() + Props.healRate;
    RpcHeal.Everywhere();
  }
  // Age alone empties a full tower in maxLifetime: with 15 s it loses about 6.7 a second. Blows
  // shorten that.
  SetHealth(Health() - Clock::Delta() * kFullHealth / Props.maxLifetime);
  if (Health() > 0) return;
  // The drain or a blow can leave the exact value below zero, so it is set back before the tower
  // turns inactive.
  SetHealth(0);
  SetIsActive(false);
}

void HealTowerController::Heal() {
  // A host is server and viewer at once, so it does both halves: the healing here and the show
  // below.
  if (NetworkServer::IsActive()) HealFriends();
  if (NetworkServer::IsHeadless()) return;
  Restart(healTweens);
  waveParticleFX->Emit(1);
  waveSfx.PlayRandom(GetTransform()->Position());
}

void HealTowerController::HealFriends() {
  for (PlayerData& record : *PlayerData::Created) {
    Hero* hero = HeroOf(&record);
    if (record.TeamID() != friendlyTeamId || !hero || !hero->IsReady()) continue;
    if (hero->Character()->HealthState() == HealthState::Dead) continue;
    Vector3 way = hero->Body->Pelvis.Position() - GetTransform()->Position();
    // Measured along the ground, whatever the height, and in squares: 3 along x and 3 along z give
    // 18, which is within 20.25 for a radius of 4.5.
    if (way.x * way.x + way.z * way.z > Props.maxRadius * Props.maxRadius) continue;
    float whole = record.Hitpoints();
    // With 200 hit points and a healValue of 0.05, a pulse gives 10; at 195 the clamp stops it at
    // 200.
    record.Character()->SetHealth(std::clamp(record.Character()->Health() + Props.healValue * whole, 0.0f, whole));
  }
}

void HealTowerController::ReceiveDamage(const DamageInfo& damage) {
  Ref<PlayerData> aggressor = damage.aggressor ? damage.aggressor->Character()->Data() : nullptr;
  if (!aggressor || aggressor->TeamID() == friendlyTeamId) return;
  // The striker's AttackValue decides, not the amount in the damage itself: 20 with a multiplier
  // of 1 takes 20 of the tower's 100.
  SetHealth(Health() - aggressor->AttackValue * Props.damageMultiplier);
  RpcDamageReceivedFX.Everywhere(aggressor->ControllerID());
}

// ---- Replicated values

void HealTowerController::SetIsActive(bool value) {
  // An equal value ends here, so the sounds and tweens of OnIsActiveChanged run once for each real
  // change.
  if (Hook::AssignError() || value == m_isActive) return;
  m_isActive = value;
  OnIsActiveChanged();
}

// The server needs the exact value: at 60 frames a second and a 15 s life, a frame drains about
// 0.11, which rounding to a whole number would lose each time. Other peers have just the
// replicated byte.
float HealTowerController::Health() const { return NetworkServer::IsActive() ? m_healthUncompressed : float(m_health); }

void HealTowerController::SetHealth(float value) {
  if (Hook::AssignError()) return;
  if (auto compact = uint8_t(MathX::RoundToInt(value)); compact != m_health) {
    m_health = compact;
    OnHealthChanged();
  }
  m_healthUncompressed = value;
}

void HealTowerController::OnIsActiveChange(bool value) {
  // Going through the setter makes OnIsActiveChanged run on the receiving peer as well.
  Hook::Apply([&] { SetIsActive(value); });
}
void HealTowerController::OnHealthChange(uint8_t value) {
  Hook::Apply([&] { SetHealth(value); });
}

void HealTowerController::OnHealthChanged() {
  if (healthSlider) healthSlider->SetValue(Clamp01(Health() / kFullHealth));
  if (NetworkServer::IsActive() && Health() <= 0) SetIsActive(false);
}

void HealTowerController::OnIsActiveChanged() {
  // Stands before the headless return, because a server without a display still needs the collider
  // and the obstacle switched.
  if (NetworkServer::IsActive()) SetSolid(IsActive());
  if (NetworkServer::IsHeadless()) return;
  if (IsActive()) {
    childTransform->GetObject()->SetActive(true);
    for (const Ref<TweenPlayer>& tween : disableTweens) tween->Pause();
    Restart(startTweens);
    // Needed besides the pause above: WaitAndDisable takes paused tweens for finished ones and
    // would hide the tower that has just risen again.
    StopRoutines();
    waveParticleFX->Play();
  } else {
    // The tweens must be running before WaitAndDisable starts, since it hides the child as soon as
    // it finds none playing.
    Restart(disableTweens);
    Start(WaitAndDisable());
    waveParticleFX->Stop();
    goDownSfx.PlayRandom(GetTransform()->Position());
  }
}

// What can't be seen is in nobody's way, and nobody aims at it.
void HealTowerController::SetSolid(bool isSolid) {
  Get<Collider>()->SetEnabled(isSolid);
  Get<NavObstacle>()->SetEnabled(isSolid);
  Get<InteractableObject>()->Set(Property::TargetingIgnore, !isSolid);
}

// ---- What each peer shows

void HealTowerController::ShowSide() {
  PaintBar(UseBlueColor ? healthSliderBlue : healthSliderRed);
  for (const Ref<Renderer>& ruby : rubyRenderers)
    ruby->SetMaterials({UseBlueColor ? blueRubyMaterial : redRubyMaterial});
}

void HealTowerController::FitWave() {
  // The scale is the wave's diameter over 10, so a radius of 4.5 gives 0.9.
  waveParticleFX->GetTransform()->SetLocalScale(Vector3(Props.maxRadius / 10 * 2));
}

bool HealTowerController::DisableTweenIsPlaying() const {
  return std::ranges::any_of(disableTweens, [](const Ref<TweenPlayer>& tween) { return tween->IsPlaying(); });
}

Routine HealTowerController::WaitAndDisable() {
  while (DisableTweenIsPlaying()) co_await NextFrame();
  childTransform->GetObject()->SetActive(false);
}

void HealTowerController::DamageReceivedFX(uint8_t aggressorControllerId) {
  Ref<PlayerData> aggressor = PlayerData::FindByController(aggressorControllerId);
  Hero* hero = HeroOf(aggressor);
  // Without a hero for the striker there is no breast to place sound and sparks by, so nothing is
  // shown.
  if (NetworkServer::IsHeadless() || !hero) return;
  SlowDown(aggressor);
  damageTween.Restart();
  damageEmissionTween.Restart();
  Vector3 breast = hero->BreastPosition();
  if (Ref<GameplaySfxManager> sounds = GameplaySfxManager::Inst())
    sounds->PlayPunch(breast, false, IsLocal(aggressor) ? 1 : GameplaySfxManager::BACKGROUND_VOLUME_MULTIPLIER);
  if (Ref<GameplayParticles> particles = GameplayParticles::Inst())
    particles->PlayHit(aggressor->TeamID(), SparkPlace(GetTransform()->Position(), breast), hero->GetTransform());
}

// ---- What is hit

void HealTowerDamageListener::OnCreate() {
  DamagableObject::OnCreate();
  // The controller has to sit on this same object, as ReceiveDamage hands it each hit directly.
  controller = Get<HealTowerController>();
}

void HealTowerDamageListener::ReceiveDamage(DamageInfo damage) { controller->ReceiveDamage(damage); }

}  // namespace game
