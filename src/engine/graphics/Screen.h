#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Rect.h"
#include "engine/graphics/Picture.h"

namespace engine {

class DrawList;

// What the player sees. A headless process has one, too, on which nothing is drawn.
class Screen {
 public:
  static int Width();  // pixels of the present resolution
  static int Height();
  static Vector2 Size() { return {float(Width()), float(Height())}; }
  static inline PerWorld<Event<>> OnResized;
  // Where it is narrower than 4:3, interface and cameras keep that width and show so many times the height.
  static float Tallness();
  static Rect SafeArea();                            // without notches and round corners
  static void SetSafeArea(Rect area);                // for tests; in parts of the width and height
  static void SetResolution(int width, int height);  // what is drawn is stretched over the window
  // A place in the window, counted in its points from the upper left, as a place on the screen.
  static Vector2 FromWindow(Vector2 point);
  static Vector2 ToWindow(Vector2 place);

  // Cameras draw so much of its width and height, stretched over it; what lies over the screen stays sharp.
  static float WorldScale();
  static void SetWorldScale(float scale);
  static Vector2 WorldSize();
  static bool IsCoarse();  // cameras draw the meshes' coarse form
  static void SetCoarse(bool isCoarse);

  static int QualityLevel();  // 0 fastest, 1, 2 finest
  static void SetQualityLevel(int level);
  static int SleepTimeout();  // seconds until it darkens; -1 never, -2 as the system wants
  static void SetSleepTimeout(int seconds);

  // For the time that a player waits anyway: the driver makes the next picture ready, however long that takes, and the
  // game goes on beside it instead of waiting. Until then the window keeps the present one.
  static void DrawWhenReady();
  // Whether others wait for this world, as a match's guests do for their host. Then it leaves out a picture rather than
  // wait long for the driver.
  static inline PerWorld<bool (*)()> IsWorldAwaited;
  static Picture Capture();  // the last picture; empty when headless

  // After all cameras, in pixels: whoever draws over everything adds it here.
  static inline PerWorld<Event<DrawList*>> OnOverlay;

  struct Counts {
    int drawCalls = 0, triangles = 0;
  };
  static Counts LastCounts();  // of the last frame
};

}  // namespace engine
