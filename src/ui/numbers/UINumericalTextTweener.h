#pragma once

#include "engine/motion/Tween.h"
#include "engine/world/WiredEvent.h"
#include "ui/numbers/UINumericalText.h"

namespace game {

// Counts from one number to another.
class UINumericalTextTweener : public UINumericalText {
  DESCRIBED(UINumericalTextTweener, UINumericalText)

 public:
  FIELD(ease, Ease) = Ease::InOutSine;  // Unset: it jumps
  FIELD(duration, float) = 1;
  FIELD(delay, float) = 0;
  FIELD(onTweenStarted, WiredEvent);
  FIELD(onTweenCompleted, WiredEvent);

  // Nobody is called back where there is nothing to count.
  virtual void Tween(float endValue, const Callback<>& onComplete = {}) { Tween(Value(), endValue, onComplete); }
  virtual void Tween(float startValue, float endValue, const Callback<>& onComplete = {}) {
    Tween(startValue, endValue, delay, onComplete);
  }
  virtual void Tween(float startValue, float endValue, float startDelay, const Callback<>& onComplete = {});

  using UINumericalText::SetValue;
  void SetValue(float value, bool rewind);  // at once
  bool IsInitialized() const { return bool(m_Tweener); }
  const engine::Tween& Tweener() const { return m_Tweener; }

  void OnDestroying() override { m_Tweener.Kill(); }

 protected:
  virtual void OnValueUpdated() { UpdateText(Value()); }

 private:
  void Initialize();
  void OnTweenCompleted();

  engine::Tween m_Tweener;  // built at its first use
  Callback<> onCompleteCallback;
};

}  // namespace game
