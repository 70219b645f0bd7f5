#pragma once

#include "engine/canvas/Graphic.h"

namespace engine {

// A texture, or a part of it: what cameras, videos and downloads show. Nothing until there is one.
class RawImage : public Graphic {
  DESCRIBED(RawImage, Graphic)

 public:
  FIELD(texture, Ref<Texture>);
  FIELD(uv, Rect) = Rect(0, 0, 1, 1);

  float PreferredSize(Axis axis) const override;
  void Draw(DrawList& list) override;
};

}  // namespace engine
