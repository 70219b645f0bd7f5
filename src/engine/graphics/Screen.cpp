/*
 * Answers how large the screen is and converts between it and the window. Each world has its own
 * State; a width or height of 0 there falls back on the window, or on a fixed size when headless.
 * The other measures derive from Width() and Height(), so they follow a new resolution at once.
 */
#include "engine/graphics/Screen.h"

#include <SDL2/SDL_video.h>

#include "engine/graphics/Painter.h"
#include "engine/graphics/Window.h"

namespace engine {
namespace {

struct State {
  int width = 0, height = 0;  // 0: the window's own
  Rect safeArea{0, 0, 1, 1};
  float worldScale = 1;
  bool isCoarse = false;
  int quality = 2;
  int sleepTimeout = -2;
};
PerWorld<State> s_State;
constexpr Vector2 kHeadlessSize(1920, 1080);

// At least one pixel each way, since Tallness() and the conversions divide by it.
Vector2 WindowSize() { return Window::IsOpen() ? Max(Window::PixelSize(), Vector2(1)) : kHeadlessSize; }
// Without a window its points are the screen's pixels, so the conversions only flip y.
Vector2 WindowPoints() { return Window::IsOpen() ? Max(Window::Size(), Vector2(1)) : Screen::Size(); }

}  // namespace

int Screen::Width() { return s_State->width > 0 ? s_State->width : int(WindowSize().x); }
int Screen::Height() { return s_State->height > 0 ? s_State->height : int(WindowSize().y); }

// 1080 by 1920 gives 1.333 / 0.5625 = 2.37; 1920 by 1080 would give 0.75 and is held at 1.
float Screen::Tallness() { return std::max(1.0f, 4.0f / 3 / (float(Width()) / float(Height()))); }

void Screen::SetResolution(int width, int height) {
  s_State->width = std::clamp(width, 0, 8192);
  s_State->height = std::clamp(height, 0, 8192);
  OnResized->RaiseGuarded();
}

Rect Screen::SafeArea() {
  Rect area = s_State->safeArea;
  return {area.Min() * Size(), area.Size() * Size()};
}
void Screen::SetSafeArea(Rect area) { s_State->safeArea = area; }

Vector2 Screen::FromWindow(Vector2 point) {
  const Vector2 window = WindowPoints();
  // Window points count down from the top, screen pixels up from the bottom. In a window of 800 by
  // 600 points on a screen of 1600 by 1200, (200, 150) becomes (400, 900).
  return {point.x / window.x * float(Width()), (1 - point.y / window.y) * float(Height())};
}
Vector2 Screen::ToWindow(Vector2 place) {
  return Vector2(place.x / float(Width()), 1 - place.y / float(Height())) * WindowPoints();
}

float Screen::WorldScale() { return s_State->worldScale; }
void Screen::SetWorldScale(float scale) { s_State->worldScale = std::clamp(scale, 0.05f, 1.0f); }
Vector2 Screen::WorldSize() {
  Vector2 size = Size() * WorldScale();
  return Max(Vector2(std::round(size.x), std::round(size.y)), Vector2(1));
}
bool Screen::IsCoarse() { return s_State->isCoarse; }
void Screen::SetCoarse(bool isCoarse) { s_State->isCoarse = isCoarse; }

int Screen::QualityLevel() { return s_State->quality; }
void Screen::SetQualityLevel(int level) { s_State->quality = std::clamp(level, 0, 2); }

int Screen::SleepTimeout() { return s_State->sleepTimeout; }
void Screen::SetSleepTimeout(int seconds) {
  s_State->sleepTimeout = seconds;
  if (!Window::IsOpen()) return;
  if (seconds == -1)
    SDL_DisableScreenSaver();
  else
    SDL_EnableScreenSaver();
}

void Screen::DrawWhenReady() {
  // Patience stays as it is while no window shows.
  if (Window::IsOpen() && !Window::IsHidden()) Painter::Current->patience = Painter::Patience::UntilWhole;
}
Picture Screen::Capture() { return Painter::Current->Capture(); }
Screen::Counts Screen::LastCounts() { return Painter::Current->counts; }

}  // namespace engine
