/*
 * Scales a transform up, holds it and brings it back, by comparing the clock with four moments.
 * Play fixes these once, and Update only reads them, so uneven frames don't change the total
 * length.
 */
#include "match/hero/rig/YoyoScaleTween.h"

#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"

namespace game {

REGISTER(YoyoScaleTweenPreset);

void YoyoScaleTween::Play(float attackDuration, float sustainDuration, float decayDuration, float prependInterval) {
  isPlaying = true;
  attack = Clock::Now() + prependInterval;
  // At time 10 with durations 0.1, 0.2 and 0.3 and no delay, these become 10.1, 10.3 and 10.6.
  sustain = attack + attackDuration;
  decay = sustain + sustainDuration;
  finish = decay + decayDuration;
}

void YoyoScaleTween::Play(const YoyoScaleTweenPreset& preset) {
  toScale = preset.toScale;
  Play(preset.attackDuration, preset.sustainDuration, preset.decayDuration, preset.prependInterval);
}

void YoyoScaleTween::Update(Transform& transform) {
  if (!isPlaying) return;
  double now = Clock::Now();
  auto blend = [&](double from, double to) {
    return Lerp(fromScale, toScale, float(Tools::InverseLerp(from, to, now)));
  };
  if (now < sustain) return transform.SetLocalScale(blend(attack, sustain));
  if (now < decay) return transform.SetLocalScale(toScale);
  // The last call still writes fromScale, so no remainder of the growth stays.
  isPlaying = now < finish;
  // The ends are swapped to run the blend backwards, from toScale to fromScale.
  transform.SetLocalScale(isPlaying ? blend(finish, decay) : fromScale);
}

}  // namespace game
