/*
 * Draws a sprite as one quad, in its object's plane or turned to the camera. Size in the world is
 * the sprite's pixels divided by pixelsPerUnit, then scaled by the transform, and the pivot is the
 * point that sits on the object's position.
 */
#include "engine/graphics/SpriteRenderer.h"

#include "engine/base/Json.h"
#include "engine/graphics/DrawList.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(SpriteRenderer);

Bounds SpriteRenderer::WorldBounds() const {
  Vector2 size = sprite ? sprite->Area() / std::max(sprite->pixelsPerUnit, 1e-3f) : Vector2();
  // The whole diagonal in every direction, so the bounds hold for a pivot anywhere within the
  // picture, and also when it turns to the camera.
  return Moved({{}, Vector3(Length(size))}, *GetTransform());
}

void SpriteRenderer::Draw(DrawList& list) {
  const Material* material = MaterialAt(0);
  if (!sprite || !material) return;
  Sprite::Place place = sprite->Where();
  // There may be no texture to draw from, even with a sprite.
  if (!place.texture) return;
  const Transform& transform = *GetTransform();
  Vector3 right = transform.Right(), up = transform.Up(), scale = transform.WorldScale();
  if (facesCamera) right = list.GetView().right, up = list.GetView().up;
  Vector2 size = sprite->Area() / std::max(sprite->pixelsPerUnit, 1e-3f);
  right *= size.x * scale.x, up *= size.y * scale.y;
  // The lower left corner; the others follow from it by way of upper left and upper right.
  Vector3 low = transform.Position() - right * sprite->pivot.x - up * sprite->pivot.y;
  DrawVertex* corner = list.AddQuads({.material = material, .texture = place.texture}, 1);
  Vector2 from = place.uv.Min(), to = place.uv.Max();
  corner[0] = {low, from, {}, color};
  corner[1] = {low + up, {from.x, to.y}, {}, color};
  corner[2] = {low + up + right, to, {}, color};
  corner[3] = {low + right, {to.x, from.y}, {}, color};
}

}  // namespace engine
