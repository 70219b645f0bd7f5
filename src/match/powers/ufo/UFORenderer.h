#pragma once

#include "engine/base/Color.h"
#include "engine/graphics/PropertyId.h"
#include "engine/motion/Tween.h"
#include "foundation/core/ModuleBase.h"
#include "match/hero/NetworkPlayerEventTrigger.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class AudioSource;
class ParticleSystem;
class Renderer;
}  // namespace engine

namespace game {

class UFO;

// The saucer as players see and hear it: it hovers after the simulated one, and is enabled only in flight.
class UFORenderer : public MonoModuleBase<UFO>, public IHealthChangeListener {
  DESCRIBED(UFORenderer, MonoModuleBase<UFO>)

 public:
  void OnHealthChanded(uint16_t health, int delta) override;

  void OnEachFrame() override;

 protected:
  void OnInitialize() override;

 private:
  static constexpr PropertyId EMISSION_ID = "_Emission";

  void BuildTweens();
  void BuildDamageTweens();
  void OnActiveChanged();
  void OnLiftingChanged();
  void CheckVisibility();
  const Transform& Seat() const;  // the pilot's pelvis, as drawn
  Vector3 Place() const;
  void Lean(Vector3 velocity, Vector3 sway);

  FIELD(liftActivateSFX, SoundIdentityReference);
  FIELD(liftDeactivateSFX, SoundIdentityReference);
  FIELD(activateSFX, SoundIdentityReference);
  FIELD(deactivateSFX, SoundIdentityReference);
  FIELD(shipRenderer, Ref<Renderer>);
  FIELD(lightRenderer, Ref<Renderer>);
  FIELD(liftParticles, Ref<ParticleSystem>);
  FIELD(puff, Ref<ParticleSystem>);  // as the pilot gets in or out
  FIELD(hoverSfx, Ref<AudioSource>);
  FIELD(blueLight, Color);
  FIELD(redLight, Color);
  FIELD(cameraOffset, Vector3) = {0, -1.2f, 0};
  FIELD(noiseFrequency, float) = 0.5f;
  FIELD(posNoiseAmplitude, Vector3) = Vector3(1);
  FIELD(rotNoiseAmplitude, Vector3) = Vector3(1);  // degrees

  Vector3 ufoPrevPosition;
  Vector3 steadyPosition;  // without the noise
  Tween onActivateTween, onDeactivateTween, damageTween, damageEmissionTween, onLiftTween, onDropTween;
  Ref<Transform> cameraTarget;  // of the local pilot
  bool playSfx = false;         // not for the state that it starts in
};

}  // namespace game
