/*
 * Sets the view's height from its content, then places the thumb by its anchors.
 */
#include "ui/widgets/UIGrowingScroll.h"

#include "engine/canvas/Graphic.h"
#include "engine/canvas/ScrollView.h"
#include "engine/world/Object.h"

namespace game {

REGISTER(UIGrowingScroll);

void UIGrowingScroll::Fit(Axis axis) {
  if (axis != Axis::Y) return;
  ScrollView& view = *Get<ScrollView>();
  float height = view.content->Size().y;
  GetRect()->SetSize(axis, std::min(height, maxHeight));
  view.vertical = height > maxHeight;
  if (std::exchange(m_ContentHeight, height) != height) {  // another text is read from its top
    view.content->SetAnchoredPosition({});
    view.velocity = {};
  }

  thumb->SetEnabled(view.vertical);
  if (!view.vertical) return;
  // With a limit of 600 and content of 1000, 0.6 is seen; at position 1 the thumb spans 0.4 to 1.
  // The clamp keeps it on its track when the position leaves 0..1.
  float seen = maxHeight / height, below = std::clamp(view.NormalizedPosition().y, 0.0f, 1.0f) * (1 - seen);
  thumb->GetRect()->SetAnchorMin({1, below});
  thumb->GetRect()->SetAnchorMax({1, below + seen});
}

}  // namespace game
