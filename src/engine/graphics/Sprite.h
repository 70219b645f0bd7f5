#pragma once

#include "engine/base/Rect.h"
#include "engine/graphics/Texture.h"

namespace engine {

// A texture, or a part of one, as a picture of a certain size.
class Sprite : public Asset {
  DESCRIBED(Sprite, Asset)

 public:
  // It lasts until Resources::Unload.
  static Ref<Sprite> FromTexture(const Ref<Texture>& texture, Vector2 pivot = Vector2(0.5f), float pixelsPerUnit = 100);

  FIELD(texture, Ref<Texture>);
  FIELD(corner, Vector2);  // lower left, in pixels
  FIELD(area, Vector2);    // in pixels; zero: the whole texture
  FIELD(pivot, Vector2) = Vector2(0.5f);
  FIELD(pixelsPerUnit, float) = 100;
  FIELD(border, Vector4);  // left, lower, right, upper: pixels that keep their size when it is stretched

  int PixelWidth() const { return int(Area().x); }
  int PixelHeight() const { return int(Area().y); }
  Vector2 Area() const;

  // What to draw: small pictures share one texture, so that many of them take one call to the driver.
  struct Place {
    Texture* texture = nullptr;
    Rect uv;
  };
  Place Where() const;
};

}  // namespace engine
