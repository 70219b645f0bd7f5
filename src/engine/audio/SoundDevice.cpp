/*
 * Opens and closes SDL's audio devices on detached threads, so that callers only leave a wish and
 * take a short lock. Open and Close go through Want, which starts a thread unless one is busy or
 * all is as wanted; Work then closes or opens until the state fits the latest wish. That thread
 * shares the State, which therefore outlives a SoundDevice that is destroyed during a slow call.
 */
#include "engine/audio/SoundDevice.h"

#include <SDL2/SDL.h>
#include <dlfcn.h>

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

#include "engine/audio/MicrophoneWatch.h"
#include "engine/audio/Synth.h"
#include "engine/audio/VoiceMixer.h"

namespace engine {
namespace {

using Moment = std::chrono::steady_clock;

void PassOver(const char* /*file*/, int /*line*/, const char* /*function*/, int /*error*/, const char* /*format*/,
              ...) {}

// It writes its complaints past the log. What comes of them is told there.
void HushSoundSystem() {
  // Looked up while running, so the program also starts where ALSA is missing. The library stays
  // loaded, as the handler is set inside it.
  void* library = dlopen("libasound.so.2", RTLD_LAZY);
  void* set = library ? dlsym(library, "snd_lib_error_set_handler") : nullptr;
  if (set) reinterpret_cast<int (*)(decltype(&PassOver))>(set)(&PassOver);
}

// SDL's sound, which lives while somebody uses it. SDL counts on one thread at a time.
class SoundSystem {
 public:
  // SDL counts these: each Begin that succeeds needs one End, and the sound stops with the last of
  // them.
  static bool Begin() {
    std::lock_guard lock(s_Mutex);
    HushSoundSystem();
    return SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
  }
  static void End() {
    std::lock_guard lock(s_Mutex);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
  }

 private:
  static inline std::mutex s_Mutex;
};

using Watch = std::unique_ptr<MicrophoneWatch>;

// No mixer means a microphone. After success the Begin belongs to the device until CloseNow; the
// failures after Begin give it back here.
uint32_t OpenNow(VoiceMixer* mixer, Watch& watch) {  // 0 if it can't
  if (!SoundSystem::Begin()) return 0;
  if (!mixer) watch = std::make_unique<MicrophoneWatch>();
  if (watch && !watch->IsThere()) {
    SoundSystem::End();
    // Set after End, so that nothing in there can replace the text that Work reads.
    SDL_SetError("There is no microphone.");
    return 0;
  }
  SDL_AudioSpec wanted{};
  wanted.freq = kSoundRate;
  wanted.format = AUDIO_F32SYS;
  wanted.channels = mixer ? 2 : 1;
  // A sound server keeps no more than 20 ms ready, and a busy machine is often 10 late.
  wanted.samples = mixer ? kSoundRate / 50 : kSoundRate / 100;
  // SDL keeps this bare pointer. It stays valid because the thread that closes the device holds
  // the State, which owns the mixer.
  wanted.userdata = mixer;
  // Without a callback SDL queues what it records, and Read takes it from that queue.
  if (mixer)
    wanted.callback = [](void* mixer, Uint8* stream, int size) {
      static_cast<VoiceMixer*>(mixer)->Mix({reinterpret_cast<float*>(stream), size_t(size) / sizeof(float)});
    };
  // No name means the usual device, and the final 0 allows no other format, so SDL converts where
  // the hardware differs.
  const uint32_t id = SDL_OpenAudioDevice(nullptr, !mixer, &wanted, nullptr, 0);
  if (id)
    SDL_PauseAudioDevice(id, 0);
  else
    SoundSystem::End();
  return id;
}

void CloseNow(uint32_t id) {
  SDL_CloseAudioDevice(id);
  SoundSystem::End();
}

}  // namespace

struct SoundDevice::State {
  const std::shared_ptr<VoiceMixer> mixer;

  std::mutex mutex;  // guards what follows; nobody holds it while a device opens or closes
  std::condition_variable settled;
  bool isWanted = false;
  bool isBusy = false;       // it has a thread
  Moment::time_point since;  // what that is at
  uint32_t id = 0;
  Watch watch;  // of an open microphone
  std::string failure;

  bool IsLost() const {
    return id && (SDL_GetAudioDeviceStatus(id) == SDL_AUDIO_STOPPED || (watch && !watch->IsThere()));
  }
  // For a lost device this is false either way: a wanted one has to be opened anew, an unwanted
  // one still has to be closed.
  bool IsAsWanted() const { return isWanted ? id && !IsLost() : !id; }
};

SoundDevice::SoundDevice(std::shared_ptr<VoiceMixer> mixer) : m_State(new State{.mixer = std::move(mixer)}) {}

// A device that is well is closed by then, and the program ends in order.
SoundDevice::~SoundDevice() {
  constexpr auto kPatience = std::chrono::milliseconds(200);
  Close();
  std::unique_lock lock(m_State->mutex);
  m_State->settled.wait_for(lock, kPatience, [this] { return !m_State->isBusy; });
}

void SoundDevice::Open() { Want(true); }
void SoundDevice::Close() { Want(false); }

void SoundDevice::Want(bool isWanted) {
  std::lock_guard lock(m_State->mutex);
  m_State->isWanted = isWanted;
  // A busy thread finds the new wish at its next test, so at most one runs Work on a State.
  if (m_State->isBusy || m_State->IsAsWanted()) return;
  m_State->isBusy = true;
  m_State->since = Moment::now();
  std::thread([state = m_State] {
    pthread_setname_np(pthread_self(), "sound device");
    Work(state);
    LeaveThread();
  }).detach();
}

// Each pass does one step: it closes if there is an id, else it opens. A lost device that is still
// wanted thus takes two passes, the first leaving id at 0 and the second opening it.
void SoundDevice::Work(const std::shared_ptr<State>& state) {
  std::unique_lock lock(state->mutex);
  while (!state->IsAsWanted()) {
    state->since = Moment::now();
    const uint32_t former = std::exchange(state->id, 0);
    Watch watch = std::move(state->watch);
    lock.unlock();
    uint32_t opened = 0;
    std::string failure;
    if (former)
      CloseNow(former);
    else if (!(opened = OpenNow(state->mixer.get(), watch)))
      failure = std::string("It can't be opened. ") + SDL_GetError();
    if (!opened) watch.reset();
    lock.lock();
    state->id = opened;
    state->watch = std::move(watch);
    if (former || opened) continue;
    state->failure = std::move(failure);
    // Without this the loop would try again at once and without end; now id 0 is as wanted.
    state->isWanted = false;  // until somebody asks again
  }
  // Still under the lock of the loop's last test, so a wish is either seen by that test or finds
  // isBusy false and starts a thread.
  state->isBusy = false;
  state->settled.notify_all();
}

bool SoundDevice::IsOpening() const {
  std::lock_guard lock(m_State->mutex);
  return m_State->isWanted && m_State->isBusy;
}

bool SoundDevice::IsLate() const {
  constexpr auto kLongest = std::chrono::seconds(10);
  std::lock_guard lock(m_State->mutex);
  // Work sets since at each pass, so a slow close and the opening after it are timed apart.
  return m_State->isWanted && m_State->isBusy && Moment::now() - m_State->since > kLongest;
}

bool SoundDevice::IsOpen() const {
  std::lock_guard lock(m_State->mutex);
  return m_State->isWanted && !m_State->isBusy && m_State->IsAsWanted();
}

std::string SoundDevice::Failure() const {
  std::lock_guard lock(m_State->mutex);
  return m_State->failure;
}

bool SoundDevice::Read(std::span<float> samples) {
  const auto size = uint32_t(samples.size_bytes());
  std::lock_guard lock(m_State->mutex);
  return m_State->isWanted && !m_State->isBusy && m_State->id && SDL_GetQueuedAudioSize(m_State->id) >= size &&
         SDL_DequeueAudio(m_State->id, samples.data(), size) == size;
}

bool SoundDevice::HasMicrophone() {
  if (!SoundSystem::Begin()) return false;
  // The watch is gone at the end of this statement, before End; its constructor needs SDL's sound
  // running.
  const bool isThere = MicrophoneWatch().IsThere();
  SoundSystem::End();
  return isThere;
}

void SoundDevice::LeaveThread() { SDL_TLSCleanup(); }

}  // namespace engine
