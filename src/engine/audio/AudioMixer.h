#pragma once

#include "engine/base/Described.h"
#include "engine/world/Asset.h"

namespace engine {

// Volumes in decibels that settings change by name. Each sound source names one; all follow the master.
class AudioMixer : public Asset {
  DESCRIBED(AudioMixer, Asset)

 public:
  bool SetFloat(const Text& name, float decibels);  // false for a name that content doesn't list
  bool ClearFloat(const Text& name);                // back to what content says
  float Gain(const Text& name) const;

 private:
  FIELD(master, Text) = "Master Volume";
  FIELD(volumes, Map<Text, float>);
  Map<Text, float> m_Set;
};

}  // namespace engine
