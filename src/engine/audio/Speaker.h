#pragma once

#include "engine/audio/VoiceMixer.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Registry.h"

namespace engine {

class AudioSource;
class SoundDevice;

// What is heard of a world: through the sound device, or by a test that records it. Otherwise nothing is made or mixed,
// and sources still run their time.
class Speaker : public Tracked {
 public:
  static inline PerWorld<Speaker> Current;
  Speaker();
  ~Speaker() override;

  bool IsHeard() const { return (m_Device && m_Sound != Sound::Missing) || m_IsRecording; }

  // From now on, in stereo: 48000 pairs a second, by the world's real clock.
  void Record();
  const std::vector<float>& Recorded() const { return m_Recorded; }

  Registry<AudioSource> sources;        // the active ones
  std::vector<VoiceMixer::Voice> live;  // with ids below 0; who adds them keeps them up to date

  const std::shared_ptr<SampleRing>& Played() const { return m_Mixer->played; }

 private:
  void Publish(double now);  // what sounds at that moment of real time
  void Pull();
  void KeepDevice();

  struct Fading {
    VoiceMixer::Voice voice;
    double until;
  };

  const std::shared_ptr<VoiceMixer> m_Mixer = std::make_shared<VoiceMixer>();
  std::vector<VoiceMixer::Voice> m_Voices;  // as last published
  std::vector<Fading> m_Fading;
  std::unique_ptr<SoundDevice> m_Device;  // none without a window
  enum class Sound { Awaited, Missing, Present, Lost } m_Sound = Sound::Awaited;
  double m_NextTry = 0;  // real time
  bool m_IsRecording = false;
  double m_Pulled = 0;  // real time up to which it is recorded
  std::vector<float> m_Recorded;
};

}  // namespace engine
