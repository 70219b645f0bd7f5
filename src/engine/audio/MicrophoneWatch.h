#pragma once

#include <atomic>

struct pa_context;
struct pa_threaded_mainloop;

namespace engine {

// Whether the system's usual microphone is one, from moment to moment. A sound server that has none hands out what the
// loudspeaker plays, and moves to that whoever was listening to one. SDL doesn't tell, and takes a jack without a plug
// for a microphone.
class MicrophoneWatch {
 public:
  MicrophoneWatch();  // while SDL's sound runs; waits for an answer
  MicrophoneWatch(const MicrophoneWatch&) = delete;
  ~MicrophoneWatch();

  bool IsThere() const { return m_IsThere; }

 private:
  void OnState();
  void Ask();
  void Settle();

  std::atomic<bool> m_IsThere;
  bool m_IsSettled = false;  // guarded by the loop's lock
  pa_threaded_mainloop* m_Loop = nullptr;
  pa_context* m_Server = nullptr;
};

}  // namespace engine
