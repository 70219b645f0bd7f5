#include "engine/audio/Speaker.h"

#include <dlfcn.h>

#include "engine/audio/AudioSource.h"
#include "engine/audio/SoundSystem.h"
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

void PassOver(const char* /*file*/, int /*line*/, const char* /*function*/, int /*error*/, const char* /*format*/,
              ...) {}

// It writes its complaints past the log. What comes of them is told below.
void HushSoundSystem() {
  void* library = dlopen("libasound.so.2", RTLD_LAZY);
  void* set = library ? dlsym(library, "snd_lib_error_set_handler") : nullptr;
  if (set) reinterpret_cast<int (*)(decltype(&PassOver))>(set)(&PassOver);
}

}  // namespace

// What the mixer is heard through, until it ends.
class SoundDevice {
 public:
  static std::shared_ptr<SoundDevice> Open(std::shared_ptr<VoiceMixer> mixer);
  explicit SoundDevice(std::shared_ptr<VoiceMixer> mixer) : m_Mixer(std::move(mixer)) {}
  ~SoundDevice() {
    if (m_Id) SDL_CloseAudioDevice(m_Id);
    SoundSystem::End();
  }

  bool IsLost() const { return SDL_GetAudioDeviceStatus(m_Id) == SDL_AUDIO_STOPPED; }

 private:
  std::shared_ptr<VoiceMixer> m_Mixer;
  uint32_t m_Id = 0;
};

std::shared_ptr<SoundDevice> SoundDevice::Open(std::shared_ptr<VoiceMixer> mixer) {
  HushSoundSystem();
  if (!SoundSystem::Begin()) return nullptr;
  auto device = std::make_shared<SoundDevice>(mixer);
  SDL_AudioSpec wanted{};
  wanted.freq = kSoundRate;
  wanted.format = AUDIO_F32SYS;
  wanted.channels = 2;
  wanted.samples = 960;  // 20 ms: a sound server keeps no more ready, and a busy machine is often 10 late
  wanted.userdata = mixer.get();
  wanted.callback = [](void* mixer, Uint8* stream, int size) {
    static_cast<VoiceMixer*>(mixer)->Mix({reinterpret_cast<float*>(stream), size_t(size) / sizeof(float)});
  };
  device->m_Id = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
  if (!device->m_Id) return nullptr;
  SDL_PauseAudioDevice(device->m_Id, 0);
  return device;
}

Speaker::Speaker() {
  if (!WorldSettings::Current->headless && !WorldSettings::Current->driven) {
    m_Device = SoundDevice::Open(m_Mixer);
    m_HasDevice = bool(m_Device);
    if (!m_HasDevice) Log::Warning(std::string("There is no sound: ") + SDL_GetError());
  }
  App::OnPaused->Add(this, [this](bool paused) {
    Pull();
    m_Mixer->SetMuted(paused);
  });
  Frame::OnInput->Add(this, &Speaker::Pull);
  if (m_HasDevice) Frame::OnInput->Add(this, &Speaker::KeepDevice);
  Frame::OnEnd->Add(this, [this] {
    if (m_Device) Publish(Clock::Real());
  });
}

Speaker::~Speaker() = default;

// It goes when the sound server ends or headphones are pulled out. To look for another takes longer than a frame may.
void Speaker::KeepDevice() {
  constexpr double kPause = 3;  // s
  if (m_Device && !m_Device->IsLost()) return;
  if (m_Device) Log::Info("The sound device is gone.");
  m_Device = nullptr;
  if (!m_Opening.IsDone() || Clock::Real() < m_NextTry) return;
  m_NextTry = Clock::Real() + kPause;
  auto open = [mixer = m_Mixer] {
    std::shared_ptr<SoundDevice> device = SoundDevice::Open(mixer);
    SoundSystem::LeaveThread();
    return device;
  };
  m_Opening = Workers::RunBlocking(this, open, [this](const std::optional<std::shared_ptr<SoundDevice>>& device) {
    m_Device = device.value_or(nullptr);
    if (m_Device) Log::Info("There is sound again.");
  });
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
