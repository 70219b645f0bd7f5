#pragma once

#include "engine/base/Described.h"
#include "engine/base/Vector3.h"
#include "engine/world/Transform.h"
#include "foundation/core/Engine.h"

namespace game {

struct YoyoScaleTweenPreset {  // in seconds
  DESCRIBED(YoyoScaleTweenPreset)
  FIELD(toScale, Vector3);
  FIELD(attackDuration, float) = 0;
  FIELD(sustainDuration, float) = 0;
  FIELD(decayDuration, float) = 0;
  FIELD(prependInterval, float) = 0;

  YoyoScaleTweenPreset() = default;
  YoyoScaleTweenPreset(float scale, float attack, float sustain, float decay, float delay)
      : toScale(scale),
        attackDuration(attack),
        sustainDuration(sustain),
        decayDuration(decay),
        prependInterval(delay) {}
};

// Lets something grow for a moment: a fist that strikes.
class YoyoScaleTween {
 public:
  explicit YoyoScaleTween(Vector3 fromScale = Vector3(1)) : fromScale(fromScale) {}

  bool isPlaying = false;
  Vector3 fromScale, toScale{2, 2, 2};

  void Play(float attackDuration, float sustainDuration, float decayDuration, float prependInterval = 0);  // anew
  void Play(const YoyoScaleTweenPreset& preset);
  void Update(Transform& transform);  // each frame

 private:
  double attack = 0, sustain = 0, decay = 0, finish = 0;  // game time: it rises, stays, falls, is over
};

}  // namespace game
