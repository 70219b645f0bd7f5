/*
 * Records where the object was and paints that way as ribbons. OnLateFrame drops points older than
 * `seconds` and adds new ones; Draw then gives them a width and a colour by their age. A pause in
 * emitting starts a new piece, so that no ribbon spans the gap.
 */
#include "engine/graphics/TrailRenderer.h"

#include "engine/base/Json.h"
#include "engine/world/Clock.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(TrailRenderer);

void TrailRenderer::OnEnabled() {
  Renderer::OnEnabled();
  Clear();
}

void TrailRenderer::OnLateFrame() {
  double now = Clock::Now();
  std::erase_if(m_Points, [&](const Point& point) { return now - point.time > seconds; });
  if (!std::exchange(m_WasEmitting, isEmitting) && isEmitting) m_IsNewPiece = true;
  if (!isEmitting) return;
  Vector3 position = GetTransform()->Position();
  bool isFar = m_Points.empty() || Distance(m_Points.back().position, position) >= minDistance;
  if (m_IsNewPiece || isFar) m_Points.push_back({position, now, std::exchange(m_IsNewPiece, false)});
}

Bounds TrailRenderer::WorldBounds() const {
  Bounds bounds{GetTransform()->Position(), {}};
  for (const Point& point : m_Points) bounds.Include(point.position);
  bounds.extents += Vector3(std::max(startWidth, endWidth));
  return bounds;
}

void TrailRenderer::Draw(DrawList& list) {
  const Material* material = MaterialAt(0);
  if (!material || m_Points.empty()) return;
  m_Ribbon.clear();
  auto add = [&](Vector3 position, float age) {
    // At 0.25 of 0.5 seconds t is 0.5, half way to the end values; the lower limit avoids dividing
    // by zero.
    float t = Clamp01(age / std::max(seconds, 1e-3f));
    m_Ribbon.push_back({position, LerpUnclamped(startWidth, endWidth, t), LerpUnclamped(startColor, endColor, t)});
  };
  for (const Point& point : m_Points) {
    if (point.isFirst) {
      LineRenderer::DrawRibbon(list, *material, m_Ribbon, {}, 0);
      m_Ribbon.clear();
    }
    add(point.position, float(Clock::Now() - point.time));
  }
  // The last point may lie up to minDistance behind, so the ribbon goes on to the object itself.
  if (isEmitting) add(GetTransform()->Position(), 0);
  LineRenderer::DrawRibbon(list, *material, m_Ribbon, {}, 0);
}

}  // namespace engine
