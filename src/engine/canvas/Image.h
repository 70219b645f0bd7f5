#pragma once

#include "engine/canvas/Graphic.h"
#include "engine/graphics/Sprite.h"

namespace engine {

enum class ImageKind { Simple, Sliced, Filled };  // Sliced: the sprite's borders keep their size
ENUM_NAMES(ImageKind, Simple, Sliced, Filled)

enum class FillWay { Right, Left, Up, Down, Clockwise, CounterClockwise };  // the last two from the top
ENUM_NAMES(FillWay, Right, Left, Up, Down, Clockwise, CounterClockwise)

// A sprite; without one, a plain rectangle.
class Image : public Graphic {
  DESCRIBED(Image, Graphic)

 public:
  FIELD(sprite, Ref<Sprite>);
  FIELD(kind, ImageKind) = ImageKind::Simple;
  FIELD(fillWay, FillWay) = FillWay::Right;
  FIELD(fillAmount, float) = 1;      // shown within 0 to 1, kept as written
  FIELD(pixelsPerUnit, float) = 1;   // of the sprite, for its borders and its own size
  FIELD(keepsAspect, bool) = false;  // as large as fits, in the middle

  void OnEnabled() override;
  float PreferredSize(Axis axis) const override;
  void Draw(DrawList& list) override;
};

}  // namespace engine
