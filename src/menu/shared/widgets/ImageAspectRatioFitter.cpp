/*
 * Sizes by the sprite's width to height and hands the result to a layout element, if there is one,
 * as preferred size.
 */
#include "menu/shared/widgets/ImageAspectRatioFitter.h"

#include "engine/canvas/Image.h"
#include "engine/canvas/LayoutElement.h"

namespace game {

REGISTER(ImageAspectRatioFitter);

void ImageAspectRatioFitter::Init() {
  if (!std::exchange(inited, true)) initialDeltaSize = Rect().Size();
}

void ImageAspectRatioFitter::Rebuild() {
  Init();
  Ref<Sprite> sprite = Get<Image>()->sprite;
  if (!sprite || aspectMode == AspectMode::None) return;
  // These two modes measure against the first size; from the current one, each Rebuild would start
  // from the last one's result.
  bool keepsToRoom = aspectMode == AspectMode::FitIn || aspectMode == AspectMode::ExpandOut;
  Vector2 area = sprite->Area();
  Vector2 size =
      Utility::AdjustRectSize(Rect(), aspectMode, keepsToRoom ? initialDeltaSize : Rect().Size(), area.x / area.y);
  if (Ref<LayoutElement> layoutElement = Get<LayoutElement>()) {
    layoutElement->preferredWidth = size.x;
    layoutElement->preferredHeight = size.y;
  }
}

}  // namespace game
