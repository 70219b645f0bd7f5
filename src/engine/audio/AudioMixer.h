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

  // Makes room for something: softer for so many seconds of real time, without a jump.
  void StepBack(const Text& name, float decibels, double seconds);

 private:
  FIELD(master, Text) = "Master Volume";
  FIELD(volumes, Map<Text, float>);
  Map<Text, float> m_Set;

  struct Step {
    Text name;
    float decibels = 0;
    double from = 0, until = 0;  // real time
    float Depth(double now) const;
  } m_Step;  // the latest
};

}  // namespace engine
