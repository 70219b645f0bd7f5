#pragma once

#include "engine/base/FunctionRef.h"
#include "models/MinMax.h"

// Where a prize wheel stops. All in degrees: slot i of n is at the pointer around an angle of 360 i / n.
namespace game::WheelStop {

MinMaxFloat BoundsOf(int slot, int count);
int SlotAt(float angle, int count);
float Repeat360(float value, float min, float max);
float ShortTurn(float degrees);  // from -180 to 180

// The two differ after a near miss.
struct Aim {
  float stopRotation, finalRotation;
};
// In the target, or in one of the empty slots that follow it by `step`; `margin` is the share kept from the borders.
Aim Choose(int target, int count, int step, float margin, FunctionRef<bool(int)> isEmpty);

float Landing(float angle, float stopRotation);  // the nearest angle that shows the same as the stop

// Where the move after a near miss ends that begins at `end`.
enum class SecondMove { Onwards, Upwards };
float After(float end, Aim aim, float velocity, SecondMove move);

}  // namespace game::WheelStop
