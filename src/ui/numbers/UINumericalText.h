/*
 * Joins a label to a number format: SetValue leads to UpdateText, which stores the number and
 * writes it, and subclasses can override either step.
 */
#pragma once

#include "engine/world/Component.h"
#include "ui/localization/LocalizedText.h"
#include "ui/numbers/FormattedNumber.h"

namespace game {

// A label that shows a number.
class UINumericalText : public Component {
  DESCRIBED(UINumericalText, Component)

 public:
  FIELD(text, Ref<LocalizedText>);
  FIELD(formatedValue, FormattedNumber);

  virtual float Value() const { return m_Value; }
  virtual void SetValue(float value) { UpdateText(value); }
  virtual void UpdateText(float value);

 private:
  // As given, before formatedValue clamps or rounds it.
  float m_Value = 0;
};

}  // namespace game
