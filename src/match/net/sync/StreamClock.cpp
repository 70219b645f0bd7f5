#include "match/net/sync/StreamClock.h"

#include "engine/world/Clock.h"
#include "net/NetworkTime.h"

namespace game {
namespace {

using net::NetworkTime;

constexpr double kCorrection = 0.2;  // s in a second
constexpr double kSnap = 1;          // s; what is farther off jumps
constexpr double kHeldUp = 1;        // s after a hole in the line, when messages come that it has held up

double Step(double from, double to) {
  double most = kCorrection * Clock::RealDelta();
  return std::abs(to - from) > kSnap ? to - from : std::clamp(to - from, -most, most);
}

}  // namespace

double StreamClock::Silence() const { return NetworkTime::ElapsedSince(m_Accepted); }
double StreamClock::Now() const { return m_Now + Silence(); }

bool StreamClock::Accept(uint16_t stamp, bool always) {
  auto expected = int64_t((m_Tick ? Received() + Silence() : NetworkTime::Time()) * 1000);
  int64_t tick = expected + int16_t(stamp - uint16_t(expected));  // the nearest that ends so
  if (m_Tick && tick <= *m_Tick && !always) return false;
  double received = double(tick) / 1000;
  const double now = NetworkTime::LocalTime();
  // One hole after the other is a slow line.
  if (m_Tick && Silence() > kPause && now > m_TrustAt + kHeldUp) m_TrustAt = now + kHeldUp;
  const bool isHeldUp = now < m_TrustAt && received < Now();
  m_Gap = 0;
  if (isMoving && received > Received()) Measure(Received(), received - Received(), isHeldUp);
  Follow(isHeldUp ? Now() : received);
  m_Tick = tick;
  return true;
}

void StreamClock::Follow(double received) {
  double now = Now();
  bool isNew = m_Messages < m_Rate;
  if (isNew) ++m_Messages;
  m_Now = isNew ? received : now + Step(now, received);
  m_Accepted = NetworkTime::LocalTime();
  if (!m_Tick) m_Offset = m_SureOffset = m_SureGoal = received - m_Accepted;
}

void StreamClock::Measure(double former, double between, bool isHeldUp) {
  if (m_Interval == 0) m_Interval = between;
  m_Gap = between / m_Interval;
  if (between > kPause || isHeldUp) return;
  m_Interval += (between - m_Interval) * (between < m_Interval ? 0.5 : 0.02);  // most gaps are lost messages
  // Down at once, up within a few seconds.
  double sure = former - NetworkTime::LocalTime();
  m_SureGoal += std::min(sure - m_SureGoal, (sure - m_SureGoal) * between * 0.4);
}

void StreamClock::Advance() {
  m_Offset += Step(m_Offset, Now() - NetworkTime::LocalTime());
  m_SureOffset += Step(m_SureOffset, m_SureGoal);
}

double StreamClock::Shown(double delay) const {
  return NetworkTime::LocalTime() + std::min(m_Offset - delay, m_SureOffset);
}

}  // namespace game
