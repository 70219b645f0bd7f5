#pragma once

#include "engine/graphics/PropertyId.h"
#include "foundation/core/TrackableValue.h"
#include "match/powers/rides/GroundRideFX.h"
#include "models/MinMax.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace engine {
class Animator;
class SkinnedMeshRenderer;
}  // namespace engine

namespace game {

// The swimmer beats its tail, pushes a wave before it, and splashes as it leaves or reaches the surface.
class GroundSwimFX : public GroundRideFX {
  DESCRIBED(GroundSwimFX, GroundRideFX)

 public:
  TrackableBool InAir;

  void OnCreate() override;

 protected:
  void OnActiveChanged(bool isActive) override;
  void Animate(float pace) override;

 private:
  static constexpr PropertyId idleHashId = "idle", swimHashId = "swim", speedHashId = "speed";

  void WatchSurface();
  void PulseWave(float pace);
  void OnInAirChanged(bool inAir);

  FIELD(animator, Ref<Animator>);
  FIELD(smokeParticles, Ref<ParticleSystem>);
  FIELD(splashParticles, Ref<ParticleSystem>);
  FIELD(swimSource, Ref<AudioSource>);
  FIELD(swimWaveEffect, Ref<SkinnedMeshRenderer>);
  // From standing to top speed.
  FIELD(swimLoopVolume, MinMaxFloat) = {0, 0.3f};
  FIELD(swimAnimationSpeed, MinMaxFloat) = {1, 4};
  FIELD(waveAnimationSpeed, MinMaxFloat) = {1, 3};
  FIELD(jumpSfx, SoundIdentityReferenceArray);
  FIELD(attackSfx, SoundIdentityReferenceArray);

  float wavePhase = 0;  // radians
};

}  // namespace game
