/*
 * Keeps track of whether PulseAudio's default source is a real input or the monitor of a sink. The
 * constructor starts from SDL's count of devices; under the pulseaudio or pipewire driver it then
 * runs a loop thread and waits until the first answer or a failed connection settles the matter.
 * Later server events make that thread ask again, and IsThere reads the atomic result without a
 * lock.
 */
#include "engine/audio/MicrophoneWatch.h"

#include <SDL2/SDL.h>
#include <pulse/pulseaudio.h>

namespace engine {

MicrophoneWatch::MicrophoneWatch() : m_IsThere(SDL_GetNumAudioDevices(1) != 0) {  // below 0 it can't say
  const char* driver = SDL_GetCurrentAudioDriver();
  const std::string_view name = driver ? driver : "";
  if (name != "pulseaudio" && name != "pipewire") return;
  m_Loop = pa_threaded_mainloop_new();
  m_Server = pa_context_new(pa_threaded_mainloop_get_api(m_Loop), "microphone watch");
  pa_context_set_state_callback(
      m_Server, [](pa_context*, void* self) { static_cast<MicrophoneWatch*>(self)->OnState(); }, this);
  pa_context_set_subscribe_callback(
      m_Server,
      [](pa_context*, pa_subscription_event_type_t, uint32_t, void* self) {
        static_cast<MicrophoneWatch*>(self)->Ask();
      },
      this);
  pa_threaded_mainloop_start(m_Loop);
  // Callbacks run with this lock held, so none can settle between the test of m_IsSettled and the
  // wait, which gives the lock up while it sleeps.
  pa_threaded_mainloop_lock(m_Loop);
  pa_context_connect(m_Server, nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr);
  while (!m_IsSettled) pa_threaded_mainloop_wait(m_Loop);
  pa_threaded_mainloop_unlock(m_Loop);
}

MicrophoneWatch::~MicrophoneWatch() {
  if (!m_Loop) return;
  // First the thread has to end: then no callback can reach this object while its context goes.
  pa_threaded_mainloop_stop(m_Loop);
  pa_context_disconnect(m_Server);
  pa_context_unref(m_Server);
  pa_threaded_mainloop_free(m_Loop);
}

void MicrophoneWatch::OnState() {
  const pa_context_state_t state = pa_context_get_state(m_Server);
  if (!PA_CONTEXT_IS_GOOD(state)) return Settle();  // SDL notices by itself
  if (state != PA_CONTEXT_READY) return;
  pa_operation_unref(pa_context_subscribe(m_Server, PA_SUBSCRIPTION_MASK_SERVER, nullptr, nullptr));
  Ask();
}

void MicrophoneWatch::Ask() {
  pa_operation* question = pa_context_get_source_info_by_name(
      m_Server, "@DEFAULT_SOURCE@",
      [](pa_context*, const pa_source_info* source, int end, void* watch) {
        if (end > 0) return;  // after the answer
        auto self = static_cast<MicrophoneWatch*>(watch);
        // After an error source is null, which counts as no microphone.
        self->m_IsThere = source && source->monitor_of_sink == PA_INVALID_INDEX;
        self->Settle();
      },
      this);
  if (question) pa_operation_unref(question);
}

void MicrophoneWatch::Settle() {
  m_IsSettled = true;
  pa_threaded_mainloop_signal(m_Loop, 0);
}

}  // namespace engine
