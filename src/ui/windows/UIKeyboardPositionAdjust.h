#pragma once

#include "engine/canvas/UiRect.h"
#include "foundation/core/Engine.h"

namespace game {

// Lifts its rectangle while the keyboard covers the lower part of the screen.
class UIKeyboardPositionAdjust : public Component {
  DESCRIBED(UIKeyboardPositionAdjust, Component)
  NEEDS_TRANSFORM(UiRect)

 public:
  FIELD(lerpSpeed, float) = 0.2f;  // at 60 frames a second
  FIELD(visibleRelativePosition, Vector2) = Vector2(0, 100);

  Vector2 TargetPosition() const;

  void OnCreate() override { initPosition = Rect().AnchoredPosition(); }
  void OnEachFrame() override;

 private:
  UiRect& Rect() const { return static_cast<UiRect&>(*GetTransform()); }
  Vector2 initPosition;
};

}  // namespace game
