/*
 * Slides a rectangle towards its place with or without the keyboard, by a share of the remaining
 * way each frame.
 */
#include "ui/windows/UIKeyboardPositionAdjust.h"

#include "engine/input/ScreenKeyboard.h"
#include "engine/world/Clock.h"

namespace game {

REGISTER(UIKeyboardPositionAdjust);

Vector2 UIKeyboardPositionAdjust::TargetPosition() const {
  return ScreenKeyboard::IsVisible() ? initPosition + visibleRelativePosition : initPosition;
}

void UIKeyboardPositionAdjust::OnEachFrame() {
  float part = Clock::RealShare(lerpSpeed);
  Vector2 position = Rect().AnchoredPosition();
  // With a share of 0.2 and 100 to go it moves 20, then 16.
  Rect().SetAnchoredPosition(position + (TargetPosition() - position) * part);
}

}  // namespace game
