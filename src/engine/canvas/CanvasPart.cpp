/*
 * Keeps the enabled parts of an object listed on its rectangle, where the canvas walk reads them,
 * and measures rectangles in pixels.
 */
#include "engine/canvas/CanvasPart.h"

#include "engine/graphics/DrawList.h"

namespace engine {

REGISTER(CanvasPart);

void CanvasPart::OnEnabled() {
  auto& parts = GetRect()->m_Parts;
  auto isOlder = [](const CanvasPart* a, const CanvasPart* b) { return a->Id() < b->Id(); };
  // Sorted by id, so a part that is disabled and enabled again returns to its old place in the
  // drawing order.
  parts.insert(std::lower_bound(parts.begin(), parts.end(), this, isOlder), this);
}

void CanvasPart::OnDisabled() { std::erase(GetRect()->m_Parts, this); }

Rect CanvasState::ToPixels(const UiRect& rect) const {
  Vector2 low(1e9f), high(-1e9f);
  for (Vector3 corner : rect.WorldCorners()) {
    // Clip space runs from -1 to 1, pixels from 0 to the size: a middle 0 becomes 0.5, at a width
    // of 1920 pixel 960. The lower bound for w avoids dividing by zero or by the negative w of
    // corners behind the camera.
    Vector4 clip = view->toClip * Vector4(corner, 1);
    Vector2 at = (Vector2(clip.x, clip.y) / std::max(clip.w, 1e-4f) + Vector2(1)) / 2;
    at *= Vector2(float(view->width), float(view->height));
    low = Min(low, at), high = Max(high, at);
  }
  return {low, high - low};
}

}  // namespace engine
