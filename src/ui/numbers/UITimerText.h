#pragma once

#include "ui/numbers/UINumericalText.h"

namespace game {

enum class Timekeeper { Timer, Stopwatch };  // down to zero, or up from there
ENUM_NAMES(Timekeeper, Timer, Stopwatch)

enum class TimerState { Idle, Active, Paused };
ENUM_NAMES(TimerState, Idle, Active, Paused)

// Shows game time as it passes.
class UITimerText : public UINumericalText {
  DESCRIBED(UITimerText, UINumericalText)

 public:
  FIELD(defaultTimekeeper, Timekeeper) = Timekeeper::Timer;
  FIELD(defaultTimeScale, float) = 1;
  FIELD(clearOnComplete, bool) = true;  // the text

  void Begin(float duration, const Callback<>& onComplete = {}) { Begin(defaultTimekeeper, duration, onComplete); }
  void Begin(Timekeeper timekeeper, float duration, const Callback<>& onComplete = {}) {
    Begin(timekeeper, defaultTimeScale, duration, onComplete);
  }
  void Begin(Timekeeper timekeeper, float timeScale, float duration, const Callback<>& onComplete = {});
  void Finish();                                  // as if its time were over
  void Pause() { m_State = TimerState::Paused; }  // only a new beginning ends that
  void Stop();

  TimerState State() const { return m_State; }
  float Elapsed() const;

  void OnEachFrame() override { Tick(); }

 protected:
  virtual void Tick();

  double startTimestamp = 0;
  float duration = 0;

 private:
  TimerState m_State = TimerState::Idle;
  Timekeeper timekeeper = Timekeeper::Timer;
  float timeScale = 1;
  Callback<> onComplete;
};

}  // namespace game
