#pragma once

#include "engine/motion/Tween.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace engine {
class AudioSource;
class ParticleSystem;
}  // namespace engine

namespace game {

class FireBreathing;

// The flames and their roar, beside a FireBreathing.
class FireBreathingFX : public Component {
  DESCRIBED(FireBreathingFX, Component)

 public:
  void OnCreate() override;
  void OnFirstFrame() override { Start(SetUp()); }
  void OnDestroying() override;

 private:
  Routine SetUp();
  void OnActiveChanged(bool isActive);
  void OnFadeOutSFXComplete();

  FIELD(particles, List<Ref<ParticleSystem>>);  // of one parent
  FIELD(onStartSFX, SoundIdentityReferenceArray);
  FIELD(onEndSFX, SoundIdentityReferenceArray);

  Ref<FireBreathing> super;
  Ref<Transform> mouth;  // that parent, on the hero's head
  Ref<AudioSource> fireLoopSFX;
  Tween sfxFadeIn, sfxFadeOut;
};

}  // namespace game
