/*
 * Paints a texture, or the part uv picks, as one quad over its rectangle, and wants to be as large
 * as that texture.
 */
#include "engine/canvas/RawImage.h"

#include "engine/graphics/DrawList.h"

namespace engine {

REGISTER(RawImage);

float RawImage::PreferredSize(Axis axis) const { return texture ? texture->Size()[int(axis)] : 0; }

void RawImage::Draw(DrawList& list) {
  if (!texture || !texture->CanPaintNow()) return;
  Ref<Material> shown = MaterialForDrawing();
  if (shown) AddQuad(list, {.material = shown.Get(), .texture = texture.Get()}, GetRect()->LocalRect(), uv, color);
}

}  // namespace engine
