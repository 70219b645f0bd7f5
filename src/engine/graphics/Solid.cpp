/*
 * Measures how far a point lies from one part of a mesh recipe, negative inside. The constructor
 * prepares what stays the same for all points: the inverse of the placement, its scale, bounds,
 * and an outline for shapes that turn around an axis. Distance then carries a world point into the
 * part's own space, asks Local for the shape's formula and turns the answer back into world units.
 * A Solid points at its MeshPart and reads it with each call, so the part must outlive it and stay
 * as it was.
 */
#include "engine/graphics/Solid.h"

#include "engine/base/Json.h"
#include "engine/graphics/Mesh.h"

namespace engine {

REGISTER(MeshPart);
REGISTER(MeshBone);
REGISTER(MeshBlendShape);

namespace {

// Projects the point on the line and holds the result to its ends. From (0, 0, 0) to (0, 4, 0),
// the point (3, 1, 0) gets along = 4 / 16 = 0.25 and distance 3. Ends that coincide give along 0,
// not a division by zero.
float ToSegment(Vector3 p, Vector3 a, Vector3 b, float& along) {
  Vector3 way = b - a;
  float squared = LengthSquared(way);
  along = squared > 0 ? Clamp01(Dot(p - a, way) / squared) : 0;
  return Distance(p, a + way * along);
}

// Two spheres of different size and everything between them.
float ToRoundCone(Vector3 p, float low, float high, float height) {
  // Turned into the half plane through the axis, with the lower sphere's centre at the origin and
  // the upper one's at (0, height).
  Vector2 q(std::hypot(p.x, p.z), p.y + height / 2);
  // The sine of the side's tilt: with low 2, high 1 and height 2 it is 0.5.
  float b = height > 0 ? (low - high) / height : 0;
  // One sphere holds the other, so there is no side between them and the larger one is the whole
  // shape. The root below would also get a negative number.
  if (std::abs(b) >= 1) return (low > high ? Length(q) - low : Length(q - Vector2(0, height)) - high);
  // How far up the slanted side the point lies. Below 0 the lower sphere is nearest, beyond a *
  // height the upper one.
  float a = std::sqrt(1 - b * b), k = Dot(q, Vector2(-b, a));
  if (k < 0) return Length(q) - low;
  if (k > a * height) return Length(q - Vector2(0, height)) - high;
  return Dot(q, Vector2(a, b)) - low;
}

// Closed along the axis.
float ToOutline(Vector2 p, std::span<const Vector2> outline) {
  float distance = 1e9f;
  bool isInside = false;
  // The first round takes the edge from the last point back to the first, which closes the
  // outline.
  for (size_t i = 0, last = outline.size() - 1; i < outline.size(); last = i++) {
    Vector2 a = outline[i], b = outline[last], way = b - a;
    float squared = LengthSquared(way);
    // An edge on the axis is within the turned solid and no surface, so it adds no distance. It
    // still counts for inside or outside below.
    bool isAxis = a.x < 1e-5f && b.x < 1e-5f;
    if (!isAxis) {
      float along = squared > 0 ? Clamp01(Dot(p - a, way) / squared) : 0;
      distance = std::min(distance, Distance(p, a + way * along));
    }
    // Each edge that a ray to the right crosses flips the answer. Comparing with > on both ends
    // counts a shared corner once and leaves out level edges, so way.y is never zero here.
    if ((a.y > p.y) != (b.y > p.y) && p.x < way.x * (p.y - a.y) / way.y + a.x) isInside = !isInside;
  }
  return isInside ? -distance : distance;
}

}  // namespace

std::vector<Vector2> LatheOutline(const MeshPart& part, float detail) {
  std::vector<Vector2> corners(part.points.begin(), part.points.end());
  Vector2 half(part.size.x / 2, part.size.y / 2);
  // The count grows with the root of the radius and is always even. A quarter circle of radius 1
  // at detail 1 gives 3.77, rounded to 4, so 8 steps; radius 0.25 gives 4.
  auto steps = [&](float radius, float angle) {
    return std::clamp(2 * int(std::lround(std::sqrt(std::max(radius, 0.01f)) * angle * 2.4f * detail)), 2, 24);
  };
  std::vector<Vector2> outline;
  auto arc = [&](Vector2 center, float radius, float from, float to) {
    int count = std::max(steps(radius, to - from), int((to - from) / (kPi / 2)));  // a ring isn't flat
    for (int i = 0; i <= count; ++i) {
      float angle = LerpUnclamped(from, to, float(i) / float(count));
      outline.push_back(center + Vector2(std::cos(angle), std::sin(angle)) * radius);
    }
  };
  if (part.shape == Shape::Capsule) {
    // Between the centres of the two spheres, and never zero, since the tilt divides by it.
    float low = half.x, high = half.x * part.taper, height = std::max(part.size.y - low - high, 1e-4f);
    // Both arcs stop at this angle, where one straight side touches both spheres, so the outline
    // has no kink there.
    float tilt = std::asin(std::clamp((low - high) / height, -1.0f, 1.0f));
    arc({0, -half.y + low}, low, -kPi / 2, tilt);
    arc({0, half.y - high}, high, tilt, kPi / 2);
    // The cosine of a quarter turn isn't quite zero in floats, and the ends must lie on the axis.
    outline.front().x = outline.back().x = 0;
    return outline;
  }
  if (part.shape == Shape::Torus) {
    arc({half.x - part.round, 0}, part.round, -kPi, kPi);
    // Sine and cosine differ a little between the two ends of a full turn; this closes the ring
    // exactly.
    outline.back() = outline.front();
    return outline;
  }
  if (part.shape == Shape::Cylinder)
    corners = {{0, -half.y}, {half.x, -half.y}, {half.x, half.y}, {0, half.y}};
  else if (part.shape == Shape::Cone)
    corners = {{0, -half.y}, {half.x, -half.y}, {0, half.y}};
  if (part.round <= 0 || corners.size() < 3) return corners;
  Vector2 low = corners[0], high = corners[0];
  for (Vector2 corner : corners) low = Min(low, corner), high = Max(high, corner);
  const bool hasTip = part.shape == Shape::Cone;  // without its rounding, an ear would grow longer
  // For example, a cylinder of radius 0.2, height 1 and rounding 0.05 stays sharp: 0.05 is below
  // both 0.13 and 0.45 * 0.2 = 0.09.
  if (IsCoarse(detail) && !hasTip && LooksSharpFromAfar(std::min(high.x, (high.y - low.y) / 2), part.round))
    return corners;

  // Ends on the axis meet their own mirror image there.
  auto mirrored = [](Vector2 point) { return Vector2(-point.x, point.y); };
  // Each corner gives way to an arc that touches both of its edges.
  for (size_t i = 0; i < corners.size(); ++i) {
    Vector2 at = corners[i];
    bool isEnd = i == 0 || i + 1 == corners.size();
    Vector2 before = i > 0 ? corners[i - 1] : mirrored(corners[1]);
    Vector2 after = i + 1 < corners.size() ? corners[i + 1] : mirrored(corners[i - 1]);
    Vector2 in = Normalized(before - at), out = Normalized(after - at);
    float bend = Angle(in, out) / 2 * kDegToRad;  // half of the corner
    // An open end off the axis has no second edge to round towards. A nearly straight corner needs
    // no arc, and one folded onto itself would divide by a tangent near zero.
    if ((isEnd && at.x > 1e-5f) || bend > 1.55f || bend < 0.02f) {
      outline.push_back(at);
      continue;
    }
    // From the corner to where the arc begins. It takes at most half of each edge, so that
    // neighbouring arcs can't overlap: a right angle with rounding 0.3 and edges of 0.4 gets a cut
    // and radius of 0.2.
    float cut = std::min({part.round / std::tan(bend), Distance(before, at) / 2, Distance(after, at) / 2});
    float radius = cut * std::tan(bend);
    Vector2 center = at + Normalized(in + out) * (cut / std::cos(bend));
    Vector2 from = (at + in * cut - center) / radius, to = (at + out * cut - center) / radius;
    float angle = Angle(from, to) * kDegToRad;
    int count = steps(radius, angle);
    for (int k = 0; k <= count; ++k) {
      float t = float(k) / float(count);
      // Turns evenly from one direction to the other. The limits on bend above keep the sine away
      // from zero.
      Vector2 way = (from * std::sin((1 - t) * angle) + to * std::sin(t * angle)) / std::sin(angle);
      Vector2 point = center + way * radius;
      // At an end on the axis, half of the arc belongs to the mirror image and is dropped. As the
      // count is even, the middle point falls on the axis and closes the shape.
      if (point.x > -1e-4f) outline.push_back({std::max(point.x, 0.0f), point.y});
    }
  }
  return outline;
}

// `place` leads from the part's space to the world; the lengths of its axes are the scales.
Solid::Solid(const MeshPart& part, const Matrix4& place) : m_Part(&part), m_ToLocal(place.Inverse()) {
  Vector3 x(place.x), y(place.y), z(place.z);
  m_Scale = std::min({Length(x), Length(y), Length(z)});
  // Within one percent, a single scale is good enough for Distance.
  m_IsEven = std::max({Length(x), Length(y), Length(z)}) < m_Scale * 1.01f;
  Vector3 high = part.size / 2, low = -high;
  // This detail isn't coarse, so the outline keeps its rounded corners.
  if (part.shape == Shape::Lathe || part.shape == Shape::Cylinder || part.shape == Shape::Cone)
    m_Outline = LatheOutline(part, 0.5f);
  // A torus takes its height from its rounding and its depth from its width, whatever size.y and
  // size.z say.
  if (part.shape == Shape::Torus) high.y = part.round, low.y = -part.round, low.z = low.x, high.z = high.x;
  // With a taper above 1 the upper sphere is the wider one.
  if (part.shape == Shape::Capsule) high.x = high.z = high.x * std::max(1.0f, part.taper), low.x = low.z = -high.x;
  // Inside out at first, so that the first point sets both corners.
  if (part.shape == Shape::Lathe || part.shape == Shape::Tube) low = Vector3(1e9f), high = Vector3(-1e9f);
  for (Vector2 point : part.shape == Shape::Lathe ? std::span(m_Outline) : std::span<Vector2>()) {
    low = Min(low, Vector3(-point.x, point.y, -point.x));
    high = Max(high, Vector3(point.x, point.y, point.x));
  }
  if (part.shape == Shape::Tube)
    for (Vector3 point : part.path) {
      float thick = part.round * std::max(1.0f, part.taper);
      low = Min(low, point - Vector3(thick)), high = Max(high, point + Vector3(thick));
    }
  auto whole = [](Vector3 v) { return Vector3(std::abs(v.x), std::abs(v.y), std::abs(v.z)); };
  Vector3 e = (high - low) / 2;
  // The box around the turned box: each axis adds its absolute share. A cube with half sides of 1,
  // turned by 45 degrees around y, reaches 0.71 + 0.71 = 1.41 along x.
  m_Around = {place.Point((low + high) / 2), whole(x) * e.x + whole(y) * e.y + whole(z) * e.z};
  // The radius of a ball around that box, for the quick test in IsNear.
  m_Reach = Length(m_Around.extents);
}

// In world units. Under an uneven scale the smallest one counts, except for shapes measured by
// their world box.
float Solid::Thickness() const {
  const MeshPart& part = *m_Part;
  if (part.shape == Shape::Tube)  // a blunt end counts, a pointed one would ask for too much
    return 2 * part.round * std::min((1 + part.taper) / 2, std::max(part.taper, 0.75f)) * m_Scale;
  if (part.shape == Shape::Torus) return part.round * 2 * m_Scale;
  if (part.shape == Shape::Capsule) return part.size.x * (1 + part.taper) / 2 * m_Scale;
  const Vector3 size = m_Around.extents * 2;
  const float least = std::min({part.size.x, part.size.y, part.size.z}) * m_Scale;
  if (part.shape == Shape::Sphere && least < part.size.y * m_Scale / 2) return least * 0.88f;  // it ends in an edge
  return part.shape == Shape::Box || part.shape == Shape::Sphere ? least : std::min({size.x, size.y, size.z});
}

float Solid::Distance(Vector3 point) const {
  Vector3 p = m_ToLocal.Point(point);
  float distance = Local(p);
  if (m_IsEven) return distance * m_Scale;
  // A stretched shape's distance grows at another pace in each direction.
  constexpr float kNear = 1e-3f;
  // How fast the local distance rises along each axis, from three more samples close by.
  Vector3 slope(Local(p + Vector3(kNear, 0, 0)) - distance, Local(p + Vector3(0, kNear, 0)) - distance,
                Local(p + Vector3(0, 0, kNear)) - distance);
  slope /= kNear;
  // The same slope for steps in the world: each axis of the inverse says how a world step moves
  // the local point.
  Vector3 outside(Dot(Vector3(m_ToLocal.x), slope), Dot(Vector3(m_ToLocal.y), slope), Dot(Vector3(m_ToLocal.z), slope));
  // Stretched three times along x, a local distance of 1 has a world slope of 1/3 and becomes 3.
  // The floor guards against places where the slope vanishes.
  return distance / std::max(Length(outside), 1e-3f);
}

// In the part's own space, before any scale.
float Solid::Local(Vector3 p) const {
  const MeshPart& part = *m_Part;
  Vector3 half = part.size / 2;
  switch (part.shape) {
    case Shape::Sphere: {
      // Near enough for flat ones, too.
      Vector3 q(p.x / half.x, p.y / half.y, p.z / half.z);
      Vector3 steep(q.x / half.x, q.y / half.y, q.z / half.z);
      float length = Length(q), slope = Length(steep);
      // For a ball of radius 2 and a point 3 from its centre: length 1.5, slope 0.75, so 1.5 * 0.5
      // / 0.75 = 1. At the very centre there is no slope, and the smallest half size answers.
      return slope > 1e-6f ? length * (length - 1) / slope : -std::min({half.x, half.y, half.z});
    }
    case Shape::Capsule: {
      float low = half.x, high = half.x * part.taper;
      // ToRoundCone expects the middle between the two centres at the origin; with unequal radii
      // it lies (low - high) / 2 higher.
      return ToRoundCone(p - Vector3(0, (low - high) / 2, 0), low, high, std::max(part.size.y - low - high, 0.0f));
    }
    case Shape::Torus:
      return std::hypot(std::hypot(p.x, p.z) - half.x + part.round, p.y) - part.round;
    case Shape::Tube: {
      float distance = 1e9f, along = 0;
      int last = part.path.Count() - 1;
      for (int i = 0; i < last; ++i) {
        float d = ToSegment(p, part.path[i], part.path[i + 1], along);
        // The taper advances by segments, not by length, so a short segment narrows as much as a
        // long one. A path of fewer than two points leaves the distance at 1e9.
        distance =
            std::min(distance, d - part.round * LerpUnclamped(1.0f, part.taper, (float(i) + along) / float(last)));
      }
      return distance;
    }
    case Shape::Cylinder:
    case Shape::Cone:
    case Shape::Lathe:
      return m_Outline.size() < 3 ? 1e9f : ToOutline({std::hypot(p.x, p.z), p.y}, m_Outline);
    case Shape::Box: {
      // Measures to a box that is smaller by the rounding, which the end of the next line adds
      // again; that rounds edges and corners. Inside, the nearest side decides.
      Vector3 out = Vector3(std::abs(p.x), std::abs(p.y), std::abs(p.z)) - half + Vector3(part.round);
      return Length(Max(out, Vector3())) + std::min(std::max({out.x, out.y, out.z}), 0.0f) - part.round;
    }
    default:
      // Far from everything, so that other shapes take no part.
      return 1e9f;
  }
}

}  // namespace engine
