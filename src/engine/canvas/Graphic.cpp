/*
 * Settles which material a graphic is drawn with: its own copy while that still stems from
 * `material`, else `material` itself, else the usual one.
 */
#include "engine/canvas/Graphic.h"

#include "engine/graphics/DrawList.h"
#include "engine/world/Resources.h"

namespace engine {

REGISTER(Graphic);

Graphic::~Graphic() = default;

Ref<Material> Graphic::Usual() {
  // Compares pointers, not letters; a class that returns another literal, as Label does for
  // overlay, causes a new load.
  if (const char* path = UsualMaterial(); path != m_UsualPath || !m_Usual) {
    m_Usual = Resources::Load<Material>(path);
    m_UsualPath = path;
  }
  return m_Usual;
}

Material& Graphic::OwnMaterial() {
  // Another `material` makes a new copy, and changes made to the former copy are lost.
  if (!m_Own || m_OwnFrom != material) {
    m_Own = std::make_unique<Material>();
    m_OwnFrom = material;
    if (Ref<Material> from = material ? material : Usual()) m_Own->CopyFrom(*from);
  }
  return *m_Own;
}

Ref<Material> Graphic::MaterialForDrawing() {
  if (m_Own && m_OwnFrom == material) return m_Own.get();
  return material ? material : Usual();
}

void Graphic::AddQuad(DrawList& list, const QuadStyle& style, Rect place, Rect uv, Color color) {
  Vector2 low = place.Min(), high = place.Max(), uvLow = uv.Min(), uvHigh = uv.Max();
  DrawVertex* corner = list.AddQuads(style, 1);
  corner[0] = {low, uvLow, {}, color};
  corner[1] = {Vector2(low.x, high.y), {uvLow.x, uvHigh.y}, {}, color};
  corner[2] = {high, uvHigh, {}, color};
  corner[3] = {Vector2(high.x, low.y), {uvHigh.x, uvLow.y}, {}, color};
}

}  // namespace engine
