#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

class FPSTracker : public Component {
  DESCRIBED(FPSTracker, Component)

 public:
  float CurrentFPS() const { return m_currentFps; }
  float AverageFPS() const { return m_avgFps; }  // climbs from 0 until all samples are there
  float MinFPS() const { return m_Min.value; }   // of the last seconds, as the next one
  float MaxFPS() const { return m_Max.value; }
  int SampleCount() const { return int(m_Samples.size()); }

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  struct Extreme {
    float value = 0, age = 0;
  };
  template <class Beats>
  void Update(Extreme& extreme, Beats beats) const;

  FIELD(m_averageSamples, int) = 64;       // frames; rounded up to a power of two
  FIELD(m_timeToResetMinMaxFps, int) = 2;  // s without a new extreme; 0: never

  float m_currentFps = 0, m_avgFps = 0;
  Extreme m_Min, m_Max;
  std::vector<float> m_Samples;
  size_t m_Next = 0;
};

}  // namespace game
