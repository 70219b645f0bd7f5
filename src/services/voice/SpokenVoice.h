#pragma once

#include <memory>

#include "engine/audio/SampleRing.h"
#include "services/voice/VoiceWire.h"

struct OpusEncoder;
namespace webrtc {
class AudioProcessing;
}

namespace services {

// What the microphone hears, without the game's own sound, without noise and evenly loud, as frames to send. Of silence
// there is only its beginning. One thread.
class SpokenVoice {
 public:
  explicit SpokenVoice(std::shared_ptr<engine::SampleRing> played);
  ~SpokenVoice();

  static constexpr size_t kPart = voice::kFrame / 2;
  static constexpr int kCodedRate = 16'000, kCodedFrame = kCodedRate / 50;  // all that the codec keeps at its bit rate

  void Begin(uint32_t frame);  // by the speaker's clock, where the microphone opens
  // A frame with each second part, unless there is nothing to say.
  const voice::Speech* Hear(std::span<float, kPart> samples);
  const voice::Speech* End();  // until there is none

 private:
  const voice::Speech* Silence();

  struct Destroy {
    void operator()(OpusEncoder* encoder) const;
  };

  const std::shared_ptr<engine::SampleRing> m_Played;
  const std::unique_ptr<webrtc::AudioProcessing> m_Cleaner;
  const std::unique_ptr<OpusEncoder, Destroy> m_Encoder;
  std::array<float, kCodedFrame> m_Samples;
  size_t m_Count = 0;
  voice::Speech m_Speech;
  int m_QuietFrames = 0, m_FramesOfSilence = 0;
};

}  // namespace services
