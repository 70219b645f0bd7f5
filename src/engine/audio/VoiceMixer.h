#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <span>
#include <vector>

#include "engine/audio/LiveSound.h"
#include "engine/audio/SampleRing.h"

namespace engine {

struct SoundSamples;

// Mixes what plays to 48 kHz stereo. Each frame the main thread publishes the whole list; the sound device's thread
// goes on from the newest one. Neither ever waits for the other, and the device's thread neither takes nor frees
// memory.
class VoiceMixer {
 public:
  static constexpr int kVoices = 64;

  struct Voice {
    int id = 0;
    std::shared_ptr<const SoundSamples> sound;
    double start = 0;  // seconds of the sound, where a new voice begins
    float pitch = 1;
    float gain = 1;
    float pan = 0;  // from -1, left, to 1
    bool loops = false;
    std::shared_ptr<LiveSound> live;  // in place of `sound`; then only `gain` counts
  };

  void Publish(std::span<const Voice> voices);  // the first 64
  void SetMuted(bool muted) { m_IsMuted = muted; }

  void Mix(std::span<float> stereo);

  // All that was mixed, in mono: what a microphone beside the loudspeaker hears again.
  const std::shared_ptr<SampleRing> played = std::make_shared<SampleRing>();

 private:
  struct List {
    std::array<Voice, kVoices> voices;
    int count = 0;
  };
  struct Running {  // what the mixing thread keeps of a voice
    int id = 0;
    double frame = 0;
    float left = 0, right = 0;  // gains
  };
  void MixBlock(std::span<float> stereo);
  void MixVoice(const Voice& voice, Running& running, std::span<float> stereo);
  static void MixLive(const Voice& voice, Running& running, std::span<float> stereo);

  static constexpr int kFresh = 4;
  std::array<List, 3> m_Lists;  // one is written, one is read, one is handed over
  int m_Written = 0, m_Read = 1;
  std::atomic<int> m_Handed = 2;  // with kFresh until it is taken
  std::atomic<bool> m_IsMuted = false;

  std::array<Running, kVoices> m_Running, m_Former;  // in the order of the list
  float m_Volume = 1;
};

}  // namespace engine
