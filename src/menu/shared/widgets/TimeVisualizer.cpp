/*
 * Shows the seconds between a stored moment and the server's clock as localized text. A setter
 * stores moment and direction; StartTask then draws once and registers a repeating task, whose
 * TaskInvoke redraws the label and, once a count-down is over, calls StopTask.
 */
#include "menu/shared/widgets/TimeVisualizer.h"

#include "foundation/time/TaskMaster.h"
#include "online/data/TesselTime.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

REGISTER(TimeVisualizer);

TimeVisualizer& TimeVisualizer::SetTimer(int seconds) {
  // The moment is in milliseconds: 90 s lie 90000 ahead.
  return SetTimerUtc(double(TesselTime::ServerUtc()) + seconds * 1000.0);
}
TimeVisualizer& TimeVisualizer::SetStopwatch() { return SetStopwatchUtc(double(TesselTime::ServerUtc())); }

TimeVisualizer& TimeVisualizer::Set(TimeFlow flow, double utc) {
  timeFlow = flow;
  m_UtcTime = utc;
  return *this;
}

void TimeVisualizer::StartTask() {
  TaskInvoke();
  TaskMaster::Inst()->Listeners.AddRepeating(this, updateRate, INT_MAX, 0, Id());
  m_IsStarted = true;
}

void TimeVisualizer::StopTask() {
  if (TaskMaster::HasInstance()) TaskMaster::Inst()->Listeners.Remove(Id());
  // The flag falls before the event, so a second StopTask raises nothing and a listener may start
  // anew.
  if (std::exchange(m_IsStarted, false)) OnStopped.RaiseGuarded();
}

double TimeVisualizer::SecondsSince() const { return (double(TesselTime::ServerUtc()) - m_UtcTime) / 1000; }

void TimeVisualizer::TaskInvoke() {
  if (timeFlow == TimeFlow::CoundDown && SecondsSince() >= 0) StopTask();  // a listener may set it anew
  double shown = timeFlow == TimeFlow::CoundDown ? -SecondsSince() : SecondsSince();
  SetTextValue(LocalizationOrder::FixOrder(formattedNumber.UpdateValue(float(shown))));
}

}  // namespace game
