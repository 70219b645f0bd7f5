/*
 * Keeps the clock of a rage. Apply sets the time at which it ends; OnEachFrame compares that with
 * the current time, updates the flag and starts the ending sound ahead of the end. SetInRage calls
 * the subclass only when the flag really changes.
 */
#include "match/powers/rage/RageTargetController.h"

#include "engine/audio/AudioClip.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/powers/PowerTools.h"
#include "match/powers/rage/Rage.h"
#include "match/presentation/sound/GameplaySfxManager.h"
#include "net/NetworkIdentity.h"
#include "ui/sound/SoundManager.h"

namespace game {

REGISTER(RageTargetController);

Ref<RageTargetController> RageTargetController::Of(uint32_t netId) {
  for (RageTargetController& controller : *Spawned)
    if (controller.NetId() == netId) return &controller;
  return {};
}

uint32_t RageTargetController::NetId() const { return networkIdentity ? networkIdentity->netId : 0; }

// Negative once the rage is over.
float RageTargetController::TimeLeft() const { return float(rageUntilTime - Clock::Now()); }

void RageTargetController::OnCreate() {
  MonoSpawnable::OnCreate();
  networkIdentity = GetInParents<net::NetworkIdentity>();
  if (Superpower::IsHeadless || !SoundManager::HasInstanceCheck()) return;
  if (const SoundClip* end = SoundManager::Inst()->clipContainer->GetClip(rageEndSfx.identityId))
    rageEndSfxDuration = end->clip->Length();
}

void RageTargetController::Apply(Rage& rage, bool infected, float duration) {
  Props = rage.Props;
  // The later end wins: with 12 s left, a new rage of 5 s changes nothing, while with 4 s left it
  // makes them 5.
  rageUntilTime = std::max(rageUntilTime, Clock::Now() + duration);
  isInfected = infected;
  if (Superpower::IsHeadless) return;
  bool isNear = IsControlledLocally() || (rage.Hero() && PowerTools::IsLocal(*rage.Hero()));
  float volume = isNear ? 1 : GameplaySfxManager::BACKGROUND_VOLUME_MULTIPLIER;
  // The sound is timed to finish with the rage: a clip of 2 s for a rage that ends at 100 starts
  // at 98.
  nextRageEndSfxPlayTime = rageUntilTime - rageEndSfxDuration;
  if (infected)
    rageInfectSfx.PlayWithMultipledVolume(volume, SoundIdentityReference::kOwnPitch, {}, Position());
  else
    rageStartSfx.Play(volume, SoundIdentityReference::kOwnPitch, {}, Position());
}

void RageTargetController::OnEachFrame() {
  SetInRage(rageUntilTime > Clock::Now());
  if (Clock::Now() <= nextRageEndSfxPlayTime) return;
  // Makes the sound play once per Apply, since no clock gets past this value.
  nextRageEndSfxPlayTime = kNever;
  rageEndSfx.Play(Position());
}

void RageTargetController::SetInRage(bool value) {
  if (std::exchange(inRage, value) != value) OnInRangeChanged();
}

void RageTargetController::CalmDown() {
  // Without this the next OnEachFrame would find time left and turn the rage on again.
  rageUntilTime = 0;
  SetInRage(false);
}

}  // namespace game
