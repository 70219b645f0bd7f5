#include "engine/navigation/NavGround.h"

#include <recastnavigation/Recast.h>

namespace engine {
namespace {

constexpr float kMostCells = 4e6f;  // a scene with a very wide floor gets larger ones
constexpr int kLongestEdge = 80;    // cells; long ones make poor ways
constexpr float kEdgeError = 0.7f;  // cells; more would cut corners

// Which way a surface looks, beside "walkable". The higher one wins where two meet.
enum Face : unsigned char { kDown = 1, kSteep = 2, kWalkable = RC_WALKABLE_AREA };

int Cells(float length, float cell) { return int(std::ceil(length / cell - 0.01f)); }
const int kClimbCells = Cells(NavGround::kStep, NavGround::kCellHeight);

template <class T, void (*Free)(T*)>
struct Holder : std::unique_ptr<T, decltype(Free)> {
  explicit Holder(T* held) : std::unique_ptr<T, decltype(Free)>(held, Free) {}
};
using Field = Holder<rcHeightfield, rcFreeHeightField>;
using CompactField = Holder<rcCompactHeightfield, rcFreeCompactHeightfield>;
using Contours = Holder<rcContourSet, rcFreeContourSet>;

// By its exact corners: a floor that is rounded out of the field is gone.
struct Extent {
  Vector3 low = Vector3(INFINITY), high = Vector3(-INFINITY);
  void Include(const NavGround::Solid& solid) {
    for (Vector3 corner : solid) {
      low = Min(low, corner);
      high = Max(high, corner);
    }
  }
};

Face FaceOf(Vector3 a, Vector3 b, Vector3 c) {
  float up = Normalized(Cross(b - a, c - a)).y;
  return up >= std::cos(NavGround::kSlope * kDegToRad) - 1e-4f ? kWalkable : up > 0.01f ? kSteep : kDown;
}

// Cuts the solid into columns in a field of its own, where its inside can be told from the space around it: nobody
// stands in a box, though the floor goes on below it.
void Add(const NavGround::Solid& solid, rcContext& context, rcHeightfield& field) {
  Extent extent;
  extent.Include(solid);
  auto [low, high] = extent;
  int left = std::clamp(int((low.x - field.bmin[0]) / field.cs), 0, field.width - 1);
  int front = std::clamp(int((low.z - field.bmin[2]) / field.cs), 0, field.height - 1);
  low = {field.bmin[0] + float(left) * field.cs, field.bmin[1], field.bmin[2] + float(front) * field.cs};
  int width = std::min(int((high.x - low.x) / field.cs) + 1, field.width - left);
  int depth = std::min(int((high.z - low.z) / field.cs) + 1, field.height - front);
  Field own(rcAllocHeightfield());
  rcCreateHeightfield(&context, *own, width, depth, &low.x, &high.x, field.cs, field.ch);
  for (size_t i = 0; i + 2 < solid.size(); i += 3)
    rcRasterizeTriangle(&context, &solid[i].x, &solid[i + 1].x, &solid[i + 2].x,
                        FaceOf(solid[i], solid[i + 1], solid[i + 2]), *own);

  for (int z = 0; z < depth; ++z)
    for (int x = 0; x < width; ++x)
      for (const rcSpan* span = own->spans[z * width + x]; span; span = span->next) {
        auto bottom = (unsigned short)span->smin;
        if (span->area == kDown && span->next && span->next->area != kDown) span = span->next;
        unsigned char area = span->area == kWalkable ? RC_WALKABLE_AREA : RC_NULL_AREA;
        rcAddSpan(&context, field, left + x, front + z, bottom, (unsigned short)span->smax, area, kClimbCells);
      }
}

}  // namespace

NavGround::NavGround(const std::vector<Solid>& solids)
    : m_Polygons(rcAllocPolyMesh()), m_Details(rcAllocPolyMeshDetail()) {
  Extent all;
  for (const Solid& solid : solids) all.Include(solid);
  auto [low, high] = all;
  Vector3 size = high - low;
  if (!IsFinite(size)) return;
  float cell = std::max(kCell, std::sqrt(size.x * size.z / kMostCells));
  int width, depth;
  rcCalcGridSize(&low.x, &high.x, cell, &width, &depth);
  rcContext context(false);
  Field field(rcAllocHeightfield());
  rcCreateHeightfield(&context, *field, width, depth, &low.x, &high.x, cell, kCellHeight);
  for (const Solid& solid : solids)
    if (!solid.empty()) Add(solid, context, *field);

  int height = Cells(kHeight, kCellHeight);
  rcFilterLowHangingWalkableObstacles(&context, kClimbCells, *field);
  rcFilterLedgeSpans(&context, height, kClimbCells, *field);
  rcFilterWalkableLowHeightSpans(&context, height, *field);

  CompactField compact(rcAllocCompactHeightfield());
  Contours contours(rcAllocContourSet());
  rcBuildCompactHeightfield(&context, height, kClimbCells, *field, *compact);
  rcErodeWalkableArea(&context, Cells(kRadius, cell), *compact);
  rcBuildDistanceField(&context, *compact);
  rcBuildRegions(&context, *compact, 0, 0, 400);
  rcBuildContours(&context, *compact, kEdgeError, kLongestEdge, *contours);
  rcBuildPolyMesh(&context, *contours, 6, *m_Polygons);
  rcBuildPolyMeshDetail(&context, *m_Polygons, *compact, 6 * cell, kCellHeight, *m_Details);
}

NavGround::~NavGround() {
  rcFreePolyMesh(m_Polygons);
  rcFreePolyMeshDetail(m_Details);
}

bool NavGround::IsEmpty() const { return m_Polygons->npolys == 0; }

}  // namespace engine
