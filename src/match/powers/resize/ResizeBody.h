#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/motion/Tween.h"
#include "foundation/core/TrackableValue.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/power/Superpower.h"

namespace engine {
class AudioSource;
class ParticleSystem;
}  // namespace engine

namespace game {

class HeroPhysicsScaler;
class PlayerData;

struct ResizeBodyProperties {
  DESCRIBED(ResizeBodyProperties)
  FIELD(disableEnergyCollectionWhenScaled, bool) = true;
  FIELD(scale, float) = 2;
  FIELD(attackMultiplier, float) = 2;
};

// A stun doesn't end it: each change of body is one.
class ResizeBodyEnergyConsumer : public EnergyPerSecondConsumer {
 public:
  using EnergyPerSecondConsumer::EnergyPerSecondConsumer;

  bool CanConsume() const override;
};

// While its button is down the hero is a giant, if there is room for one.
class ResizeBody : public Superpower {
  DESCRIBED(ResizeBody, Superpower)

 public:
  ResizeBodyProperties Props;

  bool UIReadyToUse() override;

  void OnEachFrame() override;
  void OnDestroying() override;

 protected:
  Routine StartUp() override;

 private:
  void Control();
  void TryToGrow();
  void Shrink();
  void OnIsScaledChanged(bool scaled);
  void SetRenderScale(float value);

  FIELD(scaleUp, Ref<AudioClip>);
  FIELD(scaleDown, Ref<AudioClip>);
  FIELD(puff, Ref<ParticleSystem>);

  SyncVar<bool> isScaled{this};
  TrackValueChange<bool> trackIsScaled;
  Ref<HeroPhysicsScaler> heroScaler;
  Ref<PlayerData> record;           // outlives the hero
  double scaleLockedTimestamp = 0;  // game time
  float defaultScale = 1, renderScale = 1;
  Tween renderScaleTween;
  Ref<AudioSource> audioSource;
};

}  // namespace game
