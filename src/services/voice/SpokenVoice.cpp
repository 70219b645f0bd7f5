/*
 * Turns microphone samples into Opus frames ready to send. Hear takes one part at a time, first
 * shows the echo canceller what the loudspeaker has played, and encodes once two parts fill a
 * frame. Silence then decides whether a quiet frame is still worth a word. Begin comes before the
 * first Hear of an opened microphone, and End is called until it returns null. What they return
 * points to the one m_Speech, which the next call overwrites.
 */
#include "services/voice/SpokenVoice.h"

#include <opus/opus.h>

#include <cmath>

#if __has_include(<webrtc/modules/audio_processing/include/audio_processing.h>)
#include <webrtc/modules/audio_processing/include/audio_processing.h>
#define HAS_OLD_CLEANER
#else
#include <modules/audio_processing/include/audio_processing.h>
#endif

namespace services {

using namespace voice;

namespace {

// At 50 frames a second, 24'000 bits come to about 60 bytes a frame.
constexpr int kBitRate = 24'000, kExpectedLoss = 10;  // percent
constexpr int kThoroughness = 5;                      // of 10: half the time, and no difference to be heard
constexpr float kQuiet = 0.003f;                      // what is left of a room's noise
// Half a second, so the short gaps between words are still sent.
constexpr int kPause = 25;                            // frames of it, then nobody speaks
constexpr int kTimesToldOfSilence = 3;                // it may get lost

// The loudspeaker's way to the microphone is found by listening: no device tells it reliably.
webrtc::AudioProcessing* MakeCleaner() {
#ifdef HAS_OLD_CLEANER
  webrtc::Config config;
  config.Set<webrtc::ExtendedFilter>(new webrtc::ExtendedFilter(true));
  config.Set<webrtc::DelayAgnostic>(new webrtc::DelayAgnostic(true));
  config.Set<webrtc::ExperimentalAgc>(new webrtc::ExperimentalAgc(false));  // it would turn the device's volume
  webrtc::AudioProcessing* cleaner = webrtc::AudioProcessing::Create(config);
  cleaner->high_pass_filter()->Enable(true);
  cleaner->echo_cancellation()->enable_drift_compensation(false);
  cleaner->echo_cancellation()->set_suppression_level(webrtc::EchoCancellation::kHighSuppression);
  cleaner->echo_cancellation()->Enable(true);
  cleaner->noise_suppression()->set_level(webrtc::NoiseSuppression::kHigh);
  cleaner->noise_suppression()->Enable(true);
  cleaner->gain_control()->set_mode(webrtc::GainControl::kAdaptiveDigital);
  cleaner->gain_control()->Enable(true);
#else
  webrtc::AudioProcessing::Config config;
  config.high_pass_filter.enabled = true;
  config.echo_canceller.enabled = true;
  config.noise_suppression.enabled = true;
  config.noise_suppression.level = config.noise_suppression.kHigh;
  config.gain_controller2.enabled = true;  // the first one no longer makes quiet voices loud by itself
  config.gain_controller2.adaptive_digital.enabled = true;
  config.gain_controller2.adaptive_digital.extra_saturation_margin_db = 0;  // as loud as with the old one
  webrtc::AudioProcessing* cleaner = webrtc::AudioProcessingBuilder().Create();
  cleaner->ApplyConfig(config);
#endif
  return cleaner;
}

OpusEncoder* MakeEncoder() {
  OpusEncoder* encoder = opus_encoder_create(SpokenVoice::kCodedRate, 1, OPUS_APPLICATION_VOIP, nullptr);
  opus_encoder_ctl(encoder, OPUS_SET_BITRATE(kBitRate));
  opus_encoder_ctl(encoder, OPUS_SET_COMPLEXITY(kThoroughness));
  opus_encoder_ctl(encoder, OPUS_SET_SIGNAL(OPUS_SIGNAL_VOICE));
  // Opus spends bits on this repair data only if it is told to expect loss, so it needs the next
  // setting too.
  opus_encoder_ctl(encoder, OPUS_SET_INBAND_FEC(1));
  opus_encoder_ctl(encoder, OPUS_SET_PACKET_LOSS_PERC(kExpectedLoss));
  opus_encoder_ctl(encoder, OPUS_SET_DTX(1));
  return encoder;
}

}  // namespace

void SpokenVoice::Destroy::operator()(OpusEncoder* encoder) const { opus_encoder_destroy(encoder); }

SpokenVoice::SpokenVoice(std::shared_ptr<engine::SampleRing> played)
    : m_Played(std::move(played)), m_Cleaner(MakeCleaner()), m_Encoder(MakeEncoder()) {}

SpokenVoice::~SpokenVoice() = default;

// The frame number never goes back, even if the given clock does, since the relay drops what is
// old or repeated. Silence counts as told already, so nothing is sent before the first speech.
// Sound played earlier would mislead the canceller, and the encoder must not predict from the last
// talk.
void SpokenVoice::Begin(uint32_t frame) {
  m_Speech.frame = std::max(frame, m_Speech.frame);
  m_Count = 0;
  m_FramesOfSilence = kTimesToldOfSilence;
  m_Played->Clear();
  opus_encoder_ctl(m_Encoder.get(), OPUS_RESET_STATE);
}

const Speech* SpokenVoice::Hear(std::span<float, kPart> samples) {
  constexpr int kEchoDelay = 40;  // ms, to begin with
  const webrtc::StreamConfig mono(kRate, 1), coded(kCodedRate, 1);
  std::array<float, kPart> played;
  // Catches up with all that was played before the microphone's part is cleaned: an echo can be
  // taken out only once its source is known.
  for (float* channel = played.data(); m_Played->Read(played);)
    m_Cleaner->ProcessReverseStream(&channel, mono, mono, &channel);
  float* to = m_Samples.data() + m_Count;
  const float* from = samples.data();
  m_Cleaner->set_stream_delay_ms(kEchoDelay);
  m_Cleaner->ProcessStream(&from, mono, coded, &to);
  m_Count += kCodedFrame / 2;
  if (m_Count < m_Samples.size()) return nullptr;

  m_Count = 0;
  ++m_Speech.frame;
  const int size = opus_encode_float(m_Encoder.get(), m_Samples.data(), kCodedFrame, m_Speech.data.data(),
                                     int(m_Speech.data.size()));
  float power = 0;
  for (float sample : m_Samples) power += sample * sample / kCodedFrame;
  const float loudness = std::sqrt(power);
  m_QuietFrames = loudness < kQuiet ? m_QuietFrames + 1 : 0;
  // Opus returns at most 2 bytes where a frame needn't be sent, and a negative number on failure;
  // both count as silence here.
  constexpr int kNothing = 2;  // bytes at most
  if (size <= kNothing || m_QuietFrames > kPause) return Silence();
  // Twice the loudness as a byte: 0.25 gives 127, and 0.5 or more gives 255.
  m_Speech.level = uint8_t(std::min(loudness * 2 * 255, 255.0f));
  m_Speech.size = uint8_t(size);
  m_FramesOfSilence = 0;
  return &m_Speech;
}

const Speech* SpokenVoice::End() {
  // Each word of silence needs its own number, or the relay would drop the second and third as
  // repeats.
  ++m_Speech.frame;
  return Silence();
}

const Speech* SpokenVoice::Silence() {
  m_Speech.level = m_Speech.size = 0;
  // Speech sets the count to 0, so three silent frames of size 0 follow it, and then null.
  return m_FramesOfSilence++ < kTimesToldOfSilence ? &m_Speech : nullptr;
}

}  // namespace services
