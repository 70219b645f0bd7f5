#pragma once

#include "engine/base/Described.h"
#include "engine/base/Format.h"
#include "engine/world/Random.h"
#include "foundation/core/Engine.h"

namespace game {

// A number from a range, drawn at the first look and kept until the next Refresh.
class RandomValue {
  DESCRIBED(RandomValue)

 public:
  RandomValue() = default;
  RandomValue(float minimum, float maximum) : min(minimum), max(maximum), m_value(minimum) {}

  FIELD(min, float) = 0;
  FIELD(max, float) = 0;
  FIELD(singleValue, bool) = false;  // always `min`

  float Value() {
    if (!inited) Refresh();
    inited = true;
    return singleValue ? min : m_value;
  }
  float Refresh() { return m_value = singleValue ? min : Random::Float(min, max); }
  operator float() { return Value(); }
  Text ToString() { return NumberText(Value()); }

 private:
  float m_value = 0;
  bool inited = false;
};

}  // namespace game
