/*
 * Turns a row of points into a flat ribbon of textured quads, which faces the camera or keeps to
 * the plane of its object. Draw samples width and colour for each point into a buffer it uses
 * again, then hands that to DrawRibbon, which needs no renderer and so can serve other callers.
 * The bounds come from the same points but are worked out apart from drawing.
 */
#include "engine/graphics/LineRenderer.h"

#include "engine/base/Json.h"
#include "engine/graphics/DrawList.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(LineRenderer);

void LineRenderer::SetPoints(std::span<const Vector3> values) {
  points.Resize(int(values.size()));
  std::copy(values.begin(), values.end(), points.begin());
}

Bounds LineRenderer::WorldBounds() const {
  if (points.IsEmpty()) return {GetTransform()->Position(), {}};
  Bounds bounds{points[0], {}};
  for (Vector3 point : points) bounds.Include(point);
  if (!worldSpace) bounds = Moved(bounds, *GetTransform());
  // Half the width lies on either side of a point, so this margin covers width curves up to 2.
  bounds.extents += Vector3(widthMultiplier);
  return bounds;
}

void LineRenderer::Draw(DrawList& list) {
  const Material* material = MaterialAt(0);
  int count = points.Count();
  if (!material || count < 2) return;
  m_Ribbon.clear();
  // A closed line repeats its first point at the end: 4 points give 5 entries, with t at 0, 0.25,
  // 0.5, 0.75 and 1.
  for (int i = 0; i < count + (isClosed ? 1 : 0); ++i) {
    float t = float(i) / float(isClosed ? count : count - 1);
    Vector3 point = points[i % count];
    m_Ribbon.push_back({worldSpace ? point : GetTransform()->ToWorld(point), width.Evaluate(t) * widthMultiplier,
                        LerpUnclamped(startColor, endColor, t)});
  }
  std::optional<Vector3> normal;
  if (facing == LineFacing::ObjectZ) normal = GetTransform()->Forward();
  DrawRibbon(list, *material, m_Ribbon, normal, tile);
}

void LineRenderer::DrawRibbon(DrawList& list, const Material& material, std::span<const LinePoint> points,
                              std::optional<Vector3> normal, float tile) {
  if (points.size() < 2) return;
  float whole = 0, gone = 0;
  for (size_t i = 1; tile <= 0 && i < points.size(); ++i) whole += Distance(points[i].position, points[i - 1].position);
  Vector3 eye = list.GetView().eye, side;
  // Closed is told from equal ends here, so that the seam takes its direction from the neighbours
  // on both sides of it.
  bool isClosed = points.front().position == points.back().position && points.size() > 3;
  DrawVertex* corner = list.AddQuads({.material = &material}, int(points.size()) - 1);
  DrawVertex before[2];
  for (size_t i = 0; i < points.size(); ++i) {
    const LinePoint& point = points[i];
    Vector3 last = i > 0 ? points[i - 1].position : isClosed ? points[points.size() - 2].position : point.position;
    Vector3 next = i + 1 < points.size() ? points[i + 1].position : isClosed ? points[1].position : point.position;
    Vector3 across = Normalized(Cross(next - last, normal ? *normal : eye - point.position));
    // Where neighbours coincide or the line runs straight at the eye the cross product is zero,
    // and the last good side is kept.
    if (across != Vector3()) side = across;
    if (i > 0) gone += Distance(point.position, points[i - 1].position);
    // With a tile of 2, a ribbon of 5 metres ends at u = 2.5; without one u ends at 1.
    float u = tile > 0 ? gone / tile : whole > 0 ? gone / whole : 0;
    DrawVertex here[2] = {{point.position - side * (point.width / 2), {u, 0}, {}, point.color},
                          {point.position + side * (point.width / 2), {u, 1}, {}, point.color}};
    if (i > 0) {
      corner[0] = before[0], corner[1] = before[1], corner[2] = here[1], corner[3] = here[0];
      corner += 4;
    }
    std::copy_n(here, 2, before);
  }
}

}  // namespace engine
