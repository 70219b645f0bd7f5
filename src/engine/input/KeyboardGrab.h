#pragma once

#include <optional>

union SDL_Event;

namespace engine {

// Whether another program has the keyboard from this event on, as a list of windows or a locker does, or gives it back.
// The window keeps the focus meanwhile, and the system tells of no key.
std::optional<bool> KeyboardGrabOf(const SDL_Event& event);

// Whether Control was held when this key went down or up.
std::optional<bool> HasControl(const SDL_Event& event);

}  // namespace engine
