/*
 * Keeps the materials that a renderer draws with and tells the Painter when it comes and goes.
 * Materials() fills m_Slots on first use, from the shared list or else the default material, and
 * the other methods go through it. OwnMaterial() puts private copies into the slots, while
 * SetMaterials() keeps these out of the shared list.
 */
#include "engine/graphics/Renderer.h"

#include "engine/base/Json.h"
#include "engine/graphics/Painter.h"
#include "engine/world/Resources.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(Renderer);

Renderer::~Renderer() = default;

void Renderer::OnEnabled() { Painter::Current->Enter(*this); }
void Renderer::OnDisabled() { Painter::Current->Leave(*this); }

const List<Ref<Material>>& Renderer::Materials() const {
  if (m_Slots.IsAbsent()) {
    m_Slots = materials;
    if (m_Slots.IsAbsent()) {
      m_Slots = List<Ref<Material>>::Empty();
      if (Ref<Material> usual = DefaultMaterial()) m_Slots.Add(usual);
    }
  }
  return m_Slots;
}

Ref<Material> Renderer::Usual(const char* path) { return Resources::Load<Material>(path); }

void Renderer::SetMaterials(List<Ref<Material>> value) {
  Materials();
  materials = value;
  // What a copy of this renderer starts with doesn't end with this one.
  for (Ref<Material>& material : materials)
    for (const Own& own : m_Own)
      if (material == own.material.get()) material = own.source;
  // Absent means not filled yet, so an absent value becomes an empty list; otherwise Materials()
  // would fill the slots again.
  m_Slots = std::move(value);
  if (m_Slots.IsAbsent()) m_Slots = List<Ref<Material>>::Empty();
}

Material& Renderer::OwnMaterial(int slot) {
  Materials();
  if (slot < 0) throw ArgumentRangeFault("slot");
  while (m_Slots.Count() <= slot) m_Slots.Add({});
  Ref<Material>& place = m_Slots[slot];
  for (const Own& own : m_Own)
    if (place == own.material.get()) return *own.material;
  // Remembers the slot's material as source before the slot is overwritten. m_Own may move its
  // entries as it grows, but the materials stay in place, so references given out earlier hold.
  Own& own = m_Own.emplace_back(Own{std::make_unique<Material>(), place});
  if (place) own.material->CopyFrom(*place);
  place = own.material.get();
  return *own.material;
}

const Material* Renderer::MaterialAt(int slot) const {
  const auto& slots = Materials();
  return slot < slots.Count() ? slots[slot].Get() : nullptr;
}

// A box around the turned one.
Bounds Renderer::Moved(const Bounds& bounds, const Transform& transform) {
  Matrix4 matrix = transform.WorldMatrix();
  // Each column adds its absolute share, so the box covers every corner: extents (2, 1, 0) turned
  // by 45 degrees about z reach 1.41 + 0.71 = 2.12 along x.
  auto whole = [](Vector4 column, float by) {
    return Vector3(std::abs(column.x), std::abs(column.y), std::abs(column.z)) * by;
  };
  Vector3 e = bounds.extents;
  return {matrix.Point(bounds.center), whole(matrix.x, e.x) + whole(matrix.y, e.y) + whole(matrix.z, e.z)};
}

}  // namespace engine
