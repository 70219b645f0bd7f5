/*
 * Measures scaled game time from a start stamp and shows what has passed or what is left, until
 * the duration is reached.
 */
#include "ui/numbers/UITimerText.h"

#include "engine/world/Clock.h"

namespace game {

REGISTER(UITimerText);

void UITimerText::Begin(Timekeeper newTimekeeper, float newTimeScale, float newDuration,
                        const Callback<>& newOnComplete) {
  timekeeper = newTimekeeper;
  timeScale = newTimeScale;
  duration = newDuration;
  onComplete = newOnComplete;
  startTimestamp = Clock::Now();
  m_State = TimerState::Active;
}

float UITimerText::Elapsed() const {
  // At a timeScale of 2, 5 seconds of the clock count as 10.
  return m_State == TimerState::Active ? float((Clock::Now() - startTimestamp) * timeScale) : 0;
}

void UITimerText::Tick() {
  if (m_State != TimerState::Active) return;
  float elapsed = Elapsed();
  UpdateText(timekeeper == Timekeeper::Timer ? duration - elapsed : elapsed);
  // The last value is written before Finish, since Stop may clear the text.
  if (elapsed >= duration) Finish();
}

void UITimerText::Finish() {
  onComplete();
  Stop();
}

void UITimerText::Stop() {
  // Dropping the callback keeps a later Finish from calling it again.
  onComplete = {};
  m_State = TimerState::Idle;
  if (clearOnComplete && text) text->SetTextValue("");
}

}  // namespace game
