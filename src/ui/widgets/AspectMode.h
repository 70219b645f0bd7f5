#pragma once

#include "engine/canvas/UiRect.h"
#include "foundation/core/Engine.h"

namespace game {

// How a picture with a ratio of its own is fitted into a rectangle.
enum class AspectMode { None, WidthControlsHeight, HeightControlsWidth, FitIn, ExpandOut };
ENUM_NAMES(AspectMode, None, WidthControlsHeight, HeightControlsWidth, FitIn, ExpandOut)

namespace Utility {

// Gives the rectangle its new size, and returns it. Without a ratio it keeps the initial one.
inline Vector2 AdjustRectSize(UiRect& rect, AspectMode mode, Vector2 size, float ratio) {
  bool isWide = size.x > size.y * ratio;
  bool widthRules = mode == AspectMode::WidthControlsHeight || (mode == AspectMode::FitIn && !isWide) ||
                    (mode == AspectMode::ExpandOut && isWide);
  if (mode != AspectMode::None && ratio > 0)
    size = widthRules ? Vector2(size.x, size.x / ratio) : Vector2(size.y * ratio, size.y);
  rect.SetSize(size);
  return size;
}

}  // namespace Utility
}  // namespace game
