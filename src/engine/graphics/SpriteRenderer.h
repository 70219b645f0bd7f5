#pragma once

#include "engine/graphics/Renderer.h"
#include "engine/graphics/Sprite.h"

namespace engine {

// A flat picture in the world, in its object's xy plane.
class SpriteRenderer : public Renderer {
  DESCRIBED(SpriteRenderer, Renderer)

 public:
  FIELD(sprite, Ref<Sprite>);
  FIELD(color, Color) = Color::White();
  FIELD(facesCamera, bool) = false;

  Bounds WorldBounds() const override;
  void Draw(DrawList& list) override;

 protected:
  Ref<Material> DefaultMaterial() const override { return Usual("Materials/Sprite"); }
};

}  // namespace engine
