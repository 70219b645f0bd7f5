/*
 * Runs one freeze on its victim as a timeline of absolute game times that Freeze computes in
 * advance. OnPhysicsStep compares the clock with them and moves the state from the flight through
 * the growing ice to the hold and the thaw, while OnLateFrame draws the ball and the growing
 * shards. Damage and the hold on the body apply only where the hero is active, and a headless peer
 * skips ball, shards and sounds. Hits and fire go through Melt, which sends a new length of the
 * hold by way of the IceBall.
 */
#include "match/powers/ice/IceBallTargetController.h"

#include "engine/base/Format.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/world/Random.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/rig/HeroPhysicsScaler.h"
#include "match/hero/rig/HeroRig.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Players.h"
#include "match/powers/WorldEvents.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/visuals/PlayerSkinnedMesh.h"

namespace game {

REGISTER(IceBallTargetController);

namespace {

// Damage has to exceed the first to be dealt at all, so the default of 0 deals none.
constexpr float kLeastDamage = 0.01f, kFrostRadius = 2;
constexpr float kOwnPitch = SoundIdentityReference::kOwnPitch;

}  // namespace

// Defined here and not in the header, where Mesh is only declared: the unique_ptr needs the whole
// type to delete it.
IceBallTargetController::IceBallTargetController() = default;
IceBallTargetController::~IceBallTargetController() = default;

void IceBallTargetController::SetUp() {
  if (Hero->IsActive()) {
    // Only the peer where the hero is active listens, so one peer judges what shortens the ice and
    // tells the others.
    ModeEventsBase::OnPlayerTookDamage->Add(this, &IceBallTargetController::OnPlayerTookDamage);
    WorldEvents::OnFireEvent->Add(this, &IceBallTargetController::OnFireEvent);
  }
  if (Superpower::IsHeadless) return;
  cachedMesh = std::make_unique<Mesh>();
  for (int i = 0; i < iceParticleCount; ++i) {
    // The shards are made once, stay inactive until an impact, and are used again by each later
    // freeze.
    Transform* shard = CloneInactive(iceParticlePrefabs[Random::Int(0, iceParticlePrefabs.Count())], this);
    shard->GetObject()->SetName(Format("ice_particle_{0}", i));
    particles.push_back({shard, Random::InSphere()});
  }
  SuperCoolEffect::DefineStates(GetObject());
  splashParticles->GetTransform()->SetParent(RigOf(*Hero).head.Get(), false);
}

// It ends with its hero, and so does all that hangs on that one's bones.
void IceBallTargetController::OnDestroying() {
  VictimController::OnDestroying();
  // The sound is stopped here because destruction does not pass through Unfreeze.
  if (isCrashAnticipationPlaying) iceBallCrashAnticipation.Stop();
}

// ---- The timeline

void IceBallTargetController::Freeze(IceBall* superpower) {
  Unfreeze();  // on a client the last ice may still be there
  Manager = superpower;
  props = superpower->Props;
  IsFrozen = true;
  // Each time builds on the one before. With the default durations the ice is complete 0.5 s after
  // the hit and breaks 4.5 s later, 5 s after the hit.
  projectileCastTime = Clock::Now() + HAND_AIM_DURATION;
  freezeTime = projectileCastTime + FlightTime(props.projectileSpeed);
  attackTime = freezeTime + props.attackDuration;
  sustainTime = attackTime + props.sustainDuration;
  // Zero lies in the past, so the first damage of the hold falls due on its first step.
  nextIterativeDamageTime = particleShakeTrauma = 0;
  state = FreezeState::Anticipating;
  SetEnabled(true);
  if (!Superpower::IsHeadless) iceBallCast.Play(Loudness(), kOwnPitch, {}, Caster()->BreastPosition());
}

void IceBallTargetController::OnPhysicsStep() {
  double now = Clock::Now();
  if (now < projectileCastTime + kThrustDuration) ThrustArms();
  if (now < freezeTime) return;
  // The state lets the impact happen once. It is tested before the branches below, so it also
  // comes first when a step lands late, beyond attackTime.
  if (state == FreezeState::Anticipating) OnImpact();
  if (now < attackTime) {
    SetPhysicsFreezeValue(Progress(freezeTime, attackTime));
  } else if (now < sustainTime) {
    SustainState();
  } else {
    Unfreeze();
  }
}

void IceBallTargetController::OnImpact() {
  state = FreezeState::Attack;
  if (Hero->IsActive() && props.freezeDamage > kLeastDamage) Hero->Status->AddDamage(MagicDamage(props.freezeDamage));
  // The manager may be gone by now, and then no event is raised.
  if (Manager) WorldEvents::OnFreezeEvent->RaiseGuarded(Hero->LiveBreastPosition(), kFrostRadius);
  if (Superpower::IsHeadless) return;
  iceBallCasting = false;
  iceSphereMesh->GetObject()->SetActive(false);
  splashParticles->Play();
  iceBallImpact.Play(Loudness(), kOwnPitch, {}, Hero->BreastPosition());
  PlaceParticles();
}

void IceBallTargetController::SustainState() {
  state = FreezeState::Sustain;
  SetPhysicsFreezeValue(1);
  SetUseGravity(false);
  if (Hero->IsActive() && Clock::Now() > nextIterativeDamageTime) {
    // The interval is a share of the hold's present length: 4.5 s * 0.25 gives 1.125 s, so damage
    // falls due at about 0, 1.125, 2.25 and 3.375 s. A shortened hold also brings the following
    // ones closer together.
    nextIterativeDamageTime = Clock::Now() + (sustainTime - attackTime) * props.iterativeDamageInterval;
    if (props.iterativeDamage > kLeastDamage) Hero->Status->AddDamage(MagicDamage(props.iterativeDamage));
  }
  if (Superpower::IsHeadless) return;
  Crack();
  ShakeParticles();
}

void IceBallTargetController::SetPhysicsFreezeValue(float t) {
  // The glow goes a fifth of the way to its target on each step, so it follows t smoothly instead
  // of jumping.
  if (Ref<PlayerSkinnedMesh> skin = Hero->Refs->playerSkinnedMesh)
    skin->SetEmissionColor(Lerp(skin->GetEmissionColor(), Lerp(Color::Black(), frozenColor, t), 0.2f));
  if (!Hero->IsActive()) return;
  // Below zero for the first fifth of the growth, which is 0.1 s of the default 0.5, and 0.8 once
  // the ice is complete.
  Stun(t - 0.2);
  TakeBlame();
  for (BodyPart* part : Hero->Body->All) {
    // Takes at most 0.2 * t off the speed per step and stops at zero, so the body is braked harder
    // as the ice grows and is never pushed backwards.
    part->rigid->SetVelocity(MoveTowards(part->rigid->Velocity(), Vector3(), 0.2f * t));
    part->rigid->SetAngularVelocity(MoveTowards(part->rigid->AngularVelocity(), Vector3(), 0.2f * t));
  }
}

// A shrink ray may swap its body meanwhile.
void IceBallTargetController::SetUseGravity(bool useGravity) {
  if (!Hero->IsActive()) return;
  HeroPhysicsScaler::ForEachBody(*Hero, [=](BodyParts& body) {
    for (BodyPart* part : body.All) part->rigid->useGravity = useGravity;
  });
}

void IceBallTargetController::Unfreeze() {
  // Clearing the flag first makes a second call harmless, as when Freeze calls this with no ice
  // there.
  if (!std::exchange(IsFrozen, false)) return;
  SetUseGravity(true);
  // Has to come before the state is reset, since Shatter reads it to know whether there are shards
  // to burst.
  if (!Superpower::IsHeadless) Shatter();
  state = FreezeState::None;
  Manager = nullptr;
  SetEnabled(false);
}

// ---- What shortens it

void IceBallTargetController::OnPlayerTookDamage(const Hit& hit) {
  // Magic hits don't count, and the ice deals its own damage as MagicDamage.
  if (Hero != HeroOf(hit.victim) || hit.type == DamageType::Magic) return;
  Melt(hit.type == DamageType::Fire ? props.sustainDuration : props.reduceDurationPerDamage);
}

void IceBallTargetController::OnFireEvent(Vector3 position, float radius) {
  if (Distance(Hero->LiveBreastPosition(), position) < radius) Melt(props.sustainDuration);
}

void IceBallTargetController::Melt(float seconds) {
  if (!IsFrozen || !Manager) return;
  // Sends the length that should remain, not the cut, so a message that comes twice doesn't cut
  // twice. A plain hit makes 4.5 s into 3.5 s; fire takes off the full original length and leaves
  // zero or less.
  Manager->RpcThawEarly.Everywhere(Hero->Character()->NetId(), float(sustainTime - attackTime) - seconds);
}

void IceBallTargetController::ShortenTo(float sustainDuration) {
  // Can only shorten: a length that is no shorter than the present one is ignored.
  if (attackTime + sustainDuration < sustainTime) ModifySustainTime(attackTime + sustainDuration - sustainTime);
}

void IceBallTargetController::ModifySustainTime(double seconds) {
  // The end can't come before the ice is complete. After fire a length of -1 would put it 1 s
  // before attackTime, and it is held at attackTime.
  sustainTime = std::max(attackTime, sustainTime + seconds);
  if (seconds < 0 && state == FreezeState::Sustain) particleShakeTrauma = 1;
}

// ---- The ball

void IceBallTargetController::OnLateFrame() {
  if (Superpower::IsHeadless) return;
  if (state == FreezeState::Anticipating && Clock::Now() >= projectileCastTime) {
    // Thrown once per freeze, on the first frame after the aiming that finds a caster. The flag
    // holds until the impact or the thaw.
    if (!iceBallCasting && Caster()) ThrowBall();
    if (iceBallCasting) PlaceBall();
  }
  // Outside the growth this is 1, so the first frame of the hold brings the shards to full size
  // even if no frame fell on the end of the growth.
  float growth = state == FreezeState::Attack ? Evaluate(Ease::OutBack, Progress(freezeTime, attackTime)) : 1;
  if (state >= FreezeState::Attack)
    for (ClingedParticle& shard : particles) shard.LerpScale(growth);
}

void IceBallTargetController::ThrowBall() {
  Vector3 head = RigOf(*Hero).head->Position();
  Vector3 way = Normalized(head - RigOf(*Caster()).head->Position());
  iceBallCastPosition = BetweenHands(*Caster()) + way * 0.15f + Vector3(0, 0.2f, 0);
  iceSphere->SetPosition(iceBallCastPosition);
  iceSphere->GetObject()->SetActive(true);
  iceSphereMesh->GetObject()->SetActive(true);
  iceBallCasting = true;
}

void IceBallTargetController::PlaceBall() {
  Vector3 head = RigOf(*Hero).head->Position();
  // Only the start is fixed; the end follows the head, so the ball meets a moving hero at
  // freezeTime. It starts slowly: at half the time it has gone 0.5 cubed, or 0.125 of the way, and
  // turned 67.5 of its 540 degrees.
  float way = Evaluate(Ease::InCubic, Progress(projectileCastTime, freezeTime));
  iceSphere->SetPose(Lerp(iceBallCastPosition, head, way), Look(head - iceBallCastPosition) * Euler(way * 540, 0, 0));
}

// ---- The ice

// On the skin as it stands now; each shard then moves with the nearest bone.
void IceBallTargetController::PlaceParticles() {
  SkinnedMeshRenderer& skin = *Hero->Refs->skinnedMeshRenderer;
  skin.Bake(*cachedMesh);
  const std::vector<MeshVertex>& vertices = cachedMesh->Geometry().vertices;
  for (ClingedParticle& shard : particles) {
    // A mesh without vertices puts the shard at the skin's own position.
    Vector3 vertex = vertices.empty() ? Vector3() : vertices[size_t(Random::Int(0, int(vertices.size())))].position;
    Vector3 place = skin.GetTransform()->Position() + skin.GetTransform()->DirectionToWorld(vertex);
    auto distance = [place](const Ref<Transform>& bone) { return LengthSquared(bone->Position() - place); };
    shard.trans->SetParent(std::ranges::min(RigOf(*Hero).All, {}, distance).Get(), false);
    shard.trans->SetPose(place, Random::Rotation());
    // Read after the parent and the pose are set, since it is the place of rest relative to the
    // bone that ShakeParticles swings around.
    shard.localPosition = shard.trans->LocalPosition();
    shard.scale = Vector3(iceParticleScaleRange.Random());
    // Shrunk before it is shown, else it would appear for a moment at the size of its last use.
    shard.LerpScale(0);
    shard.trans->GetObject()->SetActive(true);
  }
}

void IceBallTargetController::HideParticles() {
  for (ClingedParticle& shard : particles) shard.trans->GetObject()->SetActive(false);
}

// At a hit, and more and more before it breaks.
void IceBallTargetController::ShakeParticles() {
  float& trauma = particleShakeTrauma;
  // The last 1.5 s raise it by the square of their progress: 0.75 s before the end it is at least
  // 0.25. A stronger shake from a hit is kept, and fades by 1 per second.
  trauma = std::max(trauma, Evaluate(Ease::InQuad, Progress(sustainTime - 1.5, sustainTime)));
  if (trauma <= 0) return;
  trauma = Clamp01(trauma - Clock::Delta());
  auto swing = [trauma](float phase) { return float(std::sin(2 * trauma * (Clock::Now() + phase))); };
  // Each offset starts from the resting place, so the shards don't drift. It is at most 0.04 on an
  // axis.
  for (ClingedParticle& shard : particles)
    shard.trans->SetLocalPosition(shard.localPosition + Vector3::Each(swing, shard.random01) * trauma * 0.04f);
}

void IceBallTargetController::Crack() {
  double left = sustainTime - Clock::Now();
  // Tested first, so that once the breaking sound has replaced the warning the warning can't start
  // again.
  if (left <= 0.1) return EndCracking();
  if (left <= 1 && !std::exchange(isCrashAnticipationPlaying, true))
    iceBallCrashAnticipation.PlayWithMultipledVolume(Loudness(), kOwnPitch, {}, Hero->BreastPosition());
}

void IceBallTargetController::EndCracking() {
  // The flag pairs the two sounds: the break is heard once, and only after a warning that was
  // playing.
  if (!std::exchange(isCrashAnticipationPlaying, false)) return;
  iceBallCrashAnticipation.Stop();
  iceBallCrash.PlayWithMultipledVolume(Loudness(), kOwnPitch, {}, Hero->BreastPosition());
}

void IceBallTargetController::Shatter() {
  Hero->Refs->playerSkinnedMesh->SetEmissionColor(Color::Black());
  iceBallCasting = false;
  iceSphere->GetObject()->SetActive(false);
  EndCracking();
  // A thaw during the flight ends here, as the shards are placed only at the impact.
  if (state < FreezeState::Attack) return;
  iceBrakeParticles->GetTransform()->SetPosition(Hero->BreastPosition());
  for (const ClingedParticle& shard : particles) {
    Vector3 place = shard.trans->Position();
    iceBrakeParticles->Emit({.position = place,
                             .velocity = Normalized(place - Hero->BreastPosition()) * Random::Float(3, 6),
                             .size = shard.scale.x,
                             .angularVelocity = Random::InSphere() * 360});
  }
  HideParticles();
}

}  // namespace game
