#include "services/voice/HeardVoice.h"

#include <opus/opus.h>

namespace services {

using namespace voice;

namespace {

constexpr double kNone = 1e9;
constexpr double kMargin = 0.003 * kRate;    // to spare
constexpr double kFirstLag = 0.015 * kRate;  // of later frames, until they have shown theirs
constexpr double kLongestWait = 0.3 * kRate;
constexpr double kMostHaste = 0.04;  // hardly to be heard
constexpr int kRise = kFrame / 4;    // samples, from silence to a word
constexpr int kFramesInPeriod = 50;
constexpr int kMostHeld = 5;  // then he has stopped, and word of it was lost

}  // namespace

void HeardVoice::Destroy::operator()(OpusDecoder* decoder) const { opus_decoder_destroy(decoder); }

HeardVoice::HeardVoice() : m_Decoder(opus_decoder_create(kRate, 1, nullptr)) { m_Spare.fill(-kFirstLag); }

// ---- The line's thread

void HeardVoice::Put(const Speech& speech, double now) {
  m_Level = float(speech.level) / 255;
  m_LastPut = now;
  const uint32_t put = m_Put;
  if (m_IsMuted || put - m_Taken.load(std::memory_order_acquire) >= kRoom) return;
  m_Handed[put % kRoom] = speech;
  m_Put.store(put + 1, std::memory_order_release);
}

void HeardVoice::Rest(double now) {
  constexpr double kLongestGap = 0.2;
  if (now - m_LastPut > kLongestGap) m_Level = 0;
}

// ---- The sound device's thread

void HeardVoice::Read(std::span<float> samples) {
  Take();
  for (float& sample : samples) {
    if (m_Position >= kFrame) Turn();
    const size_t at = size_t(m_Position);
    sample = std::lerp(m_Samples[at], m_Samples[at + 1], float(m_Position - double(at)));
    m_Position += m_Speed;
    m_Wait -= m_Speed - 1;
  }
}

void HeardVoice::Take() {
  uint32_t taken = m_Taken;
  for (const uint32_t put = m_Put.load(std::memory_order_acquire); taken != put; ++taken)
    Place(m_Handed[taken % kRoom]);
  m_Taken.store(taken, std::memory_order_release);
}

void HeardVoice::Place(const Speech& speech) {
  int32_t ahead = int32_t(speech.frame - m_Next);
  // His microphone may have paused, as when he changes his headset: from then on each frame comes as late.
  const bool hasFallenBehind = m_IsSilent && ToSpare(ahead) <= -kLongestWait;
  if (!m_HasBegun || hasFallenBehind || std::abs(ahead) >= int32_t(kRoom)) {
    m_HasBegun = true;
    for (Slot& slot : m_Slots) slot.isFull = false;
    if (!m_IsSilent) FadeOut();
    m_Next = m_Newest = speech.frame;
    m_Position = 0;
    m_Wait = kFrame;
    m_Spare.fill(-kFirstLag);
    ahead = 0;
  }
  Measure(ahead);
  if (m_IsSilent) Steer();
  if (int32_t(speech.frame - m_Next) < 0) return;  // too late
  m_Slots[speech.frame % kRoom] = {speech, true};
  if (int32_t(speech.frame - m_Newest) > 0) m_Newest = speech.frame;
}

double HeardVoice::ToSpare(int32_t framesAhead) const { return framesAhead * kFrame + kFrame - m_Position; }

void HeardVoice::Measure(int32_t framesAhead) {
  const double toSpare = ToSpare(framesAhead);
  if (toSpare > -kLongestWait) m_Spare[0] = std::min(m_Spare[0], toSpare - m_Wait);
}

void HeardVoice::Steer() {
  constexpr double kEven = 0.002 * kRate;
  const double spare = *std::ranges::min_element(m_Spare);
  const double tooMuch = m_Wait + spare - kMargin - (m_WaitsForNext ? kFrame : 0);
  if (m_IsSilent) return MoveBy(tooMuch);
  m_Speed = std::abs(tooMuch) < kEven ? 1 : 1 + std::clamp(tooMuch / kRate, -kMostHaste, kMostHaste);
}

// Forward in what is said, or back.
void HeardVoice::MoveBy(double samples) {
  m_Speed = 1;
  m_Wait -= samples;
  m_Position += samples;
  const double frames = std::floor(m_Position / kFrame);
  m_Position -= frames * kFrame;
  m_Next += uint32_t(int32_t(frames));
}

const Speech* HeardVoice::Waiting(uint32_t frame) const {
  const Slot& slot = m_Slots[frame % kRoom];
  return slot.isFull && slot.speech.frame == frame ? &slot.speech : nullptr;
}

// Where frames get lost, the next one has to be there in time: it brings a rough copy of the one before it.
void HeardVoice::CountLoss(bool isLost) {
  constexpr float kFrames = 200, kMany = 0.02f, kFew = 0.005f;
  m_Loss += (float(isLost) - m_Loss) / kFrames;
  m_WaitsForNext = m_Loss > (m_WaitsForNext ? kFew : kMany);
}

// To the next frame.
void HeardVoice::Turn() {
  m_Position -= kFrame;
  if (!m_IsSilent && ++m_FramesInPeriod >= kFramesInPeriod) {
    m_FramesInPeriod = 0;
    std::ranges::rotate(m_Spare, m_Spare.end() - 1);
    m_Spare[0] = kNone;
  }
  Steer();
  const Speech* next = Waiting(m_Next);
  const bool hasNewer = int32_t(m_Newest - m_Next) > 0;
  if (!m_IsSilent && (next || hasNewer)) CountLoss(!next);
  if (next) {
    m_Held = 0;
    if (next->size > 0) {
      Decode(next);
      if (std::exchange(m_IsSilent, false))
        for (int i = 1; i <= kRise; ++i) m_Samples[size_t(i)] *= float(i) / kRise;
    } else if (!m_IsSilent) {
      FadeOut();
    } else {
      m_Samples.fill(0);
    }
  } else if (m_IsSilent) {
    m_Samples.fill(0);
  } else if (hasNewer && (m_Held > 0 || m_Speed >= 1)) {
    m_Held = 0;
    if (const Speech* after = Waiting(m_Next + 1); after && after->size > 0)
      Decode(after, true);
    else
      Decode(nullptr);
  } else if (++m_Held > kMostHeld) {
    FadeOut();
  } else {  // it may still come
    Decode(nullptr);
    m_Wait += kFrame;
    return;
  }
  m_Slots[m_Next++ % kRoom].isFull = false;
}

// None: what its sound would probably have been.
void HeardVoice::Decode(const Speech* speech, bool isForFormerFrame) {
  m_Samples[0] = m_Samples[kFrame];
  float* samples = m_Samples.data() + 1;
  const int count =
      speech ? opus_decode_float(m_Decoder.get(), speech->data.data(), speech->size, samples, kFrame, isForFormerFrame)
             : 0;
  if (count != kFrame && opus_decode_float(m_Decoder.get(), nullptr, 0, samples, kFrame, 0) != kFrame)
    std::fill_n(samples, kFrame, 0.0f);
}

void HeardVoice::FadeOut() {
  Decode(nullptr);
  for (int i = 1; i <= kFrame; ++i) m_Samples[size_t(i)] *= 1 - float(i) / kFrame;
  m_IsSilent = true;
  m_Held = 0;
}

}  // namespace services
