#pragma once

namespace engine {}

// The game names the engine's classes without their namespace.
namespace game {
using namespace engine;
}
