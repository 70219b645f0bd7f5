/*
 * Turns a flat outline with holes into triangles. The rims are laid first, then a grid of points
 * inside them, then the shortest lines that cross nothing, and at last the triangles between those
 * lines. The order matters, because Contains knows inside from outside by the rim edges alone. All
 * steps share `points` and refer to it by index.
 */
#include "engine/graphics/CutOut.h"

#include <set>

namespace engine {
namespace {

constexpr float kSamePlace = 1e-4f;

// Twice the triangle's area; positive when `point` lies left of the way from a to b.
float Side(Vector2 a, Vector2 b, Vector2 point) {
  return (b.x - a.x) * (point.y - a.y) - (b.y - a.y) * (point.x - a.x);
}

// The clamp keeps the nearest point between the ends. a and b must lie apart, as their squared
// length divides.
float ToSegment(Vector2 point, Vector2 a, Vector2 b) {
  return Distance(point, a + (b - a) * Clamp01(Dot(point - a, b - a) / LengthSquared(b - a)));
}

// Without points this is the box, counter-clockwise from its lower left. For a half outline the
// first and last point lie on the axis and are not mirrored: (0, -1), (1, 0), (0, 1) gains only
// (-1, 0).
std::vector<Vector2> CornersOf(const MeshPart& part) {
  Vector2 half(part.size.x / 2, part.size.y / 2);
  if (part.points.IsEmpty()) return {-half, {half.x, -half.y}, half, {-half.x, half.y}};
  std::vector<Vector2> corners(part.points.begin(), part.points.end());
  // Like a lathe's, an outline from axis to axis is one half of the whole.
  if (corners.front().x == 0 && corners.back().x == 0)
    for (int i = part.points.Count() - 2; i > 0; --i) corners.push_back({-part.points[i].x, part.points[i].y});
  return corners;
}

// A rounding takes half of each side at most, so a corner that is given twice stays sharp.
std::vector<Vector2> OutlineOf(const MeshPart& part, float detail) {
  std::vector<Vector2> corners = CornersOf(part), outline;
  // For a sphere this is more than half of any side of its box, so the curves meet at the middles
  // of the sides and form an ellipse.
  float round = part.shape == Shape::Sphere ? part.size.x + part.size.y : part.round;
  auto add = [&](Vector2 point) {
    if (outline.empty() || Distance(point, outline.back()) > kSamePlace) outline.push_back(point);
  };
  for (size_t i = 0, count = corners.size(); i < count; ++i) {
    Vector2 at = corners[i], back = corners[(i + count - 1) % count] - at, ahead = corners[(i + 1) % count] - at;
    float in = std::min(round, Length(back) / 2), out = std::min(round, Length(ahead) / 2);
    // The turn is 0 where the outline goes straight on and about 1.57 at a square corner. Without
    // room for a curve it counts as 0, which keeps the corner.
    float turn = std::min(in, out) < kSamePlace ? 0 : kPi - Angle(back, ahead) * kDegToRad;
    if (turn < 0.02f) {
      add(at);
      continue;
    }
    Vector2 from = at + Normalized(back) * in, to = at + Normalized(ahead) * out;
    // A square corner rounded by 0.04 at detail 1 gives 1.57 * 0.2 * 13, so 4 steps.
    int steps = std::clamp(int(std::lround(turn * std::sqrt(std::max(in, out)) * 13 * detail)), 1, 8);
    float pull = std::cos(std::min(turn, kPi / 2) / 2);  // makes an arc of the curve
    for (int step = 0; step <= steps; ++step) {
      float t = float(step) / float(steps), a = (1 - t) * (1 - t), b = 2 * t * (1 - t) * pull, c = t * t;
      add((from * a + at * b + to * c) / (a + b + c));
    }
  }
  // The outline closes by itself, so a last point on top of the first would make an edge without
  // length.
  if (outline.size() > 1 && Distance(outline.front(), outline.back()) <= kSamePlace) outline.pop_back();
  return outline;
}

}  // namespace

bool CutOut::Is(const MeshPart& part) {
  return part.shape == Shape::Box ? !part.points.IsEmpty() : part.shape == Shape::Sphere && part.size.z == 0;
}

CutOut::CutOut(const MeshPart& part, float detail, float longest) {
  AddRim(OutlineOf(part, detail), false, longest);
  // Fewer than three outline points leave no rim, and the later steps need at least one point.
  if (rims.empty()) return;
  for (const MeshPart& hole : part.parts) {
    std::vector<Vector2> outline = OutlineOf(hole, detail);
    for (Vector2& point : outline) point += Vector2(hole.position.x, hole.position.y);
    AddRim(outline, true, longest);
    // Flipping x also reverses the direction, which AddRim puts right. It takes a copy, so the
    // outline here is still unsplit.
    for (Vector2& point : outline) point.x = -point.x;
    if (hole.mirror) AddRim(outline, true, longest);
  }
  AddInnerPoints(longest);
  AddTriangles(ShortestEdges(longest * 3));
}

void CutOut::AddRim(std::vector<Vector2> outline, bool isHole, float longest) {
  if (outline.size() < 3) return;
  float area = 0;
  for (size_t i = 2; i < outline.size(); ++i) area += Side(outline[0], outline[i - 1], outline[i]);
  // Outer rims run counter-clockwise and holes clockwise, so the solid side is on the left of
  // either.
  if ((area < 0) != isHole) std::reverse(outline.begin(), outline.end());
  std::vector<uint32_t>& rim = rims.emplace_back();
  for (size_t i = 0; i < outline.size(); ++i) {
    Vector2 from = outline[i], way = outline[(i + 1) % outline.size()] - from;
    // Each piece stays shorter than `longest`: a side of 1 with 0.4 gives 3 pieces. Its end is
    // left out, being the start of the next side.
    int steps = int(Length(way) / longest) + 1;
    for (int step = 0; step < steps; ++step) {
      rim.push_back(uint32_t(points.size()));
      points.push_back(from + way * (float(step) / float(steps)));
    }
  }
  for (size_t i = 0; i < rim.size(); ++i) m_RimEdges.emplace_back(rim[i], rim[(i + 1) % rim.size()]);
}

void CutOut::AddInnerPoints(float spacing) {
  Vector2 low = points[0], high = low;
  for (Vector2 point : points) low = Min(low, point), high = Max(high, point);
  for (int row = int(low.y / spacing); float(row) * spacing < high.y; ++row)
    for (int column = int(low.x / spacing) - 1; float(column) * spacing < high.x; ++column) {
      // Odd rows are shifted by half a step, which gives more even triangles than a square grid.
      // Points within 0.4 of a step from a rim are dropped, as they would make slivers.
      Vector2 point = Vector2(float(column) + (row % 2 ? 0.5f : 0), float(row)) * spacing;
      auto isNear = [&](Edge rim) { return ToSegment(point, points[rim.first], points[rim.second]) < spacing * 0.4f; };
      if (Contains(point) && std::ranges::none_of(m_RimEdges, isNear)) points.push_back(point);
    }
}

// The rims, then every line inside that crosses no shorter one: what they leave between them are triangles.
std::vector<CutOut::Edge> CutOut::ShortestEdges(float reach) const {
  auto length = [&](Edge edge) { return LengthSquared(points[edge.first] - points[edge.second]); };
  std::vector<Edge> candidates, edges = m_RimEdges;
  for (uint32_t a = 0; a < points.size(); ++a)
    for (uint32_t b = 0; b < a; ++b)
      if (length({a, b}) < reach * reach) candidates.emplace_back(a, b);
  // Equal lengths are common on a grid, so the indices decide and the result is repeatable.
  std::ranges::sort(candidates, {}, [&](Edge edge) { return std::pair(length(edge), edge); });
  for (Edge candidate : candidates) {
    Vector2 a = points[candidate.first], b = points[candidate.second];
    auto crosses = [&](Edge edge) {
      Vector2 c = points[edge.first], d = points[edge.second];
      // Lines that meet at an end do not cross. Places are compared, not indices, so points that
      // coincide count as one.
      if (c == a || c == b || d == a || d == b) return false;
      return Side(a, b, c) * Side(a, b, d) < 0 && Side(c, d, a) * Side(c, d, b) < 0;
    };
    auto isOnIt = [&](Vector2 point) { return point != a && point != b && ToSegment(point, a, b) < kSamePlace / 10; };
    // A line through a third point would overlap the shorter ones along it. As the line crosses no
    // rim, its middle is enough to tell a hole or the outside from the solid.
    if (std::ranges::none_of(edges, crosses) && std::ranges::none_of(points, isOnIt) && Contains((a + b) / 2))
      edges.push_back(candidate);
  }
  return edges;
}

void CutOut::AddTriangles(const std::vector<Edge>& edges) {
  // A set also keeps an edge once when it is both a rim and a chosen line.
  std::vector<std::set<uint32_t>> later(points.size());  // each point's neighbours of a higher number
  for (auto [a, b] : edges) later[std::min(a, b)].insert(std::max(a, b));
  for (uint32_t a = 0; a < points.size(); ++a)
    for (uint32_t b : later[a])
      for (uint32_t c : later[b]) {
        // Going only to higher numbers finds each triangle once: 0-1, 0-2 and 1-2 give just (0, 1,
        // 2). Corners are therefore in order of index, not of turning.
        if (!later[a].contains(c)) continue;
        Vector2 p = points[a], q = points[b], r = points[c];
        auto isWithin = [&, whole = Side(p, q, r)](Vector2 point) {
          return point != p && point != q && point != r && Side(p, q, point) * whole > 0 &&
                 Side(q, r, point) * whole > 0 && Side(r, p, point) * whole > 0;
        };
        // Three joined edges may also surround a hole or several smaller triangles; the centre
        // rules out the first, a point within the second.
        if (Contains((p + q + r) / 3) && std::ranges::none_of(points, isWithin)) triangles.push_back({a, b, c});
      }
}

bool CutOut::Contains(Vector2 point) const {
  bool isInside = false;
  for (auto [from, to] : m_RimEdges) {
    Vector2 a = points[from], b = points[to];
    // Counts the rim edges to the right of the point: an odd number is inside, and a hole's rim
    // makes it even again. A corner at exactly this height counts as below, so two edges that meet
    // there are not miscounted.
    if ((a.y > point.y) != (b.y > point.y) && (Side(a, b, point) > 0) == (b.y > a.y)) isInside = !isInside;
  }
  return isInside;
}

}  // namespace engine
