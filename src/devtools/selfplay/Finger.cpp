#include "devtools/selfplay/Finger.h"

#include "engine/canvas/CanvasWalk.h"
#include "engine/canvas/Graphic.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/world/Clock.h"
#include "ui/core/Clickable.h"

namespace game::Finger {
namespace {

constexpr int kPointer = 9, kMoves = 10;
constexpr double kRest = 0.2;  // s

// Who would hear of a click on it.
Ref<PointerClickHandler> HandlerOf(const Component& component) { return component.GetInParents<PointerClickHandler>(); }

// Lifts the finger also when its routine ends with the scene.
struct Held {
  explicit Held(Vector2 point) { Input::Press(kPointer, point); }
  ~Held() { Input::Release(kPointer); }
};

}  // namespace

Vector2 Middle(const UiRect& rect) {
  auto corners = rect.WorldCorners();
  return Vector2((corners[0] + corners[2]) / 2);
}

const char* Hindrance(const UiRect& rect) {
  if (!rect.GetObject()->IsActiveInHierarchy()) return "isn't shown";
  Vector2 at = Middle(rect);
  if (at.x < 0 || at.y < 0 || at.x > Screen::Size().x || at.y > Screen::Size().y) return "is off the screen";
  if (!HandlerOf(rect)) return "is no button";
  CanvasWalk::Touched top = CanvasWalk::Current->Find(at);
  if (!top.graphic || HandlerOf(*top.graphic) != HandlerOf(rect)) return "is covered";
  Ref<Clickable> button = rect.GetInParents<Clickable>();
  return !top.isInteractable || (button && !button->Interactable()) ? "can't be pressed" : nullptr;
}

bool IsTooEarly(const UiRect& rect) {
  Ref<Clickable> button = rect.GetInParents<Clickable>();
  return button && button->LastClickTime() > Clock::Real() - button->intervalBetweenClicks;
}

bool Reaches(const Ref<Component>& button) { return button && !Hindrance(*button->Get<UiRect>()); }

void Tap(Vector2 point) { Held finger(point); }
void Tap(const Component& button) { Tap(Middle(*button.Get<UiRect>())); }

Routine Drag(Vector2 from, Vector2 to) {
  Held finger(from);
  for (int move = 1; move <= kMoves; ++move) {
    co_await NextFrame();
    Input::MoveTo(kPointer, from + (to - from) * (float(move) / kMoves));
  }
  co_await RealSeconds(kRest);
}

}  // namespace game::Finger
