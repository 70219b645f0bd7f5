/*
 * Turns a recipe's parts into vertices and triangles. AddAll walks the parts and works out where
 * each copy stands, AddCopy picks the method for its shape, and that method makes corners in the
 * part's own space. They end in AddCorner, which bends, places, colours and binds them, and in
 * AddTriangle, which turns each triangle to its front. On the way simple solids are gathered, from
 * which Shade darkens the vertices once the parts are in place. Finish comes last, for hull
 * normals and bounds.
 */
#include "engine/graphics/MeshBuilder.h"

#include "engine/base/Log.h"
#include "engine/graphics/Clay.h"
#include "engine/graphics/CutOut.h"
#include "engine/graphics/SurfaceNet.h"

namespace engine {
namespace {

constexpr int kMostCopies = 1000;
constexpr float kCurvedSide = 0.15f, kFlatSide = 1000;  // of a cut-out's triangles; curved: on a ball of radius 1
constexpr float kLeastCurvedDetail = 0.55f;             // longer ones would cut through the face behind a mask

// The sum less the smallest and the largest: of 1, 5 and 3 it is 9 - 1 - 5 = 3.
float Middle(Vector3 v) { return v.Sum() - std::min({v.x, v.y, v.z}) - std::max({v.x, v.y, v.z}); }

// Of a hero's spots and the like, two low pyramids show as much as a ball.
bool LooksFlatFromAfar(Vector3 size) {
  // A spot of 0.08 by 0.08 by 0.03 passes, as 0.03 is less than 0.6 * 0.08 = 0.048.
  return std::max({size.x, size.y, size.z}) < 0.1f && std::min({size.x, size.y, size.z}) < 0.6f * Middle(size);
}

// Grows with the root of the radius, so large rounds get more steps but not in proportion. A
// radius of 0.5 gives 5 steps at detail 1 and 2 at 0.35; a radius of 0 gives none, which means a
// sharp edge.
int RoundSteps(float radius, float detail) {  // for an eighth of a circle
  return radius <= 0 ? 0 : std::clamp(int(std::lround(std::sqrt(radius) * 6.5f * detail)), 1, 8);
}

// Tapers, then twists, then bends a point by its height; the bend must be last, as it moves the
// axis the others turn about. Tubes are left out of the taper here because AddTube narrows them
// along their path.
Vector3 ByHeight(Vector3 p, const MeshPart& part, float height, float bottom) {
  float t = height > 0 ? (p.y - bottom) / height : 0;
  if (part.taper != 1 && part.shape != Shape::Capsule && part.shape != Shape::Tube) {
    float wide = LerpUnclamped(1.0f, part.taper, t);
    p.x *= wide, p.z *= wide;
  }
  if (part.twist != 0) p = AngleAxis(part.twist * t, Vector3::Up()) * p;
  if (part.bend != 0) {
    // Its axis becomes an arc of the same length, which starts upwards.
    float whole = part.bend * kDegToRad, radius = height / whole, angle = whole * t;
    // Bending a height of 1 by 90 degrees gives a radius of 0.637, and the top of the axis lands
    // 0.637 to the side and as much above the bottom.
    p = {radius - (radius - p.x) * std::cos(angle), bottom + (radius - p.x) * std::sin(angle), p.z};
  }
  return p;
}

// Normals stay upright on stretched surfaces.
Vector3 NormalBy(const Matrix4& matrix, Vector3 normal) {
  // Cross products of the axes do the work of an inverse transpose without dividing, so a
  // flattened axis is no trouble. Scaled by 2 along x, the normal (1, 1, 0) leans to (1, 2, 0). A
  // mirroring matrix would turn normals inwards, hence the flip.
  Vector3 x(matrix.x), y(matrix.y), z(matrix.z);
  float flip = Dot(Cross(x, y), z) < 0 ? -1 : 1;
  return Normalized((Cross(y, z) * normal.x + Cross(z, x) * normal.y + Cross(x, y) * normal.z) * flip);
}

}  // namespace

MeshGeometry MeshBuilder::Build(const List<MeshPart>& parts) {
  // One builder serves the mesh and then each of its blend shapes, so nothing may be left from the
  // build before.
  m_Out = {};
  m_Solids.clear();
  AddAll(parts, {.detail = m_Mesh.detail});
  Shade();
  m_Out.Finish();
  return std::move(m_Out);
}

void MeshBuilder::AddAll(const List<MeshPart>& parts, const Place& place) {
  for (const MeshPart& part : parts) {
    Place copy = place;
    copy.tint = place.tint * part.color;
    copy.topTint = place.tint * part.topColor.value_or(part.color);
    // Slots add up through nested meshes: slot 2 inside a part of slot 1 ends in slot 3.
    copy.slot = place.slot + part.slot;
    for (int i = 0; i < std::min(part.count, kMostCopies); ++i) {
      Matrix4 own = Matrix4::Pose(part.position + part.step * float(i), Euler(part.rotation), part.scale);
      // Turns about the origin of the parent, not of the part: with a turn of 60 degrees about y,
      // copy 3 stands opposite copy 0.
      if (part.turn != Vector3()) own = Matrix4::Pose({}, Euler(part.turn * float(i))) * own;
      copy.matrix = place.matrix * own;
      copy.isMirrored = place.isMirrored;
      AddCopy(part, copy);
      if (!part.mirror) continue;
      // Mirrored after its own pose, across the parent's x = 0. A mirror within a mirror cancels
      // out, which matters for the names of bones.
      copy.matrix = place.matrix * Matrix4::Pose({}, {}, {-1, 1, 1}) * own;
      copy.isMirrored = !place.isMirrored;
      AddCopy(part, copy);
    }
  }
}

void MeshBuilder::AddCopy(const MeshPart& part, const Place& place) {
  if (part.shape == Shape::Mesh) {
    // Each nested mesh goes one level deeper; without a limit a mesh that contains itself would
    // recurse for ever.
    if (place.depth > 8) return Log::Error(m_Mesh.Name() + ": the mesh contains itself.");
    Place inner = place;
    ++inner.depth;
    if (part.mesh) AddAll(part.mesh->parts, inner);
    return;
  }
  if (part.shape == Shape::Clay) return AddClay(part, place);
  if (CutOut::Is(part)) return AddCutOut(part, place);
  // Such a sphere isn't drawn itself. It only lends its form to the parts wrapped around it.
  if (part.shape == Shape::Sphere && !part.parts.IsEmpty()) return AddAround(part, place);
  // Kept for Shade. Bent or wrapped parts are left out, since their matrix alone doesn't tell
  // where their surface went.
  if (part.bend == 0 && !place.ball) m_Solids.emplace_back(part, place.matrix);
  switch (part.shape) {
    case Shape::Sphere:
      if (IsCoarse(place.detail) && LooksFlatFromAfar(part.size)) return AddSpot(part, place);
      [[fallthrough]];
    case Shape::Box:
      return AddBox(part, place);
    case Shape::Tube:
      return AddTube(part, place);
    case Shape::Plane:
      return AddPlane(part, place);
    default:
      return AddLathe(part, place);
  }
}

// ---- Shapes

// Six sheets whose rims are rounded. With a radius of half its size nothing but the roundings is left: a ball.
void MeshBuilder::AddBox(const MeshPart& part, const Place& place) {
  Vector3 half = part.size / 2, stretch(1);
  // More than half the smallest side would make the roundings overlap.
  float round = std::min({part.round, half.x, half.y, half.z});
  if (IsCoarse(place.detail) && LooksSharpFromAfar(Middle(half), round)) round = 0;
  // A ball is made as a box of radius 1 that is all rounding, and stretched to its size at the
  // end.
  if (part.shape == Shape::Sphere) {
    stretch = half;
    round = 1;
    half = Vector3(1);
  }
  int steps =
      RoundSteps(part.shape == Shape::Sphere ? std::max({stretch.x, stretch.y, stretch.z}) : round, place.detail);
  struct Line {
    float slope, inner;
  };
  // The grid lines of a face along one axis. Slope tilts the direction in the rounded rim, and
  // inner tells which end of the flat part a line belongs to. With 2 steps the slopes are -1,
  // -0.41 and 0, equal angles up to the 45 degrees where the next face takes over.
  auto lines = [&](int axis) {
    std::vector<Line> found;
    for (int i = -steps; i <= 0; ++i) found.push_back({std::tan(float(i) / float(std::max(steps, 1)) * kPi / 4), -1});
    float flat = 2 * (half[axis] - round);
    int cuts = flat <= 1e-5f ? 0 : std::clamp(int(IsCoarse(place.detail) ? flat / 2 : flat), 1, 8);
    // A bend or twist needs vertices along the height to show.
    if (axis == 1 && (part.bend != 0 || part.twist != 0)) cuts = std::max(cuts, 8);
    for (int i = 1; i < cuts; ++i) found.push_back({0, -1 + 2 * float(i) / float(cuts)});
    // Without a flat part the middle line is there already, and adding it again would make empty
    // triangles.
    for (int i = cuts ? 0 : 1; i <= steps; ++i)
      found.push_back({std::tan(float(i) / float(std::max(steps, 1)) * kPi / 4), 1});
    return found;
  };
  for (int face = 0; face < 6; ++face) {
    int out = face / 2, u = (out + 1) % 3, v = (out + 2) % 3;
    if (u == 1 || out == 1) std::swap(u, v);  // pictures on the sides stand upright
    float side = face % 2 ? 1 : -1;
    auto across = lines(u), up = lines(v);
    std::vector<Corner> corners;
    for (const Line& row : up)
      for (const Line& column : across) {
        Vector3 way, inner;
        way[out] = side, way[u] = column.slope, way[v] = row.slope;
        inner[out] = side, inner[u] = column.inner, inner[v] = row.inner;
        way = Normalized(way);
        Corner corner;
        // The flat part shrunk by the rounding, plus the rounding itself. Dividing by the stretch
        // in the next line keeps normals upright on an ellipsoid.
        corner.position = (inner * (half - Vector3(round)) + way * round) * stretch;
        corner.normal = Normalized(Vector3(way.x / stretch.x, way.y / stretch.y, way.z / stretch.z));
        // Opposite sides run their pictures in opposite directions, as each is seen from outside.
        float right = (out == 2 ? -side : out == 0 ? side : 1);
        Vector3 p = corner.position;
        Vector2 at(p[u] * right, p[v]);
        corner.uv = part.tile > 0
                        ? at / part.tile
                        : Vector2(at.x / (2 * half[u] * stretch[u]), at.y / (2 * half[v] * stretch[v])) + Vector2(0.5f);
        corners.push_back(corner);
      }
    AddGrid(part, place, int(across.size()), corners);
  }
}

// A rim across its flattest axis, and a tip on either side.
void MeshBuilder::AddSpot(const MeshPart& part, const Place& place) {
  // Three rows of nine corners, the outer two gathered in the tips. Of the 32 triangles in that
  // grid, the 16 with two corners in a tip have no area and are dropped by AddTriangle.
  constexpr int kSides = 8;
  const Vector3 half = part.size / 2;
  const int flat = half.x < std::min(half.y, half.z) ? 0 : half.y < half.z ? 1 : 2;
  std::vector<Corner> corners;
  for (float lift : {-1.0f, 0.0f, 1.0f})
    for (int i = 0; i <= kSides; ++i) {
      const float angle = float(i) / kSides * 2 * kPi, wide = lift == 0 ? 1.0f : 0.0f;
      Vector3 way;
      way[flat] = lift, way[(flat + 1) % 3] = wide * std::cos(angle), way[(flat + 2) % 3] = wide * std::sin(angle);
      const Vector3 at = way * half;
      corners.push_back({at, Normalized(Vector3(way.x / half.x, way.y / half.y, way.z / half.z)),
                         Vector2(at.x / part.size.x, at.y / part.size.y) + Vector2(0.5f)});
    }
  AddGrid(part, place, kSides + 1, corners);
}

void MeshBuilder::AddLathe(const MeshPart& part, const Place& place) {
  std::vector<Vector2> outline = LatheOutline(part, place.detail);
  if (outline.size() < 2) return;
  Vector2 low = outline[0], high = low;
  for (Vector2 point : outline) low = Min(low, point), high = Max(high, point);
  // By the root of the widest radius: 0.5 gives 25 sides at detail 1.
  int around = std::clamp(int(std::lround(std::sqrt(high.x) * 36 * place.detail)), IsCoarse(place.detail) ? 8 : 10, 64);

  // Where the outline bends sharply, its surface has two normals.
  struct Ring {
    Vector2 at, normal;
  };
  std::vector<Ring> rings;
  // Points to the right of the outline's direction, so an outline that climbs has its outside away
  // from the axis.
  auto normal = [&](size_t i) {
    Vector2 way = outline[i + 1] - outline[i];
    return Normalized(Vector2(way.y, -way.x));
  };
  size_t last = outline.size() - 1;
  // A loop away from the axis, such as a ring's section; its ends then share a normal across the
  // joint.
  bool isClosed = outline[0] == outline[last] && outline[0].x > 1e-5f;
  for (size_t i = 0; i <= last; ++i) {
    Vector2 in = i > 0 ? normal(i - 1) : isClosed ? normal(last - 1) : normal(0);
    Vector2 out = i < last ? normal(i) : isClosed ? normal(0) : normal(last - 1);
    Vector2 mean = Normalized(in + out);
    // On the axis all sides meet, so a leaning normal would differ from side to side.
    if (outline[i].x < 1e-5f) mean = Vector2(0, mean.y < 0 ? -1 : 1);
    // The rim of a cylinder turns by 90 degrees and gets two rings in one place, each with its own
    // normal. The strip between them has no area and vanishes.
    bool isSharp = part.shape != Shape::Torus && Angle(in, out) > 40;
    rings.push_back({outline[i], isSharp ? in : mean});
    if (isSharp) rings.push_back({outline[i], out});
  }
  std::vector<Corner> corners;
  for (const Ring& ring : rings)
    for (int i = 0; i <= around; ++i) {
      float turn = float(i) / float(around), angle = turn * 2 * kPi;
      Vector3 way(-std::sin(angle), 0, -std::cos(angle));  // the seam is behind
      Vector3 position = way * ring.at.x + Vector3(0, ring.at.y, 0);
      // Pictures run around the sides and lie flat on the ends.
      Vector2 uv(1 - turn, (ring.at.y - low.y) / std::max(high.y - low.y, 1e-5f));
      // Rounded to whole repeats so that the picture meets itself at the seam: a radius of 0.5
      // with a tile of 1 gives 3 rather than 3.14.
      if (part.tile > 0) uv = {std::round(std::max(1.0f, 2 * kPi * high.x / part.tile)) * uv.x, ring.at.y / part.tile};
      if (std::abs(ring.normal.y) > 0.75f) {
        Vector2 flat(position.x, position.z);
        uv = part.tile > 0 ? flat / part.tile : flat / (2 * high.x) + Vector2(0.5f);
      }
      corners.push_back({position, way * ring.normal.x + Vector3(0, ring.normal.y, 0), uv});
    }
  AddGrid(part, place, around + 1, corners);
}

// Along a soft curve through the points, with round ends.
void MeshBuilder::AddTube(const MeshPart& part, const Place& place) {
  int last = part.path.Count() - 1;
  if (last < 1 || part.round <= 0) return;
  bool isClosed = last > 2 && part.path[0] == part.path[last];
  // The curve needs a neighbour beyond each end. A closed path wraps around, skipping its doubled
  // last point: with last = 4, point(-1) is path[3]. An open one is continued in a straight line.
  auto point = [&](int i) {
    if (isClosed) return part.path[(i % last + last) % last];
    return i < 0      ? part.path[0] * 2 - part.path[1]
           : i > last ? part.path[last] * 2 - part.path[last - 1]
                      : part.path[i];
  };
  // A Catmull-Rom curve: it passes through path[i] at t = i. The clamp lets t = last fall on the
  // end of the last span.
  auto at = [&](float t) {
    int i = std::clamp(int(t), 0, last - 1);
    t -= float(i);
    Vector3 a = point(i - 1), b = point(i), c = point(i + 1), d = point(i + 2);
    return 0.5f *
           ((2 * b) + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * (t * t) + (3 * b - a - 3 * c + d) * (t * t * t));
  };
  // Two points make a straight tube, for which 2 steps do. Otherwise each span gets 6 at detail 1,
  // and 2 at 0.35.
  int steps = last == 1 ? 2 : std::clamp(int(std::lround(6 * place.detail)), 2, 12) * last;
  int around = std::clamp(int(std::lround(std::sqrt(part.round) * 44 * place.detail)),
                          IsCoarse(place.detail) && part.round < 0.03f ? 4 : 6, 32);
  int cap = isClosed ? 0 : std::clamp(around / 4, around < 6 ? 1 : 2, 6);

  std::vector<Corner> corners;
  // Any direction across the start will do, but Up is useless as a helper where the tube itself
  // runs upwards.
  Vector3 way = Normalized(at(0.01f) - at(0)),
          side = Normalized(Cross(way, std::abs(way.y) < 0.9f ? Vector3::Up() : Vector3::Right()));
  float length = 0;
  // Lift is how far a ring has gone into a round end: 0 on the side, where normals point straight
  // out, and -1 or 1 at the tips, where the ring shrinks to a point.
  auto ring = [&](Vector3 middle, Vector3 along, float radius, float lift, float v) {
    Vector3 other = Cross(along, side);
    for (int i = 0; i <= around; ++i) {
      float angle = float(i) / float(around) * 2 * kPi;
      Vector3 out = side * std::cos(angle) + other * std::sin(angle);
      Vector3 normal = out * std::sqrt(std::max(0.0f, 1 - lift * lift)) + along * lift;
      corners.push_back({middle + normal * radius, normal, {float(i) / float(around), v}});
    }
  };
  for (int i = 0; i <= steps; ++i) {
    float t = float(i) / float(steps) * float(last);
    Vector3 middle = at(t), next = at(std::min(t + 0.02f, float(last))), before = at(std::max(t - 0.02f, 0.0f));
    Vector3 along = Normalized(next - before);
    // Turned just as far as the tube turns, so the rings don't spin about it and twist the
    // triangles.
    side = Normalized(FromTo(way, along) * side);
    way = along;
    if (i > 0) length += Distance(middle, at(float(i - 1) / float(steps) * float(last)));
    float radius = part.round * LerpUnclamped(1.0f, part.taper, float(i) / float(steps));
    float v = length / std::max(part.tile, 0.01f);
    // The rings of the first end, from its tip to the side: with a cap of 2 the lifts are -1 and
    // -0.71. The other end mirrors this after the last ring, and a closed tube has a cap of 0 and
    // so neither.
    for (int k = 0; i == 0 && k < cap; ++k) ring(middle, along, radius, -std::cos(float(k) / float(cap) * kPi / 2), v);
    ring(middle, along, radius, 0, v);
    for (int k = 1; i == steps && k <= cap; ++k)
      ring(middle, along, radius, std::sin(float(k) / float(cap) * kPi / 2), v);
  }
  AddGrid(part, place, around + 1, corners);
}

void MeshBuilder::AddPlane(const MeshPart& part, const Place& place) {
  // About one cell for each metre: 3.7 gives 3 columns, and a small plane still gets one.
  int columns = std::clamp(int(part.size.x), 1, 16), rows = std::clamp(int(part.size.z), 1, 16);
  std::vector<Corner> corners;
  for (int row = 0; row <= rows; ++row)
    for (int column = 0; column <= columns; ++column) {
      Vector2 uv(float(column) / float(columns), float(row) / float(rows));
      Vector3 at((uv.x - 0.5f) * part.size.x, 0, (uv.y - 0.5f) * part.size.z);
      corners.push_back({at, Vector3::Up(), part.tile > 0 ? Vector2(at.x, at.z) / part.tile : uv});
    }
  AddGrid(part, place, columns + 1, corners);
}

// A front, and unless it is mere paint a back and a rim that bulges between them.
void MeshBuilder::AddCutOut(const MeshPart& part, const Place& place) {
  const float fineness = std::max(place.detail, kLeastCurvedDetail);
  // On a ball the triangles must be short enough to follow its curve: with a depth radius of 0.25
  // and detail 1, at most 0.075. A flat cut-out needs no such limit.
  float longest = place.ball ? kCurvedSide * std::sqrt(place.ball->radii.z) / fineness : kFlatSide;
  CutOut cut(part, place.detail, longest);
  auto addFace = [&](float side) {
    uint32_t first = uint32_t(m_Out.vertices.size());
    for (Vector2 at : cut.points) AddCorner(part, place, {{at.x, at.y, side * part.size.z / 2}, {0, 0, side}, at});
    for (auto [a, b, c] : cut.triangles) AddTriangle(place.slot, first + a, first + b, first + c);
  };
  addFace(1);
  if (part.size.z == 0) return;
  addFace(-1);
  for (const std::vector<uint32_t>& rim : cut.rims) {
    std::vector<Corner> corners;
    // Goes one past the end to meet its first point again, and so closes the rim.
    for (size_t i = 0, count = rim.size(); i <= count; ++i) {
      Vector2 at = cut.points[rim[i % count]];
      // The sum of the directions to and from this point, so a corner's outside lies between those
      // of its two edges. It points to the right of the way the rim runs.
      Vector2 way =
          Normalized(cut.points[rim[(i + 1) % count]] - at) + Normalized(at - cut.points[rim[(i + count - 1) % count]]);
      Vector3 middle(at.x, at.y, 0), out = Normalized(Vector3(way.y, -way.x, 0));
      // Front, outside and back of the rim. A thickness of 0.1 puts front and back at 0.05 from
      // the middle and lets the rim bulge by 0.03.
      for (Vector3 normal : {Vector3(0, 0, 1), out, Vector3(0, 0, -1)})
        corners.push_back({middle + normal * Vector3(0.3f, 0.3f, 0.5f) * part.size.z, normal, at});
    }
    AddGrid(part, place, 3, corners);
  }
}

void MeshBuilder::AddAround(const MeshPart& ball, const Place& place) {
  Place sheet = place;
  sheet.ball = Ball{place.matrix, ball.size / 2};
  // The parts are laid out on a flat sheet first; the ball's own matrix is applied in Wrap, and
  // would count twice if it were kept here.
  sheet.matrix = Matrix4::Pose({}, {});
  AddAll(ball.parts, sheet);
}

// From the middle of its front x runs around it and y over its top; z is the height above it.
void MeshBuilder::Ball::Wrap(MeshVertex& vertex) const {
  Vector3 flat = vertex.position;
  // Distances on the sheet become angles: on a radius of 0.5, x = 0.785 is 1.57 radians, a quarter
  // of the way around.
  Quaternion turn = AngleAxis(flat.x / radii.x / kDegToRad, Vector3::Up()) *
                    AngleAxis(-flat.y / radii.y / kDegToRad, Vector3::Right());
  // On an ellipsoid the way from the middle isn't upright on the surface, so height is measured
  // along a corrected direction, and the normal gets the same correction.
  Vector3 way = turn * Vector3(0, 0, 1), out = Normalized(Vector3(way.x / radii.x, way.y / radii.y, way.z / radii.z));
  vertex.position = matrix.Point(way * radii + out * flat.z);
  vertex.normal = NormalBy(matrix, FromTo(way, out) * (turn * vertex.normal));
}

void MeshBuilder::AddClay(const MeshPart& part, const Place& place) {
  const Clay clay(part);
  if (clay.IsEmpty()) return;
  const Vector3 whole = clay.High() - clay.Low();
  const float longest = std::max({whole.x, whole.y, whole.z});
  // Cells grow with the root of the size, and there are at most about 150 along the longest side.
  // A length of 1 gives 0.052 at detail 1 and 0.149 at 0.35.
  const float cell = std::max(0.052f * std::sqrt(longest) / place.detail, longest / 150);
  if (IsCoarse(place.detail)) {
    // Cells as thick as an ear would miss it. It gets finer ones, but the head doesn't.
    const auto [thick, thin] = clay.Split(cell / 0.7f);
    const float thinCell = std::max(0.6f * thin.Thinnest(), longest / 150);
    AddSurface(part, place, clay, thick, cell, {});
    // Drops what lies deeper than an eighth of a cell inside the thick lumps. That margin leaves
    // the two surfaces overlapping a little, without a gap.
    AddSurface(part, place, clay, thin, thinCell, [&](Vector3 at) { return thick.Distance(at) < -cell / 8; });
  } else {
    AddSurface(part, place, clay, clay, cell, {});
  }
  // Solids stand where a matrix puts them, which isn't where wrapped clay ends up.
  if (place.ball) return;
  for (const MeshPart& child : part.parts)
    m_Solids.emplace_back(child, place.matrix * Matrix4::Pose(child.position, Euler(child.rotation), child.scale));
}

// Of some of the clay's lumps, but for what is hidden in the others.
void MeshBuilder::AddSurface(const MeshPart& part, const Place& place, const Clay& clay, const Clay& lumps, float cell,
                             const std::function<bool(Vector3)>& isHidden) {
  if (lumps.IsEmpty()) return;
  auto distance = [&](Vector3 point) { return lumps.Distance(point); };
  SurfaceNet net(lumps.Low(), lumps.High(), cell, distance);
  Vector3 low = net.Low(), size = lumps.High() - low;
  // Where this surface's vertices start. Each one adds a single entry to hidden, so an index less
  // this finds its flag.
  const size_t first = m_Out.vertices.size();
  std::vector<bool> hidden;
  auto addVertex = [&](Vector3 at, Vector3 normal) {
    Vector2 uv =
        part.tile > 0 ? Vector2(at.x, at.y) / part.tile : Vector2((at.x - low.x) / size.x, (at.y - low.y) / size.y);
    hidden.push_back(isHidden && isHidden(at));
    // Weighed against the whole clay and not just these lumps, so that colours run on from one
    // surface to the other.
    return AddMelted(part, place, clay, {at, normal, uv});
  };
  net.Build(addVertex, [&](uint32_t a, uint32_t b, uint32_t c) {
    // A triangle goes only if all its corners are hidden; those that cross the border stay and
    // cover it.
    if (!hidden[a - first] || !hidden[b - first] || !hidden[c - first]) AddTriangle(place.slot, a, b, c);
  });
}

// Colours and bones melt like the surface.
uint32_t MeshBuilder::AddMelted(const MeshPart& part, const Place& place, const Clay& clay, const Corner& corner) {
  Color color = Color::Clear();
  float whole = 0;
  std::vector<std::pair<int, float>> pulls;
  clay.Weigh(corner.position, [&](const Clay::Lump& lump, float weight) {
    const MeshPart& child = lump.solid.Part();
    color += child.color * weight;
    whole += weight;
    // A lump mirrored within a mirrored part is back on its own side, so only one of the two swaps
    // left and right.
    if (!child.bone.IsEmpty()) pulls.emplace_back(BoneIndex(child.bone, lump.isMirrored != place.isMirrored), weight);
  });
  Place tinted = place;
  // Both ends get the mean colour, since each lump brings its own and a gradient over the height
  // would tint them again.
  tinted.tint = tinted.topTint = place.tint * (color / whole);
  uint32_t made = AddCorner(part, tinted, corner);
  // Replaces the binding AddCorner has just made, unless no lump with a pull here names a bone.
  if (!pulls.empty()) SetWeights(m_Out.vertices[made], pulls);
  return made;
}

// ---- Vertices

void MeshBuilder::AddGrid(const MeshPart& part, const Place& place, int columns, const std::vector<Corner>& corners) {
  uint32_t first = uint32_t(m_Out.vertices.size());
  for (const Corner& corner : corners) AddCorner(part, place, corner);
  uint32_t width = uint32_t(columns), rows = uint32_t(corners.size()) / width;
  for (uint32_t row = 0; row + 1 < rows; ++row)
    for (uint32_t column = 0; column + 1 < width; ++column) {
      uint32_t a = first + row * width + column, b = a + width;
      AddTriangle(place.slot, a, b, b + 1);
      AddTriangle(place.slot, a, b + 1, a + 1);
    }
}

uint32_t MeshBuilder::AddCorner(const MeshPart& part, const Place& place, Corner corner) {
  float height = part.size.y, bottom = -part.size.y / 2;
  // The range that taper, bend, twist and gradient run over: the part's size about its middle, or
  // the real extent of its points if it has some.
  if (!part.points.IsEmpty()) {
    bottom = 1e9f;
    float top = -1e9f;
    for (Vector2 point : part.points) bottom = std::min(bottom, point.y), top = std::max(top, point.y);
    height = top - bottom;
  }
  // Taken before the part is bent, so the gradient follows the part and not the height in the
  // world.
  float rise = height > 0 ? Clamp01((corner.position.y - bottom) / height) : 0;
  if (part.taper != 1 || part.bend != 0 || part.twist != 0) {
    // The surface turns as its tangents do.
    Vector3 tangent =
        Normalized(Cross(corner.normal, std::abs(corner.normal.y) < 0.9f ? Vector3::Up() : Vector3::Right()));
    Vector3 other = Cross(corner.normal, tangent);
    auto moved = [&](Vector3 p) { return ByHeight(p, part, height, bottom); };
    constexpr float kNear = 1e-3f;
    Vector3 p = corner.position;
    // Moves two short steps across the surface along with the point and takes the normal from
    // where they end up. That holds for every mix of taper, twist and bend. Where the surface has
    // shrunk to a point they give nothing, and the old normal stays.
    Vector3 a = moved(p + tangent * kNear) - moved(p - tangent * kNear);
    Vector3 b = moved(p + other * kNear) - moved(p - other * kNear);
    Vector3 normal = Normalized(Cross(a / kNear, b / kNear));  // too short a vector has no direction
    corner.position = moved(p);
    if (normal != Vector3()) corner.normal = normal;
  }
  MeshVertex vertex;
  vertex.position = place.matrix.Point(corner.position);
  vertex.normal = NormalBy(place.matrix, corner.normal);
  // After the matrix, which for wrapped parts leads only to the flat sheet, and before Bind, which
  // measures from the final position.
  if (place.ball) place.ball->Wrap(vertex);
  vertex.uv = corner.uv;
  vertex.outline = part.outline;
  vertex.color = LerpUnclamped(place.tint, place.topTint, rise);
  Bind(vertex, part.bone, place.isMirrored);
  m_Out.vertices.push_back(vertex);
  return uint32_t(m_Out.vertices.size() - 1);
}

// Turned so that its front is where its normals point.
void MeshBuilder::AddTriangle(int slot, uint32_t a, uint32_t b, uint32_t c) {
  if (std::max({a, b, c}) == UINT32_MAX) return;
  const auto& vertices = m_Out.vertices;
  Vector3 front = Cross(vertices[b].position - vertices[a].position, vertices[c].position - vertices[a].position);
  // Empty triangles come up often, at the tips of lathes and between doubled rings, and have no
  // front to turn.
  if (LengthSquared(front) < 1e-14f) return;
  // Which shapes make which winding thus doesn't matter, nor does mirroring, as long as the
  // normals point outwards.
  if (Dot(front, vertices[a].normal + vertices[b].normal + vertices[c].normal) < 0) std::swap(b, c);
  // Slots that are skipped stay as empty lists, so the index still matches the renderer's
  // material.
  if (int(m_Out.slots.size()) <= slot) m_Out.slots.resize(size_t(slot) + 1);
  auto& triangles = m_Out.slots[size_t(slot)];
  triangles.insert(triangles.end(), {a, b, c});
}

// A mirrored part looks for the bone of the other side: "left_arm" becomes "right_arm", and a name
// with neither word stays. An unknown bone is logged and replaced by the first.
int MeshBuilder::BoneIndex(const Text& name, bool isMirrored) const {
  Text wanted = name;
  if (isMirrored) wanted = name.Contains("left") ? name.Replace("left", "right") : name.Replace("right", "left");
  for (int i = 0; i < m_Mesh.bones.Count(); ++i)
    if (m_Mesh.bones[i].name == wanted) return i;
  Log::Error(m_Mesh.Name() + ": there is no bone \"" + wanted + "\".");
  return 0;
}

// Merges pulls of the same bone, keeps the four strongest and scales them to bytes that add up to
// 255.
void MeshBuilder::SetWeights(MeshVertex& vertex, std::vector<std::pair<int, float>>& pulls) {
  std::sort(pulls.begin(), pulls.end());
  for (size_t i = 1; i < pulls.size();)  // several parts may belong to one bone
    if (pulls[i].first == pulls[i - 1].first) {
      pulls[i - 1].second += pulls[i].second;
      pulls.erase(pulls.begin() + long(i));
    } else {
      ++i;
    }
  std::sort(pulls.begin(), pulls.end(), [](auto& a, auto& b) { return a.second > b.second; });
  pulls.resize(std::min<size_t>(pulls.size(), 4));
  float whole = 0;
  for (auto& [bone, pull] : pulls) whole += pull;
  int left = 255;
  // From the weakest to the strongest, which takes what rounding leaves over: pulls of 2, 1 and 1
  // become 129, 63 and 63.
  for (size_t i = 4; i-- > 0;) {
    bool isUsed = i < pulls.size();
    vertex.bones[i] = isUsed ? uint8_t(pulls[i].first) : 0;
    vertex.weights[i] = i == 0 ? uint8_t(left) : isUsed ? uint8_t(pulls[i].second / whole * 255) : 0;
    left -= vertex.weights[i];
  }
}

void MeshBuilder::Bind(MeshVertex& vertex, const Text& bone, bool isMirrored) const {
  // Without bones a vertex keeps its defaults, the full weight on bone 0.
  if (m_Mesh.bones.IsEmpty()) return;
  std::vector<std::pair<int, float>> pulls;
  if (!bone.IsEmpty()) {
    pulls.emplace_back(BoneIndex(bone, isMirrored), 1.0f);
  } else {
    for (int i = 0; i < m_Mesh.bones.Count(); ++i) {
      const MeshBone& limb = m_Mesh.bones[i];
      // A bone without an end counts as a point; else the nearest place along it is used.
      Vector3 way = limb.end.value_or(limb.position) - limb.position;
      float squared = LengthSquared(way);
      float along = squared > 0 ? Clamp01(Dot(vertex.position - limb.position, way) / squared) : 0;
      float distance = Distance(vertex.position, limb.position + way * along) + 0.01f;
      // At twice the distance a bone pulls 64 times less, so the nearest one rules and blending is
      // kept to the joints. The 0.01 added above avoids dividing by zero on the bone itself.
      pulls.emplace_back(i, std::pow(distance, -6.0f));
    }
  }
  SetWeights(vertex, pulls);
}

// How much light from all around reaches each vertex between the parts near it.
void MeshBuilder::Shade() {
  if (m_Mesh.shade <= 0) return;
  Vector3 low(1e9f), high(-1e9f);
  for (const MeshVertex& vertex : m_Out.vertices) low = Min(low, vertex.position), high = Max(high, vertex.position);
  Vector3 size = high - low;
  // A mesh 2 metres long looks 0.32 ahead for things that block the light.
  float reach = std::clamp(std::max({size.x, size.y, size.z}) * 0.16f, 0.05f, 0.6f);
  // A dark corner spreads over the whole of a large triangle.
  const float strength = m_Mesh.shade * (IsCoarse(m_Mesh.detail) ? 0.5f : 1);
  for (MeshVertex& vertex : m_Out.vertices) {
    float dark = 0;
    // Steps out along the normal in four stages and compares how far it went with how near the
    // closest solid is. In the open both are equal and nothing darkens; inside a solid the full
    // share counts. Near steps weigh more: 0.45, 0.25, 0.18 and 0.15.
    for (int step = 1; step <= 4; ++step) {
      float away = reach * float(step) / 4, distance = away;
      Vector3 p = vertex.position + vertex.normal * away;
      for (const Solid& solid : m_Solids)
        if (solid.IsNear(p, away)) distance = std::min(distance, solid.Distance(p));
      dark += Clamp01((away - distance) / away) * (0.4f / float(step) + 0.05f);
    }
    // The darkest corner still keeps a quarter of its light, an alpha of 63. This replaces
    // whatever alpha the tint had.
    vertex.color.a = uint8_t(255 * (1 - 0.75f * Clamp01(dark * strength)));
  }
}

// ---- Geometry

void MeshGeometry::Finish() {
  struct Key {
    int x, y, z;
    bool operator==(const Key&) const = default;
  };
  struct Hash {
    size_t operator()(const Key& key) const {
      return size_t(key.x) * 73856093u ^ size_t(key.y) * 19349663u ^ size_t(key.z) * 83492791u;
    }
  };
  auto key = [](Vector3 p) {
    // Places are compared on a grid of half a millimetre, so that rounding errors don't part
    // vertices that belong together: 0.1 and 0.1002 both give 200.
    return Key{int(std::lround(p.x * 2000)), int(std::lround(p.y * 2000)), int(std::lround(p.z * 2000))};
  };
  std::unordered_map<Key, Vector3, Hash> sums;
  for (const MeshVertex& vertex : vertices) sums[key(vertex.position)] += vertex.normal;
  // The corners of a sharp edge share one direction, so outlines don't tear open there. An outline
  // of 0 leaves no hull to grow along.
  for (MeshVertex& vertex : vertices) vertex.hull = Normalized(sums[key(vertex.position)]) * vertex.outline;
  FitBounds();
}

void MeshGeometry::FitBounds() {
  bounds = {};
  // Without vertices there is no first one to start from, and the bounds stay at their default.
  if (vertices.empty()) return;
  Vector3 low = vertices[0].position, high = low;
  for (const MeshVertex& vertex : vertices) low = Min(low, vertex.position), high = Max(high, vertex.position);
  bounds = Bounds::Between(low, high);
}

}  // namespace engine
