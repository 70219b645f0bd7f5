#pragma once

#include <optional>

#include "foundation/core/Engine.h"

namespace game {

// The clock of a stream's sender, as its messages tell it, and how late it is shown so that it runs evenly. In seconds.
class StreamClock {
 public:
  static constexpr float kPause = 0.25f;  // a longer silence is a rest or an outage, not the line's unevenness

  explicit StreamClock(int rate = 60) : m_Rate(rate) {}  // messages in a second

  // The low bits of its milliseconds. False for a message that a later one has overtaken, unless it always counts.
  bool Accept(uint16_t stamp, bool always = false);
  bool isMoving = false;  // as the last message said: the next one follows soon

  int64_t Tick() const { return m_Tick.value_or(0); }  // ms; of the last message
  double Received() const { return double(Tick()) / 1000; }
  double Interval() const { return m_Interval; }  // usually between two
  double Gap() const { return m_Gap; }            // before the last one, in such intervals
  double Silence() const;

  double Now() const;                // what it is there, but for the way
  double Shown(double delay) const;  // late by this, or by more where the line is uneven
  void Advance();                    // once a frame

 private:
  void Follow(double received);
  void Measure(double former, double between, bool isHeldUp);

  int m_Rate;
  std::optional<int64_t> m_Tick;
  double m_Accepted = 0;  // by the local clock
  double m_TrustAt = 0;   // likewise: before it, late messages say nothing of the line
  double m_Interval = 0, m_Gap = 0;

  double m_Now = 0;    // when the last message came
  int m_Messages = 0;  // up to a second's

  // Beside the local clock.
  double m_Offset = 0;      // Now, evened out
  double m_SureOffset = 0;  // so late that the next message has nearly always come, evened out
  double m_SureGoal = 0;
};

}  // namespace game
