/*
 * Copies the target's size, plus an offset, to its own rectangle, at creation and then every few
 * frames.
 */
#include "ui/widgets/RectSameAsTarget.h"

#include "engine/world/Clock.h"

namespace game {

REGISTER(RectSameAsTarget);

void RectSameAsTarget::OnEachFrame() {
  // The test for 0 comes first, as it also keeps the remainder from dividing by zero.
  if (updateIntervalFrames != 0 && Clock::Frames() % updateIntervalFrames == 0) UpdateRect();
}

void RectSameAsTarget::UpdateRect() {
  auto& rect = static_cast<UiRect&>(*GetTransform());
  Vector2 size = target->Size() + sizeOffset, old = rect.SizeDelta();
  rect.SetSizeDelta({setWidth ? size.x : old.x, setHeight ? size.y : old.y});
}

}  // namespace game
