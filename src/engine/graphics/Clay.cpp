#include "engine/graphics/Clay.h"

namespace engine {

Clay::Clay(const MeshPart& part) : m_Low(1e9f), m_High(-1e9f), m_Melt(std::max(part.melt, 1e-3f)) {
  for (const MeshPart& child : part.parts) {
    Matrix4 own = Matrix4::Pose(child.position, Euler(child.rotation), child.scale);
    m_Lumps.push_back({Solid(child, own), false});
    if (child.mirror) m_Lumps.push_back({Solid(child, Matrix4::Pose({}, {}, {-1, 1, 1}) * own), true});
  }
  for (const Lump& lump : m_Lumps) {
    m_Low = Min(m_Low, lump.solid.Around().Min());
    m_High = Max(m_High, lump.solid.Around().Max());
  }
}

// Like the smallest one, but rounder where several are near.
float Clay::Distance(Vector3 point) const {
  float least = 1e9f, sum = 0;
  for (const Lump& lump : m_Lumps) {
    float distance = lump.solid.Distance(point);
    if (distance < least) {
      sum = sum * std::exp((distance - least) / m_Melt * 4) + 1;
      least = distance;
    } else if (distance - least < m_Melt * 2) {
      sum += std::exp((least - distance) / m_Melt * 4);
    }
  }
  return least - std::log(sum) * m_Melt / 4;
}

void Clay::Weigh(Vector3 point, FunctionRef<void(const Lump&, float)> visit) const {
  float least = 1e9f;
  for (const Lump& lump : m_Lumps) least = std::min(least, lump.solid.Distance(point));
  for (const Lump& lump : m_Lumps) {
    float weight = std::exp((least - lump.solid.Distance(point)) / m_Melt * 6);
    if (weight >= 0.01f) visit(lump, weight);
  }
}

}  // namespace engine
