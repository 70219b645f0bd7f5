/*
 * Reads from the X11 event inside an SDL event who has the keyboard and whether Control is held;
 * without X11 both functions answer nothing.
 */
#include "engine/input/KeyboardGrab.h"

#include <SDL2/SDL_events.h>
#include <SDL2/SDL_syswm.h>

namespace engine {

#ifdef SDL_VIDEO_DRIVER_X11

namespace {

// Other events give a zeroed XEvent, whose type matches none that the callers ask for.
XEvent ToldByX(const SDL_Event& event) {
  const bool isX = event.type == SDL_SYSWMEVENT && event.syswm.msg->subsystem == SDL_SYSWM_X11;
  return isX ? event.syswm.msg->msg.x11.event : XEvent{};
}

}  // namespace

std::optional<bool> KeyboardGrabOf(const SDL_Event& event) {
  const XEvent told = ToldByX(event);
  if (told.type == FocusOut && told.xfocus.mode == NotifyGrab) return true;
  if (told.type == FocusIn && told.xfocus.mode == NotifyUngrab) return false;
  return {};
}

std::optional<bool> HasControl(const SDL_Event& event) {
  const XEvent told = ToldByX(event);
  if (told.type != KeyPress && told.type != KeyRelease) return {};
  // X gives the modifiers as they were just before the event, so the press of Control itself
  // answers false.
  return (told.xkey.state & ControlMask) != 0;
}

#else

std::optional<bool> KeyboardGrabOf(const SDL_Event&) { return {}; }
std::optional<bool> HasControl(const SDL_Event&) { return {}; }

#endif

}  // namespace engine
