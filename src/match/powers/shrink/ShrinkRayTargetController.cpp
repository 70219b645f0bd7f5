/*
 * Takes a victim from the ray through shrinking and back to full size. Strike lays down points in
 * time, OnPhysicsStep derives the state from them and the clock, and OnStateChanged applies what a
 * new state means for body, attack and view. OnLateFrame animates what lies between two changes.
 * Whoever moves the points by EndIn thus moves everything else, and that is how a hero without
 * room is kept small.
 */
#include "match/powers/shrink/ShrinkRayTargetController.h"

#include "engine/graphics/LineRenderer.h"
#include "foundation/core/Tools.h"
#include "foundation/time/TaskMaster.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/rig/HeroPhysicsScaler.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/presentation/PlayerRendererComponents.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/slowmotion/SlowMotionEffect.h"
#include "match/presentation/visuals/PlayerSkinnedMesh.h"

namespace game {

REGISTER(ShrinkRayTargetController);

namespace {

constexpr const char* kFactor = "shrink_body";
constexpr float kLimbsShare = 0.7f;  // of a change of size; in the rest the whole body follows
constexpr double kNotice = 0.5;      // s, in which all peers hear that he stays small

}  // namespace

void ShrinkRayTargetController::SetUp() {
  if (Superpower::IsHeadless) return;
  rayLineRenderer->SetPointCount(rayPointCount);
  ShowRay(false);
  SuperCoolEffect::DefineStates(GetObject());
  if (!Hero->Refs->slowMotion) return Log::Error("SlowMotionEffect is not found");
  Hero->Refs->slowMotion->OnSlowMotion.Add(this, &ShrinkRayTargetController::OnSlowMotion);
}

void ShrinkRayTargetController::OnDestroying() {
  VictimController::OnDestroying();
  // The record stays when the hero goes, and would keep the weakened attack.
  if (record && IsSmall()) record->AttackMultipliers.Set(kFactor, 1);
}

// ---- The timeline

void ShrinkRayTargetController::Strike(ShrinkRay* superpower) {
  SetState(ShrinkState::None);  // on a client the last one may not be over yet
  Manager = superpower;
  props = superpower->Props;
  record = Hero->Character()->Data();
  // With the default duration, a strike at 100 s starts the attack at 101.5, the small phase at
  // 103.5 and the decay at 113.5, and ends at 115.5.
  projectileCastTime = Clock::Now();
  attackTime = projectileCastTime + PROJECTILE_CAST_DURATION;
  sustainTime = attackTime + ATTACK_DURATION;
  decayTime = sustainTime + props.shrinkDuration;
  endTime = decayTime + DECAY_DURATION;
  SetEnabled(true);
  if (!Hero->IsActive()) return;
  heroScaler = HeroPhysicsScaler::Get(Hero.Get());
  // Made now, though it is needed only when Sustain begins; a body of this scale from an earlier
  // strike is used again.
  if (!heroScaler->HasScaledBody(props.shrinkScale)) heroScaler->CreateScaledBody(props.shrinkScale);
}

void ShrinkRayTargetController::OnPhysicsStep() {
  double now = Clock::Now();
  if (now >= endTime) return TryToEnd();
  // Asked before the state is chosen: if he has no room, the decay moves away and the lines below
  // still find Sustain.
  if (Vector3 pelvis; state == ShrinkState::Sustain && now > decayTime - kNotice && !HasRoom(pelvis)) StaySmall();
  SetState(now < attackTime    ? ShrinkState::ProjectileCasting
           : now < sustainTime ? ShrinkState::Attack
           : now < decayTime   ? ShrinkState::Sustain
                               : ShrinkState::Decay);
  if (state == ShrinkState::ProjectileCasting) ThrustArms();
}

// Writes pelvisPosition only for an active hero whose body is not at full size, so TryToEnd reads
// it under the same two conditions. IsActive has to come first, as Strike sets heroScaler for
// active heroes alone.
bool ShrinkRayTargetController::HasRoom(Vector3& pelvisPosition) const {
  return !Hero->IsActive() || Hero->Body->scale == 1 || heroScaler->IsItSafeToScale(1, pelvisPosition);
}

void ShrinkRayTargetController::StaySmall() {
  // The end is now 3 s away: 1 s until the decay and 2 s of it. OnPhysicsStep looks for room again
  // after half a second, which leaves the other half for the news to reach the peers before they
  // let him grow.
  EndIn(2 * kNotice + DECAY_DURATION);
  // After EndIn, because the message carries TimeLeft.
  ShrinkRay::TellOf(*this);
}

void ShrinkRayTargetController::TryToEnd() {
  Vector3 pelvis;
  if (!HasRoom(pelvis)) {  // he was free as he began to grow; maybe he only brushes a wall
    // Until then each step tries again, with the state still Decay. For an end at 115.5 that lasts
    // until 116; then the decay is put off to about 117, and the next step goes back to Sustain
    // and shows him small.
    if (Clock::Now() > endTime + kNotice) StaySmall();
    return;
  }
  // The simulated body grows in one go here; during the decay only the shown size did.
  if (Hero->IsActive() && Hero->Body->scale != 1) SwapBody(1, pelvis);
  SetState(ShrinkState::None);
  SetEnabled(false);
}

void ShrinkRayTargetController::SwapBody(float scale, Vector3 pelvisPosition) {
  // Asking for the size he has does nothing, as when Sustain is entered again from Decay.
  if (Hero->Body->scale != Tools::Round(scale, 2)) heroScaler->ScaleBody(scale, pelvisPosition);
}

void ShrinkRayTargetController::SetState(ShrinkState value) {
  // The new state is stored before OnStateChanged reads it. Setting the same state again does
  // nothing, so each step may call this.
  if (std::exchange(state, value) != value) OnStateChanged();
}

void ShrinkRayTargetController::OnStateChanged() {
  if (state == ShrinkState::None) Hero->Syncher()->SetScale(1);
  if (state == ShrinkState::Sustain) {
    if (Hero->IsActive()) SwapBody(props.shrinkScale, Hero->Body->Pelvis.Position());
    Hero->Syncher()->SetScale(props.shrinkScale);
  }
  // Set under a key of its own at each change, so it replaces the former value: by default 0.5
  // while he is small, else 1.
  if (record) record->AttackMultipliers.Set(kFactor, IsSmall() ? props.shrinkedDamageMultiplier : 1);
  if (!Superpower::IsHeadless) ShowState();
}

// ---- What is seen and heard

void ShrinkRayTargetController::ShowState() {
  ShowRay(state == ShrinkState::ProjectileCasting);
  switch (state) {
    case ShrinkState::None:
      return ShowSize(1);
    case ShrinkState::ProjectileCasting:
      if (Caster())
        raySfx.PlayWithMultipledVolume(Loudness(), SoundIdentityReference::kOwnPitch, {}, Caster()->BreastPosition());
      TaskMaster::Inst()->Actions.AddRepeating({Hero->Refs->playerSkinnedMesh.Get(), &PlayerSkinnedMesh::Flash}, 0.3, 3,
                                               PROJECTILE_CAST_DURATION * 0.333);
      return;
    case ShrinkState::Attack:
      // Five organs give two whole pairs, with pops at 0 and 2 * 2 * 0.7 / 5 = 0.56 s.
      for (size_t pair = 0; pair < scaleAnimationOrgans.size() / 2; ++pair)
        TaskMaster::AddDelayed({this, &ShrinkRayTargetController::Pop},
                               double(pair) * 2 * ATTACK_DURATION * kLimbsShare / double(scaleAnimationOrgans.size()));
      [[fallthrough]];
    case ShrinkState::Decay:
      // Once per phase, before its first animated frame: a new order in the middle would make
      // limbs jump between sizes.
      return Tools::Shuffle(scaleAnimationOrgans);
    case ShrinkState::Sustain:
      return ShowSize(props.shrinkScale);
  }
}

void ShrinkRayTargetController::ShowSize(float scale) {
  // The whole body has the new size now, so limbs left scaled would count twice.
  ResetBodyParts();
  Hero->Refs->rendering->SetScale(scale);
  Pop();
}

void ShrinkRayTargetController::Pop() { PlayAny(popSfx, Loudness(), Hero->BreastPosition()); }

void ShrinkRayTargetController::OnLateFrame() {
  if (Superpower::IsHeadless) return;
  // The caster may vanish during the cast; the ray goes with him, but the timeline runs on.
  if (state == ShrinkState::ProjectileCasting) Caster() ? PlaceRay() : ShowRay(false);
  if (state == ShrinkState::Attack) AnimateBodyParts(Progress(attackTime, sustainTime), 1, props.shrinkScale);
  if (state == ShrinkState::Decay) AnimateBodyParts(Progress(decayTime, endTime), props.shrinkScale, 1);
}

void ShrinkRayTargetController::ShowRay(bool isShown) {
  Color color = Hero->Character()->TeamID() == Teams::LocalTeam() ? redCircleColor : blueCircleColor;
  rayLineRenderer->endColor = color;
  rayLineRenderer->GetObject()->SetActive(isShown);
  for (const Ref<Renderer>& circle : shrinkEffectCircles) {
    circle->OwnMaterial().SetMainColor(color);
    circle->GetObject()->SetActive(isShown);
  }
}

// It arrives in the first third of the cast.
void ShrinkRayTargetController::PlaceRay() {
  constexpr float kLongestWave = 5;
  float progress = Progress(projectileCastTime, attackTime);
  Vector3 from = BetweenHands(*Caster());
  Vector3 head = Lerp(from, MoveTowards(Hero->BreastPosition(), from, 0.2f), 3 * progress);
  PlaceCircles(from, head, progress);
  // The circles travel the whole ray, the wave covers at most its first 5 units.
  PlaceWave(from, MoveTowards(from, head, kLongestWave));
}

// Each runs along its own piece of the ray, again and again.
void ShrinkRayTargetController::PlaceCircles(Vector3 from, Vector3 to, float progress) {
  // At speed 15 and half the cast, 7.5 runs are done and run is 0.5; four circles then stand at
  // 0.125, 0.375, 0.625 and 0.875 of the ray.
  float run = std::fmod(progress * shrinkCircleSpeed, 1.0f);
  for (int i = 0; i < shrinkEffectCircles.Count(); ++i) {
    Transform& circle = *shrinkEffectCircles[i]->GetTransform();
    float along = (float(i) + run) / float(shrinkEffectCircles.Count());
    circle.SetPosition(Lerp(from, to, along));
    circle.LookAt(Hero->BreastPosition());
    circle.SetLocalScale(Vector3(Lerp(startCircleCurve.Evaluate(along), endCircleCurve.Evaluate(along), progress)));
  }
}

void ShrinkRayTargetController::PlaceWave(Vector3 from, Vector3 to) {
  // The wave runs towards the victim at 5 units a second. Wrapping each second keeps the number
  // small, and hardly shows: the phase jumps by 50 radians, nearly eight full turns.
  float travelled = 5 * float(std::fmod(Clock::Now(), 1));
  for (int i = 0; i < rayPointCount; ++i) {
    float along = float(i) / float(rayPointCount);
    float height = 0.2f * rayLineCurve.Evaluate(along) * std::sin((Distance(from, to) * along - travelled) * 10);
    rayLineRenderer->SetPoint(i, Lerp(from, to, along) + Vector3(0, height, 0));
  }
}

// The limbs change two at a time; then the whole body does, while they return to their proportions.
void ShrinkRayTargetController::AnimateBodyParts(float t, float fromScale, float toScale) {
  // Rises to 1 while the limbs change, then falls back to 0, which undoes them in reverse order.
  // For a shrink to half size, at t = 0.21 it is 0.3: the first pair is done, the second starts at
  // 0.28 and is a fifth of the way, at scale 0.9. At t = 0.85 it is 0.5 again, and the whole body
  // stands at 0.75.
  float pulse = t < kLimbsShare ? t / kLimbsShare : 1 - InverseLerp(kLimbsShare, 1.0f, t);
  float step = kLimbsShare / float(scaleAnimationOrgans.size());
  for (int i = 0; BodyOrgan organ : scaleAnimationOrgans) {
    float changed = (pulse - 2 * step * float(i++ / 2)) / std::min(step, 0.1f);
    RigOf(*Hero).GetBodyPart(organ)->SetLocalScale(Vector3(Lerp(1.0f, toScale / fromScale, changed)));
  }
  if (t > kLimbsShare) Hero->Syncher()->SetScale(Lerp(fromScale, toScale, 1 - pulse));
}

void ShrinkRayTargetController::ResetBodyParts() {
  for (BodyOrgan organ : scaleAnimationOrgans) RigOf(*Hero).GetBodyPart(organ)->SetLocalScale(Vector3(1));
}

// At its end the bones are as they were when it began.
void ShrinkRayTargetController::OnSlowMotion(bool isInSlowMo) {
  // If a change of size is under way, the next OnLateFrame scales the limbs anew.
  if (!isInSlowMo) ResetBodyParts();
}

}  // namespace game
