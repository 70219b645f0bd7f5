/*
 * Turns the swimmer's pace and height above ground into animation, sound and particles. Animate
 * sets the pace-driven values, then calls WatchSurface before PulseWave, because the wave is
 * hidden while InAir is set. A change of InAir comes back through OnInAirChanged, which splashes
 * in both directions.
 */
#include "match/powers/swim/GroundSwimFX.h"

#include "engine/audio/AudioSource.h"
#include "engine/graphics/Animator.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/input/VirtualInput.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/powers/PowerTools.h"
#include "match/powers/rides/GroundRide.h"

namespace game {

REGISTER(GroundSwimFX);

void GroundSwimFX::OnCreate() {
  InAir.OnUpdated.Add(this, &GroundSwimFX::OnInAirChanged);
  GroundRideFX::OnCreate();
}

void GroundSwimFX::OnActiveChanged(bool isActive) {
  GroundRideFX::OnActiveChanged(isActive);
  isActive ? animator->Play(idleHashId) : animator->Stop();
  isActive ? swimSource->Play() : swimSource->Stop();
  if (!isActive) jumpSfx.PlayRandom(Pelvis().Position());
}

void GroundSwimFX::Animate(float pace) {
  animator->SetBool(swimHashId, moveSpeed > 0.1f);
  animator->SetFloat(speedHashId, swimAnimationSpeed.Lerp(pace));
  swimSource->SetVolume(swimLoopVolume.Lerp(pace));
  swimSource->SetPitch(Lerp(0.6f, 1.0f, pace));
  WatchSurface();
  PulseWave(pace);
  if (InAir && VirtualInput::WentDown("hit") && PowerTools::IsLocal(*Super->Hero()))  // before the host has answered
    attackSfx.PlayRandom(Pelvis().Position());
}

// Between its two heights nothing changes, so that bumps make no splash.
void GroundSwimFX::WatchSurface() {
  // With no ground found, the swimmer counts as not in the air.
  if (!ProbeGround()) return InAir.SetValue(false);
  smokeParticles->Settings().isEmitting = groundHit.distance < 1.5f;
  // At 0.8 m a swimmer rising from 0.5 m is still down, while one falling from 1.2 m is still up.
  if (groundHit.distance > 1) InAir.SetValue(true);
  if (groundHit.distance < 0.6f) InAir.SetValue(false);
}

void GroundSwimFX::PulseWave(float pace) {
  swimWaveEffect->GetObject()->SetActive(pace > 0.1f && !InAir);
  // Wrapping at a full turn leaves the sine unchanged and keeps the phase small enough for float
  // precision.
  wavePhase = Repeat(wavePhase + waveAnimationSpeed.Lerp(pace) * Clock::Delta(), 2 * kPi);
  // Maps the sine's -1 to 1 onto a weight of 0 to 100; phase 0 gives 50.
  swimWaveEffect->SetBlendShapeWeight(0, (std::sin(wavePhase) + 1) * 50);
}

void GroundSwimFX::OnInAirChanged(bool) {
  jumpSfx.PlayRandom(Pelvis().Position());
  splashParticles->Emit(12);
}

}  // namespace game
