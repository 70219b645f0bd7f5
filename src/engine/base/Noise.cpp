#include "engine/base/Noise.h"

#include <cmath>

#include "engine/base/Numbers.h"

#define STB_PERLIN_IMPLEMENTATION
#include <stb/stb_perlin.h>

namespace engine {

float Noise(float x, float y) {
  // The pattern repeats after 256. Larger numbers overflow the library's whole numbers.
  x = std::fmod(x, 256.0f);
  y = std::fmod(y, 256.0f);
  if (!std::isfinite(x + y)) return 0.5f;
  return Clamp01(0.5f + 0.5f * stb_perlin_noise3(x, y, 0, 0, 0, 0));
}

}  // namespace engine
