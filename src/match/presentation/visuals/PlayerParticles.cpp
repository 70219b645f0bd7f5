/*
 * Drives the effects on one hero: footprints, step dust, jump puffs, turn dust, the power punch,
 * smoke, stars and healing. Movement effects are polled each frame from the shadow projector's
 * ground hit, the others follow match events. SetUp() places the effects on the bones and
 * subscribes only when the hero is ready. The match events concern all heroes, so the handlers
 * first check that their own is meant.
 */
#include "match/presentation/visuals/PlayerParticles.h"

#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/Headless.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/presentation/visuals/FastShadowProjector.h"
#include "match/presentation/visuals/NetworkedVFX.h"

namespace game {

REGISTER(PlayerParticles);

Ref<PlayerParticles> PlayerParticles::Local() {
  // Searches only while no local one is remembered.
  if (!*m_local)
    for (PlayerParticles& particles : *Spawned)
      if (particles.IsLocal()) return *m_local = &particles;
  return *m_local;
}

game::Hero* PlayerParticles::LocalHero() {
  Ref<PlayerParticles> local = Local();
  return local ? local->Hero.Get() : nullptr;
}

bool PlayerParticles::IsLocal() const { return Hero->Character()->IsControlledLocally(); }
bool PlayerParticles::IsHealthy() const { return Hero->Character()->HealthState() == HealthState::Healthy; }
Transform* PlayerParticles::Pelvis() const { return Hero->Syncher()->RenderRig->pelvis.Get(); }
// The border between standing and being airborne: 0.6 at scale 1, 1.2 at scale 2.
float PlayerParticles::JumpDistance() const { return Hero->Syncher()->Scale() * 0.6f; }

void PlayerParticles::OnCreate() {
  if (EndsOnHeadless(this)) return;
  Hero = GetInParents<game::Hero>();
  projector = Hero->GetInChildren<FastShadowProjector>();
  MonoSpawnable::OnCreate();
}

Routine PlayerParticles::SetUp() {
  const HeroRig& rig = *Hero->Syncher()->RenderRig;
  auto place = [](const Ref<ParticleSystem>& effect, const char* name, const Ref<Transform>& bone, float height) {
    effect->GetObject()->SetName(name);
    effect->GetTransform()->SetParent(bone.Get(), false);
    effect->GetTransform()->SetLocalPosition({0, height, 0});
  };
  rightFeetStep = Clone(leftFeetStep);
  place(leftFeetStep, "left_feet_step", rig.leftKnee, 0.2f);  // where the foot is
  place(rightFeetStep, "right_feet_step", rig.rightKnee, 0.2f);
  if (regenerationParticles) {
    regenerationParticles->GetObject()->SetActive(true);
    regenerationParticles->Play();
  }
  // The feet are ready by now, but the hands and the events have to wait. Until then
  // rightPowerPunch is null, which is what isReady guards.
  co_await Until([this] { return Hero->IsReady(); });

  rightPowerPunch = Clone(leftPowerPunch);
  place(leftPowerPunch, "left_power_punch", rig.leftHand, 0.05f);
  place(rightPowerPunch, "right_power_punch", rig.rightHand, 0.05f);
  leftPowerPunch->GetObject()->SetActive(false);
  rightPowerPunch->GetObject()->SetActive(false);
  isReady = true;
  ModeEventsBase::OnPlayerKnockedOut->Add(this, &PlayerParticles::OnPlayerDefeated);
  ModeEventsBase::OnPlayerKilled->Add(this, &PlayerParticles::OnPlayerDefeated);
  ModeEventsBase::OnPlayerTookDamage->Add(this, &PlayerParticles::OnPlayerTookDamage);
  ModeEventsBase::OnHealthChanged->Add(this, &PlayerParticles::OnHealthChanged);
  ModeEventsBase::OnHealthStateChange->Add(this, &PlayerParticles::OnHealthStateChange);
  NetworkedVFX::OnPowerPunchChange->Add(this, &PlayerParticles::OnPowerPunchChange);
  OnHealthStateChange(Hero->Character(), Hero->Character()->HealthState());  // who comes late finds some knocked out
}

void PlayerParticles::OnEachFrame() {
  if (m_disabled || !projector) return;
  LeaveFootprints();
  PuffOnJumps();
  DustOnTurns();
}

void PlayerParticles::LeaveFootprints() {
  if (!projector->IsAbove(JumpDistance())) return StopSteps();
  const RayHit& ground = projector->hit;
  // The distance is squared, so a print falls due about 0.39 units from the last one.
  if (LengthSquared(ground.point - prevFootprintPos) > 0.15f) {
    prevFootprintPos = ground.point;
    const HeroRig& rig = *Hero->Syncher()->RenderRig;
    Vector3 forward = rig.breast->Forward();
    // Faces the way the chest does with the ground's normal as up, then tips the print by 90
    // degrees so that it lies on the slope.
    Quaternion flat = Look({forward.x, 0, forward.z}, ground.normal) * AngleAxis(90, Vector3::Right());
    Particle print;
    print.position = (footprintSide ? rig.leftKnee : rig.rightKnee)->Position();
    // Lifted a little, as surfaces in the same plane flicker.
    print.position->y = ground.point.y + 0.015f;
    print.rotation = EulerAngles(flat);
    footprint->Emit(print);
    footprintSide = !footprintSide;
  }
  // The left effect stands for both, which start and stop together.
  if (IsHealthy() && !leftFeetStep->IsPlaying()) {
    leftFeetStep->Play();
    rightFeetStep->Play();
  }
}

void PlayerParticles::PuffOnJumps() {
  // The pause after a puff leaves prevGroundDistance as it was, so a short hop still gets its
  // landing. With a border of 0.6, take-off stores 0.7; 0.4 seconds later a distance of 0.1
  // crosses back and ends the jump.
  if (Clock::Now() < jumpCheckTime) return;
  float border = JumpDistance(), distance = projector->hit.distance;
  if (IsHealthy() && projector->IsAbove(2)) {
    // On the first pass prevGroundDistance is the largest float and IsJumping is false, so neither
    // branch is taken.
    if (prevGroundDistance < border && distance > border) {
      IsJumping = true;
      Puff(*OnJumpedStart);
    } else if (IsJumping && prevGroundDistance > border && distance < border) {
      IsJumping = false;
      Puff(*OnJumpEnd);
    }
  }
  prevGroundDistance = distance;
}

void PlayerParticles::Puff(const Event<PlayerParticles*>& event) {
  jumpGroundPuff->GetTransform()->SetPosition(projector->hit.point + Vector3(0, 0.1f, 0));
  jumpGroundPuff->Play();
  jumpCheckTime = Clock::Now() + 0.4;
  event.RaiseGuarded(this);
}

void PlayerParticles::DustOnTurns() {
  if (Clock::Now() < runCheckTime) return;
  Vector3 position = Pelvis()->Position();
  // Stores the new position even when the hero is airborne, so that the way measured after landing
  // doesn't span the flight.
  Vector3 way = position - std::exchange(prevPosition, position);
  if (!projector->IsAbove(JumpDistance()) || !IsHealthy()) {
    // A zero direction gives a dot product of 0, so the next check on the ground counts as a turn
    // if the way is long enough.
    prevMovementDirectionNormalized = {};
    return;
  }
  runCheckTime = Clock::Now() + 0.2;
  way.y = 0;
  Vector3 direction = Normalized(way);
  // Below 0.1 means a turn of more than about 84 degrees. East to north gives 0 and raises dust, a
  // turn of 45 degrees gives 0.71 and doesn't. The minimum length keeps small shifts on the spot
  // from counting.
  if (Dot(direction, prevMovementDirectionNormalized) < 0.1f && Length(way) > 0.08f) {
    Transform* dust = runChangeDirection->GetTransform();
    // Just behind the hero and facing away from the new direction.
    dust->SetPosition(projector->hit.point + Vector3(0, 0.15f, 0) - direction * 0.1f);
    dust->LookAt(dust->Position() - direction);
    runChangeDirection->Play();
  }
  prevMovementDirectionNormalized = direction;
}

void PlayerParticles::StopSteps() {
  leftFeetStep->Stop();
  rightFeetStep->Stop();
}

// Switching back on starts nothing here: steps resume with LeaveFootprints(), stars with the next
// change of health state.
void PlayerParticles::SetDisabled(bool value) {
  m_disabled = value;
  if (!value) return;
  StopSteps();
  if (starsParticles) starsParticles->GetObject()->SetActive(false);
  if (isReady) OnPowerPunchChange(Hero.Get(), false, Side::Left);
}

void PlayerParticles::RemoveVitalSigns() {
  // Either may be missing, here and afterwards, so each use tests for null.
  for (const Ref<ParticleSystem>& effect : {starsParticles, regenerationParticles})
    if (effect) Destroy(Ref(effect->GetObject()));
}

void PlayerParticles::OnPowerPunchChange(game::Hero* hero, bool on, Side side) {
  if (hero != Hero.Get()) return;
  IsPowerPunching = on;
  if (on) {
    (side == Side::Right ? rightPowerPunch : leftPowerPunch)->GetObject()->SetActive(true);
  } else {
    leftPowerPunch->GetObject()->SetActive(false);
    rightPowerPunch->GetObject()->SetActive(false);
  }
}

void PlayerParticles::OnPlayerTookDamage(const Hit& hit) {
  // A hit dealt by the local player ends his own effect right away, without waiting for
  // NetworkedVFX.
  if (IsLocal() && hit.attacker && hit.attacker->IsControlledLocally())
    OnPowerPunchChange(Hero.Get(), false, Side::Left);
}

// Serves both knock-outs and kills.
void PlayerParticles::OnPlayerDefeated(const Hit& hit) {
  if (m_disabled || !hit.victim || hit.victim->Character() != Hero->Character()) return;
  smokeContinuous->Play();
  StopSteps();
}

void PlayerParticles::OnHealthChanged(NetworkCharacter* character, uint16_t, int delta) {
  // One particle for each gain, however large, and just for the local player's hero.
  if (delta > 0 && character == Hero->Character() && IsLocal() && !m_disabled && regenerationParticles)
    regenerationParticles->Emit(1);
}

void PlayerParticles::OnHealthStateChange(NetworkCharacter* character, HealthState state) {
  if (character == Hero->Character() && starsParticles)
    starsParticles->GetObject()->SetActive(!m_disabled && state == HealthState::Unconscious);
}

}  // namespace game
