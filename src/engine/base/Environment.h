#pragma once

#include <cstdlib>

#include "engine/base/Text.h"

namespace engine {

// A variable of the program's environment; absent when it isn't set.
inline Text Environment(const char* name) { return std::getenv(name); }

}  // namespace engine
