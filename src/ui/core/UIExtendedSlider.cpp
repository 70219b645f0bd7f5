/*
 * Turns each change of the slider into text and end events, and sets the slider at once or by a
 * tween.
 */
#include "ui/core/UIExtendedSlider.h"

#include "engine/canvas/Slider.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(UIExtendedSlider);

void UIExtendedSlider::OnCreate() {
  if (!slider) slider = Get<Slider>();
  slider->OnChanged.Add(this, &UIExtendedSlider::OnValueChanged);
  // Writes the starting value, before any change has been reported.
  OnValueChanged(slider->Value());
}

void UIExtendedSlider::OnValueChanged(float value) {
  float min = slider->Min(), max = slider->Max();
  if (display_value) {
    const Text& text = formatedValue.UpdateValue(Execute(mathOperation, value, min, max));
    display_value->SetTextValue(LocalizationOrder::FixOrder(text));
  }
  if (Approximately(value, max)) onMaxValueReached.Raise();
  if (Approximately(value, min)) onMinValueReached.Raise();
}

void UIExtendedSlider::SetValue(float value) {
  // A running tween would overwrite the new value.
  m_Tweener.Kill();
  slider->SetValue(value);
}

void UIExtendedSlider::Tween(float to) {
  m_Tweener.Kill();
  float range = std::abs(slider->Max() - slider->Min());
  // Without a range the division below has no meaning.
  if (range == 0) return slider->SetValue(to);
  // Time follows distance: from 2 to 7 on a 0 to 10 slider takes half of tweenDuration.
  float duration = tweenDuration * std::abs(to - slider->Value()) / range;
  m_Tweener = Tweens::Value(slider.Get(), &Slider::Value, &Slider::SetValue, to, duration).Ease(tweenEase);
  m_Tweener.Restart();
}

}  // namespace game
