/*
 * Holds the times, easings and time scale of a slow motion, with defaults that stand until
 * something sets other values.
 */
#pragma once

#include "engine/base/Described.h"
#include "engine/motion/Ease.h"
#include "foundation/core/Engine.h"

namespace game {

struct SlowMotionSettings {
  DESCRIBED(SlowMotionSettings)
  FIELD(attackEasing, Ease) = Ease::OutCubic;
  FIELD(attackTime, float) = 0.1f;  // seconds, as the other two
  FIELD(sustainTime, float) = 0.5f;
  FIELD(decayEasing, Ease) = Ease::InExpo;
  FIELD(decayTime, float) = 0.5f;
  FIELD(slowedTimeScale, float) = 0.1f;

  // Overwrites each field of the target, so none of its earlier values remain.
  void CopyTo(SlowMotionSettings& target) const { target = *this; }
};

}  // namespace game
