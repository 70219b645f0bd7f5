#pragma once

#include "foundation/core/Engine.h"

namespace game {

// "12,500", as the player's language writes it.
Text GroupedNumber(float value);

}  // namespace game
