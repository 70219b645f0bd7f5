#pragma once

#include "engine/base/Vector3.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Lets its object sway and turn about the pose in which it began. Offsets are local, turns in degrees.
class TransformWithPerlinNoise : public Component {
  DESCRIBED(TransformWithPerlinNoise, Component)

 public:
  FIELD(updateRate, int) = 1;  // it moves in one of so many frames
  FIELD(minPosition, Vector3);
  FIELD(maxPosition, Vector3);
  FIELD(positionNoiseFreaquency, float) = 1;
  FIELD(minRotation, Vector3);
  FIELD(maxRotation, Vector3);
  FIELD(rotationNoiseFreaquency, float) = 1;

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  Vector3 initialPos, initialRot;
  float timeOffset = 0;  // keeps copies out of step
};

}  // namespace game
