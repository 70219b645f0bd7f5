#include "engine/audio/Microphone.h"

#include "engine/audio/SoundSystem.h"
#include "engine/audio/Synth.h"
#include "engine/world/Clock.h"
#include "engine/world/WorldSettings.h"

namespace engine {

Microphone::Microphone()
    : m_IsDriven(WorldSettings::Current->driven), m_HasDevices(!m_IsDriven && !WorldSettings::Current->headless) {}

bool Microphone::Exists() const { return m_IsDriven ? bool(m_Source) : m_HasDevices && SDL_GetNumAudioDevices(1) != 0; }

bool Microphone::Open() {
  if (m_IsOpen) return true;
  if (m_IsDriven) {
    m_Heard = Clock::Real();
    return m_IsOpen = bool(m_Source);
  }
  if (!m_HasDevices || !SoundSystem::Begin()) return false;
  SDL_AudioSpec wanted{};
  wanted.freq = kSoundRate;
  wanted.format = AUDIO_F32SYS;
  wanted.channels = 1;
  wanted.samples = kSoundRate / 100;
  m_Device = SDL_OpenAudioDevice(nullptr, 1, &wanted, nullptr, 0);
  if (m_Device)
    SDL_PauseAudioDevice(m_Device, 0);
  else
    SoundSystem::End();
  return m_IsOpen = m_Device != 0;
}

void Microphone::Close() {
  if (m_Device) {
    SDL_CloseAudioDevice(std::exchange(m_Device, 0));
    SoundSystem::End();
  }
  m_IsOpen = false;
}

bool Microphone::IsLost() const { return m_Device && SDL_GetAudioDeviceStatus(m_Device) == SDL_AUDIO_STOPPED; }

bool Microphone::Read(std::span<float> samples) {
  if (m_IsDriven) {
    constexpr double kRoom = 1;  // s; who sleeps longer misses the rest
    m_Heard = std::max(m_Heard, Clock::Real() - kRoom);
    double length = double(samples.size()) / kSoundRate;
    if (!m_Source || Clock::Real() - m_Heard < length - 1e-7) return false;
    m_Heard += length;
    m_Source(samples);
    return true;
  }
  const auto size = uint32_t(samples.size_bytes());
  return m_Device && SDL_GetQueuedAudioSize(m_Device) >= size &&
         SDL_DequeueAudio(m_Device, samples.data(), size) == size;
}

void Microphone::SetSource(Source source) {
  m_Source = std::move(source);
  if (!m_Source) m_IsOpen = false;
}

}  // namespace engine
