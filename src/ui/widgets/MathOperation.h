#pragma once

#include "engine/base/Names.h"
#include "foundation/core/Engine.h"

namespace game {

// What a counter shows of a slider's or a picture's value.
enum class MathOperation { None, MaxMinusValue, MinPlusValue };
ENUM_NAMES(MathOperation, None, MaxMinusValue, MinPlusValue)

inline float Execute(MathOperation operation, float value, float minValue, float maxValue) {
  switch (operation) {
    case MathOperation::MaxMinusValue:
      return maxValue - value;
    case MathOperation::MinPlusValue:
      return minValue + value;
    default:
      return value;
  }
}

}  // namespace game
