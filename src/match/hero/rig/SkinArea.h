/*
 * Bit flags for the parts of a body that a skin can cover, with operators to join and invert them:
 * Head | Eyes is 6.
 */
#pragma once

#include "engine/base/Names.h"
#include "foundation/core/Flags.h"

namespace game {

enum class SkinArea : int {  // flags
  None = 0,
  // Has all bits set, even those that no area here names, so ~None equals it.
  All = -1,
  Head = 2,
  Eyes = 4,
  Mouth = 8,
  Chest = 16,
  Back = 32,
  Pelvis = 64,
  LeftHand = 128,
  RightHand = 256,
};
ENUM_NAMES(SkinArea, None, All, Head, Eyes, Mouth, Chest, Back, Pelvis, LeftHand, RightHand)
constexpr SkinArea operator|(SkinArea a, SkinArea b) { return SkinArea(int(a) | int(b)); }
constexpr SkinArea operator~(SkinArea a) { return SkinArea(~int(a)); }

}  // namespace game
