#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Text.h"
#include "engine/base/Vector2.h"

union SDL_Event;

namespace engine {

// The system's window with the graphics context of the current world. Without one the world is headless.
class Window {
 public:
  struct Settings {
    Text title = "Brawl";
    int width = 0, height = 0;  // none: as suits the screen, or 1280 x 720 while hidden
    bool isHidden = false;      // no display is needed; for tests
  };

  // Loads the system's graphics on a thread of its own, which takes as long as much else of a start. Open waits for it.
  static void Prepare(bool isHidden);
  // False, and the world stays headless, where no graphics device is found.
  static bool Open(const Settings& settings);
  static bool HasDisplay();  // also if it can't show the game; once Open was tried
  static bool IsOpen();

  static Vector2 Size();  // in the system's points, as its events count
  static Vector2 PixelSize();
  static bool IsHidden();
  static bool DrawsInSoftware();  // without a graphics card, so that each pixel counts
  static void Present();          // with this frame's calls

  // All that the system tells, also while the application is paused.
  static inline PerWorld<Event<const SDL_Event*>> OnEvent;
};

}  // namespace engine
