#pragma once

#include "engine/graphics/Renderer.h"

namespace engine {

// Pictures that lie on the ground: shadows, footprints, marks. They come from one atlas and are drawn together.
class DecalBatch : public Renderer {
  DESCRIBED(DecalBatch, Renderer)

 public:
  FIELD(columns, int) = 1;  // of the atlas, whose pictures are counted from its upper left
  FIELD(rows, int) = 1;

  // For this frame only. It lies in the rotation's xy plane.
  void Add(Vector3 position, Vector2 size, int atlasIndex, Color32 color, Quaternion rotation);

  Bounds WorldBounds() const override;
  void Draw(DrawList& list) override;
  void OnCreate() override;

 protected:
  Ref<Material> DefaultMaterial() const override { return Usual("Materials/Shadow"); }

 private:
  struct Decal {
    Vector3 position;
    Quaternion rotation;
    Vector2 size;
    int index;
    Color32 color;
  };
  void Clear() { m_Decals.clear(); }
  std::vector<Decal> m_Decals;
};

}  // namespace engine
