/*
 * Numbers a character's states of health, one byte for each.
 */
#pragma once

#include "engine/base/Names.h"

namespace game {

enum class HealthState : uint8_t { Healthy = 0, Unconscious = 1, Dead = 2 };
ENUM_NAMES(HealthState, Healthy, Unconscious, Dead)

}  // namespace game
