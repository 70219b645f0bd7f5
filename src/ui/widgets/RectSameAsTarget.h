/*
 * Keeps a rectangle as large as another, in width, height or both.
 */
#pragma once

#include "engine/canvas/UiRect.h"
#include "foundation/core/Engine.h"

namespace game {

// As large as another rectangle.
class RectSameAsTarget : public Component {
  DESCRIBED(RectSameAsTarget, Component)
  NEEDS_TRANSFORM(UiRect)

 public:
  // Must be set before creation, since OnCreate already reads its size.
  FIELD(target, Ref<UiRect>);
  FIELD(setWidth, bool) = true;
  FIELD(setHeight, bool) = true;
  // Added to the target's size; negative values make this one smaller.
  FIELD(sizeOffset, Vector2);
  FIELD(updateIntervalFrames, int) = 5;  // 0: only at creation

  void UpdateRect();

  void OnCreate() override { UpdateRect(); }
  void OnEachFrame() override;
};

}  // namespace game
