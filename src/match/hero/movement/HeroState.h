/*
 * Names the six conditions a hero can be in and its two sides, and mirrors a side to its opposite.
 */
#pragma once

#include "engine/base/Names.h"

namespace game {

enum class HeroState : int { Stand = 0, Walk = 1, Jump = 2, Fall = 3, Unconscious = 4, Dead = 5 };
ENUM_NAMES(HeroState, Stand, Walk, Jump, Fall, Unconscious, Dead)

enum class Side : int { Left = 0, Right = 1 };
ENUM_NAMES(Side, Left, Right)
constexpr Side Other(Side side) { return side == Side::Left ? Side::Right : Side::Left; }

}  // namespace game
