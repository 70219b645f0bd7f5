#pragma once

#include "engine/base/Event.h"
#include "engine/base/Map.h"
#include "foundation/core/Engine.h"

namespace game {

// A number on which several effects have their say, each with a factor under its own name.
//   hero->WalkSpeedMultiplier.Set("SlowField", 0.5f);
class StackedFloatDictionary {
 public:
  explicit StackedFloatDictionary(float startValue = 1) : m_StartValue(startValue), m_Value(startValue) {}

  Event<float> OnValueChanged;

  float Value() const { return m_Value; }
  void Set(const Text& key, float value) {
    m_Values.Set(key, value);
    Recompute();
  }
  void Remove(const Text& key) {
    m_Values.Remove(key);
    Recompute();
  }

 private:
  void Recompute() {
    float product = m_StartValue;
    for (const auto& [key, factor] : m_Values) product *= factor;
    if (product == m_Value) return;
    m_Value = product;
    OnValueChanged.Raise(product);
  }

  Map<Text, float> m_Values;
  float m_StartValue, m_Value;
};

}  // namespace game
