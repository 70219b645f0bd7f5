/*
 * Sways an object's local position and angles around those it had when created, each axis between
 * its own two bounds. The sway is worked out anew from the clock and never added up, so skipped
 * frames cause no drift.
 */
#include "match/presentation/decoration/TransformWithPerlinNoise.h"

#include "engine/base/Noise.h"
#include "engine/world/Clock.h"
#include "engine/world/Random.h"
#include "engine/world/Transform.h"

namespace game {

REGISTER(TransformWithPerlinNoise);

namespace {

// Each axis reads the noise along a line of its own.
struct NoiseLines {
  Vector3 x, y;
};
constexpr NoiseLines kPositionLines{{0, 2.57f, 5.62f}, {1.37f, 4.11f, 6.84f}};
constexpr NoiseLines kRotationLines{{0, 2.75f, 5.26f}, {1.73f, 4.11f, 6.48f}};

// With bounds of -1 and 3, a noise value of 0.25 gives 0.
Vector3 Sway(Vector3 min, Vector3 max, float time, const NoiseLines& lines) {
  Vector3 sway;
  for (int axis = 0; axis < 3; ++axis)
    sway[axis] = Lerp(min[axis], max[axis], Noise(time + lines.x[axis], time + lines.y[axis]));
  return sway;
}

}  // namespace

void TransformWithPerlinNoise::OnCreate() {
  initialPos = GetTransform()->LocalPosition();
  initialRot = GetTransform()->LocalEulerAngles();
  // Lets copies created together sway out of step.
  timeOffset = Random::Float(0, 10);
}

void TransformWithPerlinNoise::OnEachFrame() {
  // At a rate of 3 it moves in every third frame. Below 1 it stays still, which also keeps zero
  // out of the modulo.
  if (updateRate < 1 || Clock::Frames() % updateRate != 0) return;
  const float time = float(Clock::Now()) + timeOffset;
  Transform& place = *GetTransform();
  place.SetLocalPosition(initialPos + Sway(minPosition, maxPosition, time * positionNoiseFreaquency, kPositionLines));
  place.SetLocalEulerAngles(initialRot +
                            Sway(minRotation, maxRotation, time * rotationNoiseFreaquency, kRotationLines));
}

}  // namespace game
