/*
 * Treats a recipe's parts as lumps whose distances blend into one smooth surface, with melt as the
 * width of the blend. Distance tells where that surface is, Weigh how much each lump has to do
 * with a point.
 */
#include "engine/graphics/Clay.h"

namespace engine {
namespace {

std::vector<Clay::Lump> LumpsOf(const MeshPart& part) {
  std::vector<Clay::Lump> lumps;
  for (const MeshPart& child : part.parts) {
    Matrix4 own = Matrix4::Pose(child.position, Euler(child.rotation), child.scale);
    lumps.push_back({Solid(child, own), false});
    // The flip comes after the part's own pose, so it mirrors across the recipe's x = 0, not the
    // part's.
    if (child.mirror) lumps.push_back({Solid(child, Matrix4::Pose({}, {}, {-1, 1, 1}) * own), true});
  }
  return lumps;
}

}  // namespace

Clay::Clay(const MeshPart& part) : Clay(LumpsOf(part), std::max(part.melt, 1e-3f)) {}

// Without lumps m_Low stays above m_High, so ask IsEmpty before using them.
Clay::Clay(std::vector<Lump> lumps, float melt) : m_Lumps(std::move(lumps)), m_Low(1e9f), m_High(-1e9f), m_Melt(melt) {
  for (const Lump& lump : m_Lumps) {
    m_Low = Min(m_Low, lump.solid.Around().Min());
    m_High = Max(m_High, lump.solid.Around().Max());
  }
}

std::pair<Clay, Clay> Clay::Split(float thickness) const {
  std::vector<Lump> thick, thin;
  for (const Lump& lump : m_Lumps) (lump.solid.Thickness() < thickness ? thin : thick).push_back(lump);
  return {Clay(std::move(thick), m_Melt), Clay(std::move(thin), m_Melt)};
}

float Clay::Thinnest() const {
  float least = 1e9f;
  for (const Lump& lump : m_Lumps) least = std::min(least, lump.solid.Thickness());
  return least;
}

// Like the smallest one, but rounder where several are near.
float Clay::Distance(Vector3 point) const {
  float least = 1e9f, sum = 0;
  for (const Lump& lump : m_Lumps) {
    float distance = lump.solid.Distance(point);
    if (distance < least) {
      // The sum is kept relative to the nearest lump so far and rescaled when a nearer one turns
      // up. One lump alone gives sum 1 and its exact distance; two at 0.1 with melt 0.2 give about
      // 0.065.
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
    // The nearest lump weighs 1, and one that is farther by about 0.77 of melt drops out. The
    // weights do not add up to 1.
    float weight = std::exp((least - lump.solid.Distance(point)) / m_Melt * 6);
    if (weight >= 0.01f) visit(lump, weight);
  }
}

}  // namespace engine
