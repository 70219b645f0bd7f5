/*
 * Moves the shown number over time with one tween, which is built when first needed and then
 * reused.
 */
#include "ui/numbers/UINumericalTextTweener.h"

namespace game {

REGISTER(UINumericalTextTweener);

void UINumericalTextTweener::Initialize() {
  // The ease and duration are read just once, so later changes to them don't reach a tween already
  // built.
  if (m_Tweener || ease == Ease::Unset) return;
  m_Tweener = Tweens::Value(
                  this, [](UINumericalTextTweener& text) { return text.Value(); },
                  [](UINumericalTextTweener& text, float value) { text.SetValue(value); }, 0, duration)
                  .Delay(delay)
                  .Ease(ease)
                  .OnUpdate(this, &UINumericalTextTweener::OnValueUpdated)
                  .OnDone(this, &UINumericalTextTweener::OnTweenCompleted);
}

void UINumericalTextTweener::SetValue(float value, bool rewind) {
  Initialize();
  if (rewind) m_Tweener.Rewind();
  SetValue(value);
  OnValueUpdated();
}

void UINumericalTextTweener::Tween(float startValue, float endValue, float startDelay, const Callback<>& onComplete) {
  Initialize();
  if (!m_Tweener) return SetValue(endValue, false);
  // Storing the start first makes Value() give it, so the test below finds out whether the end is
  // practically the same: 5 to 5.005 jumps, 5 to 6 counts.
  UpdateText(startValue);
  m_Tweener.SetDelay(startDelay).SetFrom(startValue).SetTo(endValue);
  onCompleteCallback = onComplete;
  if (std::abs(Value() - startValue) <= 0.01f && std::abs(Value() - endValue) <= 0.01f) {
    m_Tweener.Pause();
    SetValue(endValue);
  } else {
    m_Tweener.Restart();
    Guard(Name(), [&] { onTweenStarted.Raise(); });
  }
}

void UINumericalTextTweener::OnTweenCompleted() {
  // The field is emptied before the call, so a callback may start another Tween with a callback of
  // its own.
  std::exchange(onCompleteCallback, {})();
  Guard(Name(), [&] { onTweenCompleted.Raise(); });
}

}  // namespace game
