#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// The base of the game's components that are neither singletons nor registered by type.
using AutorefMono = Component;

}  // namespace game
