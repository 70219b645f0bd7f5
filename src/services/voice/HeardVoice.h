#pragma once

#include <atomic>
#include <memory>

#include "engine/audio/LiveSound.h"
#include "services/voice/VoiceWire.h"

struct OpusDecoder;

namespace services {

// Somebody's voice as it comes over the line. One thread puts in what arrives, another one reads on. Frames wait for
// just as long as the latest ones of the last seconds needed: in a pause that changes at once, else by speaking a
// little faster or slower.
class HeardVoice : public engine::LiveSound {
 public:
  HeardVoice();

  // The line's thread.
  void Put(const voice::Speech& speech, double now);
  void Rest(double now);  // now and then: whose voice doesn't come any more is silent

  // Any thread.
  void SetMuted(bool muted) { m_IsMuted = muted; }  // what comes meanwhile is lost
  bool IsMuted() const { return m_IsMuted; }
  float Level() const { return m_Level; }  // as the speaker measured it, from 0 to 1

  // The sound device's thread.
  void Read(std::span<float> samples) override;

 private:
  static constexpr uint32_t kRoom = 32;  // frames

  struct Slot {
    voice::Speech speech;
    bool isFull = false;
  };
  struct Destroy {
    void operator()(OpusDecoder* decoder) const;
  };

  void Take();
  void Place(const voice::Speech& speech);
  double ToSpare(int32_t framesAhead) const;
  void Measure(int32_t framesAhead);
  void Steer();
  void MoveBy(double samples);
  void Turn();
  void CountLoss(bool isLost);
  const voice::Speech* Waiting(uint32_t frame) const;
  void Decode(const voice::Speech* speech, bool isForFormerFrame = false);
  void FadeOut();

  std::atomic<bool> m_IsMuted = false;
  std::atomic<float> m_Level = 0;
  double m_LastPut = 0;  // of the line's thread
  std::array<voice::Speech, kRoom> m_Handed;
  std::atomic<uint32_t> m_Put = 0, m_Taken = 0;

  // Of the reading thread. Its samples are the clock.
  std::unique_ptr<OpusDecoder, Destroy> m_Decoder;
  std::array<Slot, kRoom> m_Slots;                   // by frame
  std::array<float, voice::kFrame + 1> m_Samples{};  // the last one of the former frame, then the frame that plays
  double m_Position = 0;                             // in it
  double m_Speed = 1;
  bool m_HasBegun = false, m_IsSilent = true;
  uint32_t m_Next = 0, m_Newest = 0;  // frames
  int m_Held = 0;                     // times in a row that the next one wasn't there
  float m_Loss = 0;                   // a share, of the last seconds
  bool m_WaitsForNext = false;

  // Samples by which frames wait longer than the first one, and how long they would have to spare if none did: the
  // least in each of the last periods.
  double m_Wait = 0;
  std::array<double, 4> m_Spare;
  int m_FramesInPeriod = 0;
};

}  // namespace services
