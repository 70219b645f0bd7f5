/*
 * Gets microphone samples either from a SoundDevice, when the world is neither driven nor
 * headless, or from the function given to SetSource. With a device, opening, reading and closing
 * pass straight to it. Without one, the world's clock paces the samples: m_Heard marks how far
 * they have been read, and Read moves it on.
 */
#include "engine/audio/Microphone.h"

#include "engine/audio/Synth.h"
#include "engine/base/Post.h"
#include "engine/world/Clock.h"
#include "engine/world/Workers.h"
#include "engine/world/WorldSettings.h"

namespace engine {

Microphone::Microphone() {
  if (!WorldSettings::Current->driven && !WorldSettings::Current->headless) m_Device = std::make_unique<SoundDevice>();
}

void Microphone::Find(Callback<bool> done) const {
  if (!m_Device) return Post([done, isThere = bool(m_Source)] { done(isThere); });
  Workers::RunBlocking(
      nullptr,
      [] {
        const bool isThere = SoundDevice::HasMicrophone();
        SoundDevice::LeaveThread();
        return isThere;
      },
      [done](const std::optional<bool>& isThere) { done(isThere.value_or(false)); });
}

void Microphone::Open() {
  if (m_Device) return m_Device->Open();
  // Opening it again while it is open keeps the mark, so that sound still waiting isn't skipped.
  if (!m_IsOpen) m_Heard = Clock::Real();
  m_IsOpen = bool(m_Source);
}

void Microphone::Close() {
  if (m_Device) m_Device->Close();
  m_IsOpen = false;
}

bool Microphone::Read(std::span<float> samples) {
  if (m_Device) return m_Device->Read(samples);
  constexpr double kRoom = 1;  // s; who sleeps longer misses the rest
  m_Heard = std::max(m_Heard, Clock::Real() - kRoom);
  double length = double(samples.size()) / kSoundRate;
  // The 1e-7 s absorb rounding: 480 samples last 0.01 s, and a difference of 0.0099999999 s is
  // still enough.
  if (!m_Source || Clock::Real() - m_Heard < length - 1e-7) return false;
  m_Heard += length;
  m_Source(samples);
  return true;
}

void Microphone::SetSource(Source source) {
  m_Source = std::move(source);
  if (!m_Source) m_IsOpen = false;
}

}  // namespace engine
