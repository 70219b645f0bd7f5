#pragma once

#include "engine/canvas/Image.h"
#include "foundation/core/Engine.h"

namespace game {

// Shows only outside the masks above it.
class UIInvertedMaskImage : public Image {
  DESCRIBED(UIInvertedMaskImage, Image)

 public:
  Ref<Material> MaterialForDrawing() override;
};

}  // namespace game
