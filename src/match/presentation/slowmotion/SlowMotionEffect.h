#pragma once

#include "foundation/core/MonoSpawnable.h"
#include "match/presentation/slowmotion/SlowMotionTarget.h"
#include "online/records/SlowMotionSettings.h"

namespace engine {
class Camera;
}  // namespace engine

namespace game {

// Shows its targets as a slowed replay of their own poses, on this device only, while the match runs on. The replay
// slows down in the attack, crawls through the sustain and catches up in the decay.
class SlowMotionEffect : public MonoSpawnable<SlowMotionEffect> {
  DESCRIBED(SlowMotionEffect, MonoSpawnable<SlowMotionEffect>)
  ORDER(-100)  // before all that follows what is shown

 public:
  FIELD(targets, List<SlowMotionTarget>) = List<SlowMotionTarget>::Empty();
  Event<bool> OnSlowMotion;  // it starts, it has ended

  void SlowMotion(const SlowMotionSettings& settings);  // starts it, or makes it last longer
  bool InSlowMo() const { return inSlowMo; }
  SlowMotionEffectState State() const { return state; }

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;

 protected:
  virtual void FindTargets() {}
  virtual void OnSlowMoStart() { OnSlowMotion.RaiseGuarded(true); }
  virtual void OnSlowMoEnd() { OnSlowMotion.RaiseGuarded(false); }
  void Interpolate();

 private:
  void UpdateState();
  void UpdateTime();
  void OnPreCullCamera(Camera* camera);
  void OnPostRenderCamera(Camera* camera);

  bool inSlowMo = false;
  bool isReplayShown = false;  // between the main camera's two calls
  SlowMotionEffectState state = SlowMotionEffectState::None;
  Ease attackEasing = Ease::OutCubic, decayEasing = Ease::InExpo;
  float targetTimeScale = 1;
  // Game time: what the replay shows, and when the phases begin.
  double modifiedTime = 0;
  double attackTimestamp = 0, sustainTimestamp = 0, decayTimestamp = 0, endTimestamp = 0;
  Ref<Camera> mainCam;
};

// Its targets are what the NetworkTransform on or above it shares.
class SlowMotionEffectNetworked : public SlowMotionEffect {
  DESCRIBED(SlowMotionEffectNetworked, SlowMotionEffect)

 protected:
  void FindTargets() override;
};

}  // namespace game
