#include "engine/audio/AudioMixer.h"

namespace engine {

REGISTER(AudioMixer);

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
    if (decibels) gain *= *decibels > -80 ? std::pow(10.0f, *decibels / 20) : 0;
    if (name == master) break;
  }
  return gain;
}

}  // namespace engine
