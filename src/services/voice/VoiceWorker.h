#pragma once

#include <atomic>
#include <mutex>
#include <thread>

#include "services/voice/SpokenVoice.h"
#include "services/voice/VoiceLine.h"

namespace engine {
class Microphone;
class SampleRing;
}  // namespace engine

namespace services {

// Speaks and listens on a thread of its own, which begins with the first log-in. Where a test turns the clock, it works
// within the frame.
class VoiceWorker {
 public:
  struct Wish {
    VoiceLine::Wish line;
    std::string channel;  // that hears the player; with none his microphone is closed
    bool operator==(const Wish&) const = default;
  };

  VoiceWorker(engine::Microphone& microphone, std::shared_ptr<engine::SampleRing> played, bool isDriven);
  VoiceWorker(const VoiceWorker&) = delete;
  ~VoiceWorker();

  void Follow(const Wish& wish);
  void Work(double now);  // where a test turns the clock
  VoiceLine::News Known() const;
  float Level() const { return m_Level; }   // of what the player says, from 0 to 1
  bool IsDeaf() const { return m_IsDeaf; }  // the microphone that shall hear him can't be opened

 private:
  void Run();
  void Listen(double now);
  void Begin(double now);
  void End();
  void Say(const voice::Speech* speech);

  engine::Microphone& m_Microphone;
  const std::shared_ptr<engine::SampleRing> m_Played;
  const bool m_IsDriven;
  std::atomic<float> m_Level = 0;
  std::atomic<bool> m_IsDeaf = false;

  // Of the working thread.
  VoiceLine m_Line;
  std::unique_ptr<SpokenVoice> m_Voice;
  std::string m_Channel;  // that is spoken to
  bool m_IsOn = false;    // the microphone, which may take long to open
  bool m_Hears = false;   // it has opened
  double m_NextTry = 0;

  int m_Wake = -1;
  std::thread m_Thread;
  mutable std::mutex m_Mutex;  // guards what follows
  Wish m_Wish;
  bool m_IsNewWish = false;
  VoiceLine::News m_Known;
  bool m_IsOver = false;
};

}  // namespace services
