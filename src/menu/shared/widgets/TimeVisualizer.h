#pragma once

#include "engine/base/Event.h"
#include "foundation/time/TaskContainer.h"
#include "ui/localization/LocalizedText.h"
#include "ui/numbers/FormattedNumber.h"

namespace game {

enum class TimeFlow { CountUp, CoundDown };
ENUM_NAMES(TimeFlow, CountUp, CoundDown)

// A label that counts down to a moment of the backend's clock, or up from one; also while it is hidden.
//   timer->SetTimerUtc(shelf.expire).StartTask();
class TimeVisualizer : public LocalizedTextMesh, public ITaskListener {
  DESCRIBED(TimeVisualizer, LocalizedTextMesh)

 public:
  FIELD(updateRate, float) = 1;
  FIELD(formattedNumber, FormattedNumber);
  FIELD(timeFlow, TimeFlow) = TimeFlow::CountUp;
  Event<> OnStopped;  // once for each start: at the count-down's end, or at StopTask

  TimeVisualizer& SetTimer(int seconds);
  TimeVisualizer& SetTimerUtc(double utc) { return Set(TimeFlow::CoundDown, utc); }
  TimeVisualizer& SetStopwatch();
  TimeVisualizer& SetStopwatchUtc(double utc) { return Set(TimeFlow::CountUp, utc); }
  double UtcTime() const { return m_UtcTime; }

  void StartTask();
  void StopTask();
  bool IsStarted() const { return m_IsStarted; }
  void TaskInvoke() override;

 private:
  TimeVisualizer& Set(TimeFlow flow, double utc);
  double SecondsSince() const;

  double m_UtcTime = 0;
  bool m_IsStarted = false;
};

}  // namespace game
