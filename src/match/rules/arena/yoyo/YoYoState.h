#pragma once

#include "engine/base/Names.h"

namespace game {

// Resting, going out, holding, coming back. Flags, so that a trigger can name several.
enum class YoYoState { Disabled = 0, Delay = 2, Attack = 4, Sustain = 8, Decay = 16 };
ENUM_NAMES(YoYoState, Disabled, Delay, Attack, Sustain, Decay)

}  // namespace game
