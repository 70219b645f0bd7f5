/*
 * Answers in seconds from counters of whole microseconds that belong to the current world. Nothing
 * here advances them; inside a physics step game time comes from `stepped` and kStep, while real
 * time reads the same in and out of one. Driven worlds build their calendar from the real-time
 * counter instead of the system's clock.
 */
#include <algorithm>
#include <chrono>
#include <cmath>

#include "engine/base/PerWorld.h"
#include "engine/world/ClockState.h"
#include "engine/world/TimeZone.h"
#include "engine/world/WorldSettings.h"

namespace engine {
namespace {

constexpr double kMicro = 1e-6;

// The gap left shrinks by the same factor each sixtieth of a second: 0.2 over two of them gives 1
// - 0.8 * 0.8 = 0.36.
float ShareIn(float seconds, float eachFrame) {
  return 1 - std::pow(1 - std::clamp(eachFrame, 0.f, 1.f), seconds * 60);
}

}  // namespace

Clock::State& Clock::Current() {
  static PerWorld<State> state;
  return *state;
}

double Clock::Now() { return double(Current().inStep ? Current().stepped : Current().now) * kMicro; }
float Clock::Delta() { return Current().inStep ? float(kStep) : float(double(Current().delta) * kMicro); }
double Clock::Real() { return double(Current().real) * kMicro; }
float Clock::RealDelta() { return float(double(Current().realDelta) * kMicro); }
float Clock::Share(float eachFrame) { return ShareIn(Delta(), eachFrame); }
float Clock::RealShare(float eachFrame) { return ShareIn(RealDelta(), eachFrame); }
double Clock::SinceSceneLoaded() { return Now() - double(Current().sceneLoaded) * kMicro; }
void Clock::MarkSceneLoaded() { Current().sceneLoaded = Current().now; }

int Clock::Frames() { return Current().frames; }
int Clock::Steps() { return Current().steps; }
bool Clock::InStep() { return Current().inStep; }
float Clock::Scale() { return Current().scale; }
// NaN and infinity become 1, negative scales 0.
void Clock::SetScale(float scale) { Current().scale = std::isfinite(scale) ? std::max(scale, 0.0f) : 1; }
int Clock::FrameRate() { return Current().frameRate; }
void Clock::SetFrameRate(int rate) { Current().frameRate = rate; }

int64_t Clock::UtcMs() {
  if (WorldSettings::Current->driven) return Current().drivenUtcMs + Current().real / 1000;
  using namespace std::chrono;
  return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

int64_t Clock::LocalOffsetMs() {
  return WorldSettings::Current->driven ? Current().localOffsetMs : TimeZone::OffsetMsAt(UtcMs());
}

void Clock::SetUtc(int64_t ms, int64_t localOffsetMs) {
  // Less the milliseconds already run, as UtcMs adds them again: 5 s in, 5000 go off here and come
  // back there.
  Current().drivenUtcMs = ms - Current().real / 1000;
  Current().localOffsetMs = localOffsetMs;
}

}  // namespace engine
