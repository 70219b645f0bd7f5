/*
 * Carries speech from the microphone to the voice line. Work does this, on a thread of its own or,
 * when driven, wherever the owner calls it. Follow leaves a wish under the mutex and wakes the
 * thread; Work takes it, lets the line work and publishes its news for Known. The line and the
 * channel belong to whoever runs Work, so they need no lock.
 */
#include "services/voice/VoiceWorker.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <chrono>

#include "engine/audio/Microphone.h"

namespace services {

using namespace voice;

VoiceWorker::VoiceWorker(engine::Microphone& microphone, std::shared_ptr<engine::SampleRing> played, bool isDriven)
    : m_Microphone(microphone), m_Played(std::move(played)), m_IsDriven(isDriven) {}

VoiceWorker::~VoiceWorker() {
  if (m_Thread.joinable()) {
    {
      std::lock_guard lock(m_Mutex);
      m_IsOver = true;
    }
    // Ends a poll that has no timeout, which would keep join waiting.
    eventfd_write(m_Wake, 1);
    m_Thread.join();
    close(m_Wake);
  }
  m_Microphone.Close();
}

void VoiceWorker::Follow(const Wish& wish) {
  {
    std::lock_guard lock(m_Mutex);
    if (m_Wish == wish) return;
    m_Wish = wish;
    m_IsNewWish = true;
  }
  if (m_IsDriven) return;
  if (!m_Thread.joinable()) {
    m_Wake = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    m_Thread = std::thread(&VoiceWorker::Run, this);
    pthread_setname_np(m_Thread.native_handle(), "voice");
  }
  eventfd_write(m_Wake, 1);
}

VoiceLine::News VoiceWorker::Known() const {
  std::lock_guard lock(m_Mutex);
  return m_Known;
}

void VoiceWorker::Run() {
  constexpr int kOften = 5, kSeldom = 100;  // ms; a part of speech lasts 10
  for (;;) {
    pollfd ready[] = {{m_Wake, POLLIN, 0}, {m_Line.Socket(), POLLIN, 0}};
    // poll passes over a negative descriptor, so without a socket and with the microphone off it
    // sleeps until m_Wake is written.
    poll(ready, std::size(ready), m_IsOn ? kOften : m_Line.Socket() >= 0 ? kSeldom : -1);
    eventfd_t count;
    if (ready[0].revents) eventfd_read(m_Wake, &count);
    {
      std::lock_guard lock(m_Mutex);
      if (m_IsOver) return engine::SoundDevice::LeaveThread();
    }
    Work(std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count());
  }
}

void VoiceWorker::Work(double now) {
  std::optional<Wish> wish;
  {
    std::lock_guard lock(m_Mutex);
    if (std::exchange(m_IsNewWish, false)) wish = m_Wish;
  }
  // Comes before the change of channel, so that what was said until now still goes to the old one.
  Listen(now);
  if (wish && wish->channel != m_Channel) {
    End();
    m_Channel = wish->channel;
    m_NextTry = 0;
    m_IsDeaf = false;
  }
  if (wish) m_Line.Follow(wish->line);
  m_Line.Work(now);
  if (!m_IsOn && !m_Channel.empty() && now >= m_NextTry) Begin(now);
  std::lock_guard lock(m_Mutex);
  if (m_Known != m_Line.Known()) m_Known = m_Line.Known();
}

void VoiceWorker::Listen(double now) {
  constexpr double kPause = 2;  // s, until it looks for a microphone again
  if (!m_IsOn) return;
  if (m_Microphone.IsOpening()) {
    if (m_Microphone.IsLate()) m_IsDeaf = true;
    return;
  }
  if (!m_Microphone.IsOpen()) {
    if (!m_Hears) m_IsDeaf = true;  // another one may take a lost one's place
    // End turns m_IsOn off, so Work calls Begin again once the pause is over, if there is still a
    // channel.
    m_NextTry = now + kPause;
    return End();
  }
  if (!std::exchange(m_Hears, true)) {
    m_IsDeaf = false;
    // Frames are counted by the clock, 50 a second: now = 12.5 gives 600000 / 960 = 625.
    m_Voice->Begin(uint32_t(now * kRate / kFrame));
  }
  for (std::array<float, SpokenVoice::kPart> part; m_Microphone.Read(part);) Say(m_Voice->Hear(part));
}

void VoiceWorker::Begin(double now) {
  if (!m_Voice) m_Voice = std::make_unique<SpokenVoice>(m_Played);
  m_IsOn = true;
  m_Microphone.Open();
  Listen(now);
}

void VoiceWorker::End() {
  // Has to run before m_Channel changes, as Say sends the rest of the speech there.
  if (std::exchange(m_Hears, false))
    while (const Speech* speech = m_Voice->End()) Say(speech);
  m_Microphone.Close();
  m_IsOn = false;
  m_Level = 0;
}

void VoiceWorker::Say(const Speech* speech) {
  if (!speech) return;
  m_Line.Say(m_Channel, *speech);
  m_Level = float(speech->level) / 255;
}

}  // namespace services
