#include "engine/audio/Speaker.h"

#include "engine/audio/AudioSource.h"
#include "engine/audio/SoundDevice.h"
#include "engine/audio/Synth.h"
#include "engine/base/Log.h"
#include "engine/graphics/Camera.h"
#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "engine/world/Frame.h"
#include "engine/world/Object.h"
#include "engine/world/Workers.h"
#include "engine/world/WorldSettings.h"

namespace engine {
namespace {

constexpr double kFade = 0.05;

}  // namespace

Speaker::Speaker() {
  if (!WorldSettings::Current->headless && !WorldSettings::Current->driven) {
    m_Device = std::make_unique<SoundDevice>(m_Mixer);
    m_Device->Open();
    Frame::OnInput->Add(this, &Speaker::KeepDevice);
  }
  App::OnPaused->Add(this, [this](bool paused) {
    Pull();
    m_Mixer->SetMuted(paused);
  });
  Frame::OnInput->Add(this, &Speaker::Pull);
  Frame::OnEnd->Add(this, [this] {
    if (m_Device && m_Device->IsOpen()) Publish(Clock::Real());
  });
}

Speaker::~Speaker() = default;

// It goes when the sound server ends or headphones are pulled out, and may first come while the game runs.
void Speaker::KeepDevice() {
  constexpr double kPause = 3;  // s
  if (!m_Device || m_Device->IsOpening()) return;
  if (m_Device->IsOpen()) {
    const Sound former = std::exchange(m_Sound, Sound::Present);
    if (former == Sound::Lost || former == Sound::Missing) Log::Info("There is sound now.");
    return;
  }
  if (const std::string failure = m_Device->Failure(); m_Sound == Sound::Awaited && !failure.empty()) {
    m_Sound = Sound::Missing;
    Log::Warning("There is no sound: " + failure);
  } else if (m_Sound == Sound::Present) {
    m_Sound = Sound::Lost;
    Log::Info("The sound device is gone.");
  }
  if (Clock::Real() < m_NextTry) return;
  m_NextTry = Clock::Real() + kPause;
  m_Device->Open();
}

void Speaker::Record() {
  m_IsRecording = true;
  m_Pulled = Clock::Real();
}

// The time since the last frame, as that one left it.
void Speaker::Pull() {
  if (!m_IsRecording || m_Device || m_Pulled == Clock::Real()) return;
  Publish(m_Pulled);
  Workers::WaitForShortJobs();  // sounds that are just being made
  size_t from = m_Recorded.size();
  size_t frames = size_t(std::llround((Clock::Real() - m_Pulled) * kSoundRate));
  m_Pulled = Clock::Real();
  m_Recorded.resize(from + frames * 2);
  m_Mixer->Mix(std::span(m_Recorded).subspan(from));
}

void Speaker::Publish(double now) {
  Ref<Camera> camera = Camera::MainOrAny();
  Ref<Transform> ear = camera ? camera->GetTransform() : nullptr;
  std::vector<VoiceMixer::Voice> voices = live;
  for (AudioSource& source : sources)
    if (auto voice = source.VoiceAt(now, ear)) voices.push_back(std::move(*voice));
  // The loudest, when there are too many.
  if (voices.size() > VoiceMixer::kVoices) {
    std::nth_element(voices.begin(), voices.begin() + VoiceMixer::kVoices, voices.end(),
                     [](const auto& a, const auto& b) { return a.gain > b.gain; });
    voices.resize(VoiceMixer::kVoices);
  }

  // What was stopped fades out, and stays until the device has surely heard of it.
  for (VoiceMixer::Voice& former : m_Voices)
    if (std::none_of(voices.begin(), voices.end(), [&](const auto& voice) { return voice.id == former.id; })) {
      former.gain = 0;
      m_Fading.push_back({std::move(former), now + kFade});
    }
  std::erase_if(m_Fading, [&](const Fading& fading) { return fading.until <= now; });
  m_Voices = voices;
  for (const Fading& fading : m_Fading) voices.push_back(fading.voice);
  m_Mixer->Publish(voices);
}

}  // namespace engine
