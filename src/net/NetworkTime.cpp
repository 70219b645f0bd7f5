/*
 * Estimates the host's clock on a client. Start sets the offset at once; OnAnswer then picks a
 * target from the latest answers, and Advance moves the shown offset towards it frame by frame.
 * While the server is active, offset and round trip count as 0.
 */
#include "net/NetworkTime.h"

#include "engine/base/ExponentialMovingAverage.h"
#include "engine/base/Fault.h"
#include "engine/base/Numbers.h"
#include "engine/base/PerWorld.h"
#include "engine/world/Clock.h"
#include "net/NetworkServer.h"

namespace net {
namespace {

constexpr int kWindow = 30;         // answers
constexpr double kMostSlew = 0.05;  // of the clock's speed
constexpr double kMostOff = 0.5;    // s; beyond it the time jumps
constexpr double kLatest = 1e10;    // s; no host has run so long

void Check(double time, double latest) {
  // Put as a negation so that NaN, which fails both comparisons, is refused as well.
  if (!(time >= 0 && time <= latest)) throw FormatFault("A time that is no time.");
}

}  // namespace

struct NetworkTime::State {
  struct Answer {
    double rtt, offset;
  };
  std::array<Answer, kWindow> answers;
  int count = 0;
  ExponentialMovingAverage rtt{kWindow};
  double offset = 0;  // of the host's clock to this one, as shown
  double target = 0;
};

NetworkTime::State& NetworkTime::Current() {
  static PerWorld<State> state;
  return *state;
}

double NetworkTime::LocalTime() { return Clock::Real(); }
// The small addition keeps a product just below a whole number from losing a millisecond.
uint64_t NetworkTime::LocalTimeMilliseconds() { return uint64_t(LocalTime() * 1000 + 1e-6); }
int64_t NetworkTime::LocalUtcNow() { return Clock::UtcMs(); }

double NetworkTime::Time() { return LocalTime() + (NetworkServer::IsActive() ? 0 : Current().offset); }
double NetworkTime::Rtt() { return NetworkServer::IsActive() ? 0 : Current().rtt.Value; }
int NetworkTime::GetAvgPing() { return int(RoundEven(Rtt() * 1000)); }

void NetworkTime::Start(double hostTime) {
  Check(hostTime, kLatest);
  Current() = {};
  Current().offset = Current().target = hostTime - LocalTime();
}

void NetworkTime::OnAnswer(double sent, double hostTime) {
  Check(sent, LocalTime());
  Check(hostTime, kLatest);
  State& state = Current();
  double rtt = ElapsedSince(sent);
  state.rtt.Add(rtt);
  // Sent at 10.0 and answered at 10.1 with host time 50.0: rtt is 0.1 and the offset 50.0 + 0.05 -
  // 10.1 = 39.95. From the 31st answer on, the oldest is overwritten.
  state.answers[size_t(state.count++ % kWindow)] = {rtt, hostTime + rtt / 2 - LocalTime()};
  auto end = state.answers.begin() + std::min(state.count, kWindow);
  // The quickest answer wins, since half of its rtt bounds the error of its offset.
  state.target = std::min_element(state.answers.begin(), end, [](auto& a, auto& b) { return a.rtt < b.rtt; })->offset;
}

void NetworkTime::Advance() {
  State& state = Current();
  double off = state.target - state.offset, elapsed = Clock::RealDelta();
  // For a frame of 0.02 s, an error of 0.1 is corrected by 0.001 and one of +2 at once. One of -2
  // is cut to -0.02, just what the clock gained, so the time never runs backwards.
  double most = std::abs(off) > kMostOff ? std::abs(off) : kMostSlew * elapsed;
  state.offset += std::clamp(off, -std::min(most, elapsed), most);  // far ahead, it stands still
}

}  // namespace net
