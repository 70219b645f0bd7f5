#pragma once

#include "engine/motion/Tween.h"
#include "foundation/core/TrackableValue.h"
#include "match/hero/movement/JetpackAction.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/power/Superpower.h"
#include "models/MinMax.h"

namespace engine {
class AudioSource;
class LineRenderer;
class ParticleSystem;
}  // namespace engine

namespace game {

// By the thrust: sinking is free.
class JetpackEnergyConsumer : public EnergyPerSecondConsumer {
 public:
  explicit JetpackEnergyConsumer(game::Superpower& superpower);

  void Consume() override;

 private:
  Ref<JetpackAction> jetPackAction;
};

// Gives its hero a JetpackAction, which does the flying, pays for that and shows it.
class Jetpack : public Superpower {
  DESCRIBED(Jetpack, Superpower)

 public:
  JetPackProperties Props;
  bool Ignited() const { return ignited; }
  float Thrust() const;  // -1..1
  float Thrust01() const { return (Thrust() + 1) / 2; }

  bool UIReadyToUse() override { return true; }
  int OverrideSkinVisibility(int visibleAreas) override;

  void OnEachFrame() override;

 protected:
  Routine StartUp() override;

 private:
  void TeachBot();
  void SetUpLook();
  void SetIgnited(bool value) { ignited = value; }
  void OnIgnitionChanged(bool value);
  void RefreshVisibility();
  void UpdateFX();
  void UpdateFlames(float power);
  void UpdateGroundDust();
  void GlideSound(float volume, float volumeShare, float pitch, float pitchShare);

  FIELD(sound, Ref<AudioSource>);
  FIELD(groundDustFX, Ref<ParticleSystem>);
  FIELD(flamesFX, List<Ref<ParticleSystem>>);
  FIELD(secondaryFX, List<Ref<ParticleSystem>>);
  FIELD(flameLines, List<Ref<LineRenderer>>);
  FIELD(flameLineNoiseSpeed, float) = 25;
  FIELD(flameLineNoiseLength, float) = 0.8f;
  // From no thrust to full.
  FIELD(flameLineLength, MinMaxFloat) = {1, 4};
  FIELD(flameFXRate, MinMaxFloat) = {20, 80};
  FIELD(flameFXSpeed, MinMaxFloat) = {3, 8};
  FIELD(soundVolume, MinMaxFloat) = {0.2f, 0.35f};
  FIELD(soundPitch, MinMaxFloat) = {0.75f, 1.4f};
  // From high up to the ground.
  FIELD(groundDustFXSpeedMin, MinMaxFloat) = {0.7f, 2.1f};
  FIELD(groundDustFXSpeedMax, MinMaxFloat) = {1.2f, 3.6f};
  // From the ground to high up.
  FIELD(groundDustFXRate, MinMaxFloat) = {50, 70};
  FIELD(groundDustFXRadius, MinMaxFloat) = {0.5f, 2.5f};
  FIELD(sfxVolume, float) = 0.4f;  // the share by which the engine's volume follows

  SyncVar<bool> ignited{this};
  SyncVar<uint8_t> thrust{this};
  TrackValueChange<bool> trackIgnited;
  Ref<JetpackAction> jetPackAction;
  Tween activateTween, deactivateTween;
};

}  // namespace game
