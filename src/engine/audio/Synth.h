#pragma once

#include <atomic>
#include <stop_token>

#include "engine/audio/SoundRecipe.h"

namespace engine {

inline constexpr int kSoundRate = 48000;

// A finished sound. The sound device's thread may read it once it is ready.
struct SoundSamples {
  std::vector<int16_t> values;  // channel by channel in turn
  int channels = 1;
  int loop = 0;  // frames after which it begins again; 0 for all. What lies behind is an ending.
  std::atomic<bool> isReady = false;

  int Frames() const { return int(values.size()) / channels; }
};

// A recipe with all references followed, so that a worker can read it.
struct SoundPlan {
  struct Note {
    int sound = 0;
    double start = 0, length = 0;  // seconds
    float ratio = 1;               // to the pitch in which the sound is described
    float volume = 1, pan = 0;
  };
  std::vector<List<SoundLayer>> sounds;
  std::vector<Note> notes;
  double length = 0;
  double loop = 0;   // seconds, for endless loops: what still sounds then is laid over the beginning
  float volume = 1;  // of its loudest moment
  float echo = 0, echoVolume = 0;

  void Render(SoundSamples& samples, const std::stop_token& stop = {}) const;  // a piece of music takes seconds
};

// Seconds until a note of the sound has died away.
double LengthOf(const List<SoundLayer>& sound, double noteLength);

}  // namespace engine
