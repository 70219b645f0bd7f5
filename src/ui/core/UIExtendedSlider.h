#pragma once

#include "engine/motion/Tween.h"
#include "engine/world/Component.h"
#include "ui/numbers/FormattedNumber.h"
#include "ui/widgets/MathOperation.h"

namespace engine {
class Slider;
}

namespace game {

class LocalizedText;

// A slider that writes its value down, and runs to a new one.
class UIExtendedSlider : public Component {
  DESCRIBED(UIExtendedSlider, Component)

 public:
  FIELD(slider, Ref<Slider>);  // its own object's, unless content names one
  FIELD(display_value, Ref<LocalizedText>);
  FIELD(tweenDuration, float) = 2;  // from one end to the other
  FIELD(tweenEase, Ease) = Ease::OutSine;
  FIELD(formatedValue, FormattedNumber);
  FIELD(mathOperation, MathOperation) = MathOperation::None;
  Event<> onMinValueReached, onMaxValueReached;

  CALLABLE(SetValue, float) void SetValue(float value);  // at once
  CALLABLE(Tween, float) void Tween(float to);
  const engine::Tween& Tweener() const { return m_Tweener; }

  void OnCreate() override;
  void OnDestroying() override { m_Tweener.Kill(); }

 private:
  void OnValueChanged(float value);

  engine::Tween m_Tweener;
};

}  // namespace game
