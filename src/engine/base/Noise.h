#pragma once

namespace engine {

// Smooth noise from 0 to 1, the same on every peer; 0.5 at whole numbers.
float Noise(float x, float y);

}  // namespace engine
