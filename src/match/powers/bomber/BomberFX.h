#pragma once

#include "engine/world/Clock.h"
#include "foundation/core/ModuleBase.h"
#include "foundation/core/ResourceReference.h"
#include "foundation/time/CoroutineX.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace game {

class Bomber;
class HeroSkinTarget;
class SkinElement;

// The backpack that shows for a moment after each throw. It also brings the bombs' explosions into the match.
class BomberFX : public MonoModuleBase<Bomber> {
  DESCRIBED(BomberFX, MonoModuleBase<Bomber>)

 public:
  static constexpr const char* EXPLOSION_ID = "bomber_explosion";  // of a pool of GameplayParticles

  bool BackpackIsVisible() const { return Clock::Now() < hideBackpackTime; }
  void OnSuperpowerReady();
  void OnPlantAnimationStart();

  void OnFirstFrame() override;

 private:
  Routine ShowBackpack();
  double ShowBackpackTime() const { return hideBackpackTime - backpackVisibilityDuration; }
  void RefreshVisibility();

  FIELD(backpackVisibilityDuration, float) = 2.5f;
  FIELD(explosionFX, ParticleSystemResource);
  FIELD(backpack, Ref<SkinElement>);
  FIELD(throwSfx, SoundIdentityReferenceArray);

  Ref<HeroSkinTarget> skinTarget;
  double hideBackpackTime = 0;  // game time
  CoroutineX backpackCoroutine{this};
};

}  // namespace game
