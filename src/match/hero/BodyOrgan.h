/*
 * Names the parts of a simulated body and the two hands, with values that are single bits apart
 * from None.
 */
#pragma once

#include "engine/base/Names.h"

namespace game {

// The values double from 2 upwards, so a new member takes the next unused power of two.
enum class BodyOrgan : int {
  None = 0,
  Empty = 2,
  Pelvis = 4,
  LeftFemur = 8,
  LeftKnee = 16,
  LeftFoot = 32,
  RightFemur = 64,
  RightKnee = 128,
  RightFoot = 256,
  Middle = 512,
  Breast = 1024,
  Head = 2048,
  LeftShoulder = 4096,
  LeftArm = 8192,
  LeftHand = 16384,
  RightShoulder = 32768,
  RightArm = 65536,
  RightHand = 131072,
  Anchor = 262144,
  AnchorSphere = 524288,
};
// Repeats the members above, so the two lists have to change together.
ENUM_NAMES(BodyOrgan, None, Empty, Pelvis, LeftFemur, LeftKnee, LeftFoot, RightFemur, RightKnee, RightFoot, Middle,
           Breast, Head, LeftShoulder, LeftArm, LeftHand, RightShoulder, RightArm, RightHand, Anchor, AnchorSphere)

enum class HandSide : int { None = 0, Left = 2, Right = 4 };  // flags
ENUM_NAMES(HandSide, None, Left, Right)

}  // namespace game
