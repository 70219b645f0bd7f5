/*
 * Turns the local player's hits, headbutts and jumps into camera impulses. Trauma, a strength kept
 * within traumaRange, scales punches and headbutts and grows after each, while OnEachFrame lets it
 * decay. Jumps and continuous shakes do not use it.
 */
#include "match/presentation/camera/CameraShaker.h"

#include "engine/input/VirtualInput.h"
#include "engine/world/Clock.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/presentation/hud/status/PlayerStatusUIStamina.h"
#include "match/presentation/visuals/PlayerParticles.h"

namespace game {

REGISTER(CameraShaker);

void CameraShaker::OnCreate() {
  trauma = traumaRange.min;
  if (!punchDisabled) ModeEventsBase::OnPlayerTookDamage->Add(this, &CameraShaker::OnPlayerTookDamage);
  PlayerParticles::OnJumpedStart->Add(this, &CameraShaker::OnJumpStart);
  PlayerParticles::OnJumpEnd->Add(this, &CameraShaker::OnJumpEnd);
}

void CameraShaker::OnEachFrame() {
  AddTrauma(-traumaDecayPerSecond * Clock::Delta());
  // Only a press released in less than 0.3 seconds counts as a headbutt; a longer hold does
  // nothing here.
  if (VirtualInput::WentDown("dive"))
    headbutDownTime = Clock::Now();
  else if (VirtualInput::WentUp("dive") && Clock::Now() < headbutDownTime + 0.3)
    HeadbuttImpulse();
}

void CameraShaker::AddTrauma(float value) { trauma = traumaRange.Clamp(trauma + value); }

Vector3 CameraShaker::ToWorld(Vector3 impulse, bool isLocal) const {
  return isLocal ? GetTransform()->DirectionToWorld(impulse) : impulse;
}

void CameraShaker::OnPlayerTookDamage(const Hit& hit) {
  // Depends on the order of DamageType: kinds listed after ThrownObject cause no shake.
  if (punchDisabled || hit.type > DamageType::ThrownObject) return;
  Ref<NetworkCharacter> attacker = hit.attacker ? hit.attacker->Character() : nullptr;
  if (!attacker || !attacker->IsControlledLocally()) return;
  Vector3 impulse = punchPrefefinedImpulse;
  if (!punchUsePredefinedImpulse) {
    Ref<NetworkCharacter> hurt = hit.victim ? hit.victim->Character() : nullptr;
    if (!hurt) return;
    impulse = Normalized(hurt->Hero()->BreastPosition() - attacker->Hero()->BreastPosition()) * punchImpulseMagnitude;
  }
  // Emits with the trauma from before this hit and raises it afterwards. Without decay, hits
  // starting from 0.5 use 0.5, 1.0 and then 1.3, where the range ends.
  for (const Ref<ImpulseSource>& source : punchSources) source->Emit(ToWorld(impulse, punchUseLocalSpace) * trauma);
  AddTrauma(addTraumaPerHit);
}

void CameraShaker::HeadbuttImpulse() {
  Hero* local = PlayerParticles::LocalHero();
  if (!local || !PlayerStatusUIStamina::CanPlayWhoosh(*local)) return;
  // Lengths are compared squared, so the 4 means opponents closer than 2 units. Team mates do not
  // count.
  for (Hero& hero : *Hero::Spawned)
    if (hero.Character()->TeamID() != local->Character()->TeamID() &&
        LengthSquared(hero.BreastPosition() - local->BreastPosition()) < 4)
      return;  // it will hit somebody, which shakes enough
  Start(ShakeWithHead(local));
}

// Samples the head twice, 0.1 seconds apart, and pushes along its horizontal path between the two.
// The hero may be gone after either wait, so each is followed by a check.
Routine CameraShaker::ShakeWithHead(Ref<Hero> hero) {
  co_await Seconds(0.1);
  if (!hero) co_return;
  Vector3 from = hero->Syncher()->RenderRig->head->Position();
  co_await Seconds(0.1);
  if (!hero) co_return;
  Vector3 way = hero->Syncher()->RenderRig->head->Position() - from;
  headbuttSource->Emit(Normalized(Vector3(way.x, 0, way.z)) * heabuttMagnitude * trauma);
  AddTrauma(addTraumaPerHit);
}

void CameraShaker::OnJumpStart(PlayerParticles* particles) {
  if (particles->IsLocal()) jumpStartSource->Emit(ToWorld(jumpStartImpulse, jumpUseLocalSpace));
}

void CameraShaker::OnJumpEnd(PlayerParticles* particles) {
  if (particles->IsLocal()) jumpEndSource->Emit(ToWorld(jumpEndImpulse, jumpUseLocalSpace));
}

void CameraShaker::PlayContinuous(Vector3 impulse, float duration) {
  if (duration < 0) duration = contentiousdefaultSustain;
  ImpulseDefinition& shape = contentiousSource->definition;
  // Attack and decay are part of the duration, and the sustain gets the remainder: 1 second with
  // an attack of 0.2 and a decay of 0.3 leaves 0.5.
  shape.sustain = duration - shape.attack - shape.decay;
  contentiousSource->Emit(ToWorld(impulse, contentiousUseLocalSpace));
}

}  // namespace game
