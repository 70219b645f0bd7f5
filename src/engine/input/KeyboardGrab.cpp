#include "engine/input/KeyboardGrab.h"

#include <SDL2/SDL_events.h>
#include <SDL2/SDL_syswm.h>

namespace engine {

std::optional<bool> KeyboardGrabOf(const SDL_Event& event) {
#ifdef SDL_VIDEO_DRIVER_X11
  if (event.type != SDL_SYSWMEVENT || event.syswm.msg->subsystem != SDL_SYSWM_X11) return {};
  const XEvent& told = event.syswm.msg->msg.x11.event;
  if (told.type == FocusOut && told.xfocus.mode == NotifyGrab) return true;
  if (told.type == FocusIn && told.xfocus.mode == NotifyUngrab) return false;
#endif
  return {};
}

}  // namespace engine
