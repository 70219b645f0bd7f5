#pragma once

#include "ui/numbers/UINumericalTextTweener.h"
#include "ui/widgets/MathOperation.h"

namespace engine {
class Image;
}

namespace game {

// A bar that counts.
class UIFilledImage : public UINumericalTextTweener {
  DESCRIBED(UIFilledImage, UINumericalTextTweener)

 public:
  FIELD(mathOperation, MathOperation) = MathOperation::None;  // on each value that it is given
  FIELD(m_Image, Ref<Image>);
  FIELD(onMinValueReached, WiredEvent);
  FIELD(onMaxValueReached, WiredEvent);

  float MinValue() const { return m_MinValue; }
  float MaxValue() const { return m_MaxValue; }
  void SetMinValue(float value);
  void SetMaxValue(float value);

  using UINumericalTextTweener::SetValue;
  void SetValue(float value) override;  // the bar follows at the next update

 protected:
  void OnValueUpdated() override;

 private:
  FIELD(m_MinValue, float) = 0;
  FIELD(m_MaxValue, float) = 1;
};

}  // namespace game
