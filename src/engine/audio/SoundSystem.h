#pragma once

#include <SDL2/SDL.h>

#include <mutex>

namespace engine {

// SDL's sound, which each open device keeps alive. Loudspeaker and microphone come and go on different threads, and SDL
// counts on one at a time.
class SoundSystem {
 public:
  static bool Begin() {
    std::lock_guard lock(s_Mutex);
    return SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
  }
  static void End() {
    std::lock_guard lock(s_Mutex);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
  }

  // Whoever has used it on a thread that isn't SDL's own calls this at the thread's end.
  static void LeaveThread() { SDL_TLSCleanup(); }

 private:
  static inline std::mutex s_Mutex;
};

}  // namespace engine
