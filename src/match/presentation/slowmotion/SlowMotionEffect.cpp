/*
 * Runs a clock of its own, modifiedTime, which falls behind game time, and shows the targets as
 * they were at that moment. SlowMotion sets the phases, OnEachFrame advances the clock, and the
 * two camera callbacks put the replayed poses in place for the main camera's draw and take them
 * away again.
 */
#include "match/presentation/slowmotion/SlowMotionEffect.h"

#include "engine/graphics/Camera.h"
#include "engine/world/Clock.h"
#include "match/net/Headless.h"
#include "match/net/sync/NetworkTransform.h"

namespace game {

REGISTER(SlowMotionEffect);
REGISTER(SlowMotionEffectNetworked);

namespace {

// How far a phase has come.
float Progress(Ease easing, double start, double end) {
  // A phase without length yields 0 before easing, which avoids a division by zero. From 10.0 to
  // 10.2, the time 10.1 yields 0.5.
  return Clamp01(Evaluate(easing, end > start ? Clamp01(float((Clock::Now() - start) / (end - start))) : 0));
}

}  // namespace

void SlowMotionEffect::OnCreate() {
  if (EndsOnHeadless(this)) return;
  FindTargets();
  MonoSpawnable::OnCreate();
}

void SlowMotionEffectNetworked::FindTargets() {
  targets.Clear();
  if (Ref<NetworkTransform> shared = GetInParents<NetworkTransform>())
    for (const auto& settings : shared->targets) targets.Add(SlowMotionTarget::Create(*settings));
}

void SlowMotionEffect::OnFirstFrame() {
  mainCam = Camera::MainOrAny();
  Camera::BeforeCulling->Add(this, &SlowMotionEffect::OnPreCullCamera);
  Camera::AfterDraw->Add(this, &SlowMotionEffect::OnPostRenderCamera);
}

// ---- Its clock

void SlowMotionEffect::SlowMotion(const SlowMotionSettings& settings) {
  if (targets.IsEmpty()) return;
  double now = Clock::Now();
  // A call during slow motion must not reset the replay clock, or the picture would jump to the
  // present.
  if (!inSlowMo) {
    attackTimestamp = modifiedTime = now;
    sustainTimestamp = now + settings.attackTime;
    attackEasing = settings.attackEasing;
    decayEasing = settings.decayEasing;
    for (SlowMotionTarget& target : targets) target.AddSnapshot(*target.trans, now, SlowMotionEffectState::None);
  }
  // The sustain can be extended but not cut: with a decay due at 10.5, a new one due at 10.4
  // changes nothing here.
  decayTimestamp = std::max(decayTimestamp, now + settings.attackTime + settings.sustainTime);
  endTimestamp = decayTimestamp + settings.decayTime;
  targetTimeScale = settings.slowedTimeScale;
  UpdateState();
}

void SlowMotionEffect::OnEachFrame() {
  if (inSlowMo) UpdateTime();
}

void SlowMotionEffect::UpdateState() {
  using enum SlowMotionEffectState;
  double now = Clock::Now();
  state = now < sustainTimestamp ? Attack : now < decayTimestamp ? Sustain : now < endTimestamp ? Decay : None;
  // The start and end hooks run only when the state passes from or to None.
  if (inSlowMo == (state != None)) return;
  inSlowMo = !inSlowMo;
  inSlowMo ? OnSlowMoStart() : OnSlowMoEnd();
}

void SlowMotionEffect::UpdateTime() {
  UpdateState();
  float slowed = state == SlowMotionEffectState::Attack ? Progress(attackEasing, attackTimestamp, sustainTimestamp) : 1;
  // Half-way into the attack, a target scale of 0.2 gives a speed of 0.6.
  modifiedTime += Clock::Delta() * Lerp(1.0f, targetTimeScale, slowed);
  if (state == SlowMotionEffectState::Decay)
    modifiedTime += (Clock::Now() - modifiedTime) * Clock::Share(Progress(decayEasing, decayTimestamp, endTimestamp));
}

// ---- In the picture only

void SlowMotionEffect::Interpolate() {
  for (SlowMotionTarget& target : targets) target.Interpolate(modifiedTime);
}

void SlowMotionEffect::OnPreCullCamera(Camera* camera) {
  if (!inSlowMo || mainCam != camera) return;
  for (SlowMotionTarget& target : targets) {
    // This must precede Interpolate, which overwrites the same transforms.
    target.KeepLivePose();
    target.AddSnapshot(*target.trans, Clock::Now(), state);
  }
  Interpolate();
  isReplayShown = true;
}

void SlowMotionEffect::OnPostRenderCamera(Camera*) {
  if (!std::exchange(isReplayShown, false)) return;
  for (SlowMotionTarget& target : targets) target.RestoreLivePose();
}

}  // namespace game
