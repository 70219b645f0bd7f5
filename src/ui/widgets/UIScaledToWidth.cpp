/*
 * Scales a rectangle uniformly so that its width fits its parent's.
 */
#include "ui/widgets/UIScaledToWidth.h"

namespace game {

REGISTER(UIScaledToWidth);

void UIScaledToWidth::Arrange(Axis axis) {
  const UiRect* around = GetRect()->Parent() ? As<UiRect>(*GetRect()->Parent()) : nullptr;
  float width = GetRect()->Size().x;
  if (axis != Axis::X || !around || width <= 0) return;
  float room = std::max(around->Size().x - 2 * margin, 0.0f);
  // A width of 600 in a parent of 320 with margin 10 gives 300 / 600 = 0.5.
  GetRect()->SetLocalScale(Vector3(std::min(room / width, largest)));
}

}  // namespace game
