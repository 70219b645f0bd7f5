#pragma once

#include "engine/world/Random.h"
#include "foundation/core/Tools.h"

namespace game {

// Random numbers for any thread. Those of a world and its jobs follow from the world's seed.
struct RandomGenerator {
  static RandomStream& Local() { return Random::Stream(); }
  static int Range(int min, int max) { return Local().Int(min, max); }  // max is left out, but for equal bounds
  static float Range(float min, float max) { return Lerp(min, max, float(Local().Unit())); }
  static Text RandomString(int length, std::string_view chars) { return Tools::GenerateRandomString(length, chars); }
};

}  // namespace game
