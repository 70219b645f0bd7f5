#pragma once

#include "engine/canvas/UiRect.h"

namespace engine {

struct View;

// What holds at a place of a canvas, gathered on the way there from its root.
struct CanvasState {
  const View* view = nullptr;
  Color tint = Color::White();
  Vector3 shift;               // in the world
  bool isInteractable = true;  // else presses end here and nobody hears them
  bool isTouchable = true;     // else pointers go through
  std::optional<Rect> clip;    // in pixels: outside nothing is drawn or touched
  int masks = 0;               // around it
  std::optional<Rect> masked;  // in pixels

  Rect ToPixels(const UiRect& rect) const;  // the box around it
};

// What a canvas meets as it goes through its objects: pictures and texts, and what changes how those below them show.
class CanvasPart : public Component {
  DESCRIBED(CanvasPart, Component)
  NEEDS_TRANSFORM(UiRect)

 public:
  UiRect* GetRect() const { return static_cast<UiRect*>(GetTransform()); }

  virtual void Enter(CanvasState& state) const {}  // changes what holds for its object and all below it

  void OnEnabled() override;  // whoever overrides these two calls them, too
  void OnDisabled() override;
};

}  // namespace engine
