#pragma once

#include "engine/world/Component.h"
#include "ui/widgets/AspectMode.h"

namespace game {

// Gives its rectangle the shape of the picture on it.
class ImageAspectRatioFitter : public Component {
  DESCRIBED(ImageAspectRatioFitter, Component)
  NEEDS_TRANSFORM(UiRect)

 public:
  FIELD(aspectMode, AspectMode) = AspectMode::None;

  void Init();
  CALLABLE(Rebuild) void Rebuild();

 private:
  UiRect& Rect() const { return static_cast<UiRect&>(*GetTransform()); }

  // Described, so that the copy of a fitted one knows its room.
  FIELD(inited, bool) = false;
  FIELD(initialDeltaSize, Vector2);
};

}  // namespace game
