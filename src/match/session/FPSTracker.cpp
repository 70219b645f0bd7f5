/*
 * Turns each frame's real duration into a rate, averages the latest ones in a ring, and tracks a
 * lowest and a highest that expire.
 */
#include "match/session/FPSTracker.h"

#include <bit>
#include <numeric>

#include "engine/world/Clock.h"

namespace game {

REGISTER(FPSTracker);

// At least one sample, so the modulo never divides by zero; 100 becomes 128.
void FPSTracker::OnCreate() { m_Samples.assign(std::bit_ceil(uint32_t(std::max(m_averageSamples, 1))), 0); }

void FPSTracker::OnEachFrame() {
  m_currentFps = 1 / Clock::RealDelta();
  m_Samples[m_Next++ % m_Samples.size()] = m_currentFps;
  m_avgFps = std::accumulate(m_Samples.begin(), m_Samples.end(), 0.0f) / float(m_Samples.size());
  Update(m_Min, std::less());
  Update(m_Max, std::greater());
}

template <class Beats>
void FPSTracker::Update(Extreme& extreme, Beats beats) const {
  extreme.age += Clock::RealDelta();
  bool isOld = m_timeToResetMinMaxFps >= 1 && extreme.age > float(m_timeToResetMinMaxFps);
  // A value of 0 means none yet; replacing it restarts the age at 0.
  if (isOld || extreme.value <= 0 || beats(m_currentFps, extreme.value)) extreme = {.value = m_currentFps};
}

}  // namespace game
