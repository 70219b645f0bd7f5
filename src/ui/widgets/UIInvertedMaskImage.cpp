/*
 * Changes the stencil comparison on its own material whenever that is fetched for drawing.
 */
#include "ui/widgets/UIInvertedMaskImage.h"

namespace game {

REGISTER(UIInvertedMaskImage);

Ref<Material> UIInvertedMaskImage::MaterialForDrawing() {
  Material& own = OwnMaterial();
  own.SetInt("_StencilComp", 6);
  return &own;
}

}  // namespace game
