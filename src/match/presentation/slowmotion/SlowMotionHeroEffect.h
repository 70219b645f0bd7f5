#pragma once

#include "match/hero/rig/HeroRig.h"
#include "match/presentation/slowmotion/SlowMotionEffect.h"

namespace game {

class Hero;

// Bare bones that take a hero's live pose while its own show something else.
class HeroClonedBodyRig : public Component {
  DESCRIBED(HeroClonedBodyRig, Component)

 public:
  static HeroClonedBodyRig* Create(Hero* hero);

  bool Override() const { return m_override; }
  void SetOverride(bool value);

  std::unique_ptr<HeroRig> clone;

 private:
  Ref<Hero> hero;
  bool m_override = false;
};

// A hero's drawn bones show the replay all frame long, so that hats, shadow, bars and camera go with it. Rules read
// the live ones: Syncher()->Bones.
class SlowMotionHeroEffect : public SlowMotionEffect {
  DESCRIBED(SlowMotionHeroEffect, SlowMotionEffect)

 public:
  void OnFirstFrame() override {}  // it needs no camera
  void OnLateFrame() override;
  void OnDestroying() override;

 protected:
  void FindTargets() override;
  void OnSlowMoStart() override;
  void OnSlowMoEnd() override;

 private:
  FIELD(frameIntervalOnDecay, float) = 0.3f;
  Ref<HeroClonedBodyRig> Clone;
};

}  // namespace game
