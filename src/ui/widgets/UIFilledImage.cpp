/*
 * Keeps a counted value within two bounds and shows it as the filled share of an image.
 */
#include "ui/widgets/UIFilledImage.h"

#include "engine/canvas/Image.h"

namespace game {

REGISTER(UIFilledImage);

// The minimum can't pass the maximum: to go from 0..1 to 5..10, set the maximum first, or the
// minimum stops at 1.
void UIFilledImage::SetMinValue(float value) {
  m_MinValue = std::min(value, m_MaxValue);
  SetValue(Value());
}
void UIFilledImage::SetMaxValue(float value) {
  m_MaxValue = std::max(value, m_MinValue);
  SetValue(Value());
}

void UIFilledImage::SetValue(float value) {
  UINumericalTextTweener::SetValue(
      std::clamp(Execute(mathOperation, value, m_MinValue, m_MaxValue), m_MinValue, m_MaxValue));
}

void UIFilledImage::OnValueUpdated() {
  UINumericalTextTweener::OnValueUpdated();
  // Without an image the events are not raised either.
  if (!m_Image) return;
  m_Image->fillAmount = InverseLerp(m_MinValue, m_MaxValue, Value());
  if (Approximately(Value(), m_MaxValue)) onMaxValueReached.RaiseGuarded();
  if (Approximately(Value(), m_MinValue)) onMinValueReached.RaiseGuarded();
}

}  // namespace game
