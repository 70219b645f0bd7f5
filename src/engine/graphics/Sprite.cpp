/*
 * Makes sprites from textures and tells their size in pixels and where their picture is found.
 * Where asks the atlas first, so a sprite's uv may lie within a shared page.
 */
#include "engine/graphics/Sprite.h"

#include "engine/base/Json.h"
#include "engine/graphics/SpriteAtlas.h"
#include "engine/world/Resources.h"

namespace engine {

REGISTER(Sprite);

Ref<Sprite> Sprite::FromTexture(const Ref<Texture>& texture, Vector2 pivot, float pixelsPerUnit) {
  Sprite* sprite = Resources::Make<Sprite>();
  sprite->texture = texture;
  sprite->pivot = pivot;
  sprite->pixelsPerUnit = pixelsPerUnit;
  if (texture) sprite->SetName(texture->Name());
  return sprite;
}

Vector2 Sprite::Area() const { return area != Vector2() || !texture ? area : texture->Size(); }

Sprite::Place Sprite::Where() const {
  if (!texture) return {};
  Place whole = SpriteAtlas::Current->Find(*texture);
  if (area == Vector2()) return whole;
  // A width or height of zero would divide by zero below.
  Vector2 size(std::max(texture->width, 1), std::max(texture->height, 1));
  // Pixels of the texture become a share of the place it was given, be that a whole texture or a
  // piece of a page.
  auto inside = [&](Vector2 pixel) {
    return whole.uv.Min() + whole.uv.Size() * Vector2(pixel.x / size.x, pixel.y / size.y);
  };
  return {whole.texture, Rect(inside(corner), inside(corner + area) - inside(corner))};
}

}  // namespace engine
