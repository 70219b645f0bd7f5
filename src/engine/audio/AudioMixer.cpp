/*
 * Works out how loud a named volume is from the master's decibels, its own and a passing dip.
 * Values set at run time lie over those of content, so removing one uncovers content's again.
 */
#include "engine/audio/AudioMixer.h"

#include "engine/world/Clock.h"

namespace engine {

REGISTER(AudioMixer);

namespace {
constexpr double kStepBack = 0.06, kReturn = 0.5;  // seconds
}

bool AudioMixer::SetFloat(const Text& name, float decibels) {
  if (!volumes.Contains(name)) return false;
  m_Set.Set(name, decibels);
  return true;
}

bool AudioMixer::ClearFloat(const Text& name) {
  m_Set.Remove(name);
  return volumes.Contains(name);
}

float AudioMixer::Gain(const Text& name) const {
  float gain = 1;
  for (const Text* each : {&master, &name}) {
    const float* set = m_Set.Find(*each);
    const float* decibels = set ? set : volumes.Find(*each);
    // -20 decibels give 0.1; -80 and less are silence.
    if (decibels) gain *= *decibels > -80 ? std::pow(10.0f, *decibels / 20) : 0;
    if (name == master) break;
  }
  if (name == m_Step.name) gain *= std::pow(10.0f, m_Step.Depth(Clock::Real()) * m_Step.decibels / 20);
  return gain;
}

float AudioMixer::Step::Depth(double now) const {
  // The smaller ramp rules: 0.25 seconds before the end the depth is 0.5, so a dip of -12 decibels
  // counts as -6.
  return Clamp01(float(std::min((now - from) / kStepBack, (until - now) / kReturn)));
}

void AudioMixer::StepBack(const Text& name, float decibels, double seconds) {
  double now = Clock::Real();
  float depth = name == m_Step.name ? m_Step.Depth(now) : 0;  // one that is still back goes on from there
  // Dating the start back makes the ramp begin at the present depth: at 0.5 it starts 0.03 seconds
  // ago.
  m_Step = {name, decibels, now - depth * kStepBack, now + seconds + kReturn};
}

}  // namespace engine
