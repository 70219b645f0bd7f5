/*
 * Paints a recipe's layers into a picture, pixel by pixel. PaintLayer lays a Sheet over the
 * picture, which gives each pixel its place, and Paint sends a layer to PaintGroup or PaintShape.
 * A group doesn't move its layers but changes the sheet and calls Paint again, so turns, sizes and
 * mirrors add up in the steps from pixel to pixel. A shape takes signed distances from LayerShape,
 * turns them into cover and blends with Over, then paints its own layers through a mask of what it
 * covered. Later layers lie over earlier ones.
 */
#include "engine/graphics/TextureRecipe.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Noise.h"
#include "engine/graphics/Texture.h"

namespace engine {

REGISTER(TextureLayer);

namespace {

constexpr int kMostDepth = 8;

// Counterclockwise for positive degrees, as y points up: {0, 1} turned by 90 becomes {-1, 0}.
Vector2 Turn(Vector2 v, float degrees) {
  float s = std::sin(degrees * kDegToRad), c = std::cos(degrees * kDegToRad);
  return {c * v.x - s * v.y, s * v.x + c * v.y};
}

// The nearest point is the projection of p, held between the ends; a segment without length counts
// as the point a, which avoids dividing by zero.
float ToSegment(Vector2 p, Vector2 a, Vector2 b) {
  Vector2 along = b - a;
  float squared = LengthSquared(along);
  return Distance(p, a + along * (squared > 0 ? Clamp01(Dot(p - a, along) / squared) : 0));
}

float ToPolygon(Vector2 p, std::span<const Vector2> corners) {
  float distance = 1e9f;
  bool isInside = false;
  for (size_t i = 0, last = corners.size() - 1; i < corners.size(); last = i++) {
    Vector2 a = corners[i], b = corners[last];
    distance = std::min(distance, ToSegment(p, a, b));
    // Counts the edges to the right of p: an odd number means inside. As the ends lie on different
    // sides, b.y - a.y can't be zero here.
    if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x) isInside = !isInside;
  }
  return isInside ? -distance : distance;
}

// A Catmull-Rom spline, which passes through all given points. A closed one wraps around; an open
// one repeats its ends, so that b == c at the last point, which is then added just once.
std::vector<Vector2> Curved(const std::vector<Vector2>& points, bool isClosed) {
  constexpr int kSteps = 6;
  int count = int(points.size());
  auto point = [&](int i) { return points[size_t(isClosed ? (i + count) % count : std::clamp(i, 0, count - 1))]; };
  std::vector<Vector2> curve;
  for (int i = 0; i < count; ++i) {
    Vector2 a = point(i - 1), b = point(i), c = point(i + 1), d = point(i + 2);
    for (int step = 0; step < (b == c ? 1 : kSteps); ++step) {
      float t = float(step) / kSteps;
      curve.push_back(b + ((c - a) + (2 * a - 5 * b + 4 * c - d) * t + (3 * (b - c) + d - a) * (t * t)) * (t / 2));
    }
  }
  return curve;
}

// Distances in parts of the cell's height, negative inside.
class LayerShape {
 public:
  explicit LayerShape(const TextureLayer& layer) : m_Layer(layer), m_Half(layer.size / 2) {
    if (layer.stamp == Stamp::Star) {
      for (int i = 0; i < layer.corners * 2; ++i) {
        float radius = i % 2 ? layer.inner : 1;
        m_Corners.push_back(m_Half * (Turn({0, 1}, 180.0f * float(i) / float(layer.corners)) * radius));
      }
    } else if (layer.stamp == Stamp::Heart) {
      for (int i = 0; i < 48; ++i) {
        float t = float(i) / 48 * 2 * kPi, s = std::sin(t);
        // The shift and scale below fit the curve into the layer's height: at its lowest y is -17,
        // and (-17 + 2.6) / 14.5 is about -0.99.
        float y = 13 * std::cos(t) - 5 * std::cos(2 * t) - 2 * std::cos(3 * t) - std::cos(4 * t);
        m_Corners.push_back(m_Half * Vector2(s * s * s, (y + 2.6f) / 14.5f));
      }
    } else if (layer.stamp == Stamp::Drop) {
      for (int i = 0; i < 48; ++i) {
        float t = float(i) / 48 * 2 * kPi, thin = std::sin(t / 2);
        m_Corners.push_back(m_Half * Vector2(std::sin(t) * thin * thin * 1.3f, std::cos(t)));
      }
    } else {
      for (Vector2 point : layer.points) m_Corners.push_back(point * layer.size);
      if (layer.curved) m_Corners = Curved(m_Corners, layer.stamp != Stamp::Line);
    }
  }

  float Distance(Vector2 p) const {
    float distance = Whole(p);
    // A ring is a band from the edge inwards: with 0.1, a distance of -0.05 stays as it is, and
    // -0.2 becomes 0.1, outside again in the hole.
    return m_Layer.ring > 0 ? std::abs(distance + m_Layer.ring / 2) - m_Layer.ring / 2 : distance;
  }
  float Height(Vector2 p) const { return Clamp01(0.5f + p.y / std::max(m_Layer.size.y, 1e-6f)); }

 private:
  float Whole(Vector2 p) const {
    float round = m_Layer.round;
    switch (m_Layer.stamp) {
      case Stamp::Fill:
      case Stamp::Noise:
        return -1;
      case Stamp::Circle:
        // Exact for a circle; for an ellipse it can be too short but not too long, which WalkShape
        // relies on when it skips pixels.
        return (Length(Vector2(p.x / m_Half.x, p.y / m_Half.y)) - 1) * std::min(m_Half.x, m_Half.y);
      case Stamp::Box: {
        Vector2 out = Vector2(std::abs(p.x), std::abs(p.y)) - m_Half + Vector2(round);
        return Length(Max(out, Vector2())) + std::min(std::max(out.x, out.y), 0.0f) - round;
      }
      case Stamp::Line: {
        float distance = 1e9f;
        for (size_t i = 1; i < m_Corners.size(); ++i)
          distance = std::min(distance, ToSegment(p, m_Corners[i - 1], m_Corners[i]));
        return distance - round / 2;
      }
      case Stamp::Arc: {
        // `inner` of the full circle, around its top.
        float radius = m_Half.y - round / 2, half = m_Layer.inner * 180;
        // Measured clockwise from the top: with `inner` at 0.25 the arc runs from -45 to 45. Turn
        // goes the other way round, hence the swapped signs for the nearer end.
        float angle = std::atan2(p.x, p.y) * kRadToDeg;
        if (std::abs(angle) <= half) return std::abs(Length(p) - radius) - round / 2;
        return engine::Distance(p, Turn({0, radius}, angle > 0 ? -half : half)) - round / 2;
      }
      default:
        return m_Corners.size() < 3 ? 1 : ToPolygon(p, m_Corners) - round;
    }
  }

  const TextureLayer& m_Layer;
  Vector2 m_Half;
  std::vector<Vector2> m_Corners;
};

// A colour laid over another one, both with alpha.
Color Over(Color top, float cover, Color under) {
  // Colours are kept without alpha multiplied in, so they are weighted by it and divided by the
  // sum again. Half a cover of opaque red on a clear pixel gives full red at alpha 0.5.
  float a = top.a * cover, rest = under.a * (1 - a), sum = a + rest;
  if (sum <= 0) return Color(top.r, top.g, top.b, 0);  // so that edges don't darken between pixels
  Color mixed = (top * a + under * rest) / sum;
  mixed.a = sum;
  return mixed;
}

float SmoothNoise(Vector2 p) {
  float sum = 0, part = 0.5f;
  for (int i = 0; i < 4; ++i, part /= 2, p *= 2) sum += part * Noise(p.x, p.y);
  return sum;
}

// Where a group's layers lie on the picture.
struct Sheet {
  // Places are measured from the sheet's middle, in parts of its height.
  Vector2 origin, right, up;  // the place of the picture's lower left corner, and the steps from pixel to pixel
  float aspect = 1;
  const std::vector<float>* mask = nullptr;  // how much of each pixel may be painted
  float rim = 0;                             // pixels; while it is set, shapes paint only their group's outline
  Color rimColor;
  int depth = 0;

  Vector2 At(int x, int y) const { return origin + right * (float(x) + 0.5f) + up * (float(y) + 0.5f); }
  Vector2 PlaceOf(const TextureLayer& layer) const { return (layer.position - Vector2(0.5f)) * Vector2(aspect, 1); }
  float Pixel() const { return std::sqrt(std::abs(right.x * up.y - right.y * up.x)); }

  // A place is moved before it is turned or scaled, but the steps are directions and only go
  // through `through`, which must therefore be linear.
  template <class F>
  Sheet Seen(Vector2 from, F through) const {
    Sheet seen = *this;
    seen.origin = through(origin - from), seen.right = through(right), seen.up = through(up);
    return seen;
  }
  Sheet Mirrored() const {
    return Seen({}, [](Vector2 v) { return Vector2(-v.x, v.y); });
  }
  // Undoes the group's turn and size, so that its box spans -0.5 to 0.5 both ways: at a width of
  // 0.5, a place 0.25 right of its middle becomes 0.5, the right edge.
  Sheet Within(const TextureLayer& group) const {
    Sheet inner = Seen(PlaceOf(group), [&](Vector2 v) {
      v = Turn(v, -group.rotation);
      return Vector2(v.x / group.size.x, v.y / group.size.y);
    });
    inner.aspect = 1;
    ++inner.depth;
    return inner;
  }
  float Open(size_t pixel) const { return mask ? (*mask)[pixel] : 1; }
};

// Between its four nearest pixels; clear outside.
Color Sample(const Picture& picture, Vector2 place) {
  Vector2 at = (place + Vector2(0.5f)) * Vector2(float(picture.width), float(picture.height)) - Vector2(0.5f);
  Color sum = Color::Clear();
  float alpha = 0;
  for (int i = 0; i < 4; ++i) {
    int x = int(std::floor(at.x)) + i % 2, y = int(std::floor(at.y)) + i / 2;
    if (x < 0 || y < 0 || x >= picture.width || y >= picture.height) continue;
    Color color = picture.At(x, y);
    // Weighting by alpha keeps out the colour of clear pixels: halfway between opaque red and a
    // clear pixel lies full red at alpha 0.5.
    float weight = (1 - std::abs(at.x - float(x))) * (1 - std::abs(at.y - float(y))) * color.a;
    sum = sum + color * weight;
    alpha += weight;
  }
  if (alpha > 0) sum = sum / alpha;
  sum.a = alpha;
  return sum;
}

void PaintPixels(const Picture& source, const Sheet& sheet, Picture& picture) {
  for (int y = 0; y < picture.height; ++y)
    for (int x = 0; x < picture.width; ++x)
      if (float open = sheet.Open(size_t(y * picture.width + x)); open > 0)
        picture.At(x, y) = Over(Sample(source, sheet.At(x, y)), open, picture.At(x, y));
}

// Visits the pixels within `reach` of a shape, with their place in its cell and their distance from its edge.
template <class Visit>
void WalkShape(const TextureLayer& layer, const LayerShape& shape, const Sheet& sheet, float reach,
               const Picture& picture, Visit visit) {
  Vector2 cells = Max(layer.copies, Vector2(1));
  bool isPattern = cells != Vector2(1);
  float cellAspect = sheet.aspect * cells.y / cells.x, step = Length(sheet.right);
  Vector2 across = Turn({1, 0}, layer.rotation), upright = Turn({0, 1}, layer.rotation);
  for (int y = 0; y < picture.height; ++y) {
    float distance = 0;
    for (int x = 0, sameUntil = -1; x < picture.width; ++x) {
      Vector2 at = sheet.At(x, y);
      at = Vector2(at.x / sheet.aspect + 0.5f, at.y + 0.5f) * cells;
      if (isPattern) at = {Repeat(at.x + (int(at.y) % 2 ? layer.stagger : 0), 1), Repeat(at.y, 1)};
      Vector2 p((at.x - layer.position.x) * cellAspect, at.y - layer.position.y);
      p = {Dot(p, across), Dot(p, upright)};
      // Far from the edge the next pixels are on the same side of it.
      if (x > sameUntil) {
        distance = shape.Distance(p);
        // With a distance of 0.35, a reach of 0.1 and steps of 0.02, the next 12 pixels can't come
        // near the edge. Inside they are still visited, with the old distance, whose cover is full
        // anyway. In a pattern a new cell may begin at any pixel, so each is measured.
        if (!isPattern) sameUntil = x + int(std::clamp((std::abs(distance) - reach) / step, 0.0f, 4096.0f));
      }
      if (distance <= reach)
        visit(size_t(y * picture.width + x), p, distance);
      else
        x = std::max(x, sameUntil);
    }
  }
}

void Paint(const TextureLayer& layer, const Sheet& sheet, Picture& picture);

void PaintShape(const TextureLayer& layer, const Sheet& sheet, Picture& picture) {
  LayerShape shape(layer);
  // Distances are in parts of a cell's height, so a pixel counts for more with several rows. Cover
  // falls from 1 to 0 across `soft`, at least a pixel wide, and is 0.5 on the edge.
  float pixel = sheet.Pixel() * std::max(layer.copies.y, 1.0f), soft = std::max(pixel, layer.soft);
  bool isRim = sheet.rim > 0;
  float outline = isRim ? std::max(sheet.rim * pixel, layer.outline) : layer.outline;
  auto cover = [&](float distance) { return Clamp01(0.5f - distance / soft); };
  std::vector<float> inside(layer.layers.IsEmpty() || isRim ? 0 : picture.pixels.size());
  WalkShape(layer, shape, sheet, soft + outline, picture, [&](size_t index, Vector2 p, float distance) {
    float open = sheet.Open(index), covered = cover(distance) * open;
    if (open <= 0) return;
    Color32& out = picture.pixels[index];
    // Paints the whole shape, grown by the outline, in one colour; the group's normal pass then
    // goes over it.
    if (isRim) return void(out = Over(sheet.rimColor, cover(distance - outline) * open, out));
    Color color = out, fill = layer.color2 ? Lerp(*layer.color2, layer.color, shape.Height(p)) : layer.color;
    if (outline > 0) color = Over(layer.outlineColor, cover(distance - outline) * open, color);
    if (layer.stamp == Stamp::Noise) {
      Vector2 scaled(p.x / std::max(layer.size.x, 1e-3f), p.y / std::max(layer.size.y, 1e-3f));
      covered =
          open * Clamp01((SmoothNoise(scaled + Vector2(31.7f)) - layer.inner) / std::max(layer.soft, 0.01f) + 0.5f);
    }
    if (layer.erase)
      color.a *= 1 - covered * fill.a;
    else
      color = Over(fill, covered, color);
    out = color;
    // Already holds the sheet's own mask through `open`, so masks within masks multiply.
    if (!inside.empty()) inside[index] = covered;
  });
  if (inside.empty()) return;
  Sheet cut = sheet;
  cut.mask = &inside;
  for (const TextureLayer& mark : layer.layers) Paint(mark, cut, picture);
}

void PaintGroup(const TextureLayer& group, const Sheet& sheet, Picture& picture) {
  // A texture can reach itself through its layers, and this check ends that recursion.
  if (sheet.depth > kMostDepth) return Log::Error("A texture contains itself.");
  if (group.size.x == 0 || group.size.y == 0) return;
  Sheet inner = sheet.Within(group);
  const List<TextureLayer>& layers = group.texture ? group.texture->layers : group.layers;
  if (group.texture && layers.IsEmpty()) return PaintPixels(group.texture->Pixels(), inner, picture);
  // All rims go down before the fills, so that the group gets one outline around the whole and
  // none between its shapes. The width is kept in pixels, since inner groups rescale the sheet:
  // 0.02 at a pixel of 0.005 is 4.
  if (group.outline > 0 && sheet.rim <= 0) {
    Sheet around = inner;
    around.rim = group.outline / sheet.Pixel();
    around.rimColor = group.outlineColor;
    for (const TextureLayer& layer : layers) Paint(layer, around, picture);
  }
  for (const TextureLayer& layer : layers) Paint(layer, inner, picture);
}

void Paint(const TextureLayer& layer, const Sheet& sheet, Picture& picture) {
  auto paint = layer.stamp == Stamp::Group || layer.texture ? PaintGroup : PaintShape;
  paint(layer, sheet, picture);
  // The mirror line is the middle of the sheet, not of the layer, and the copy is painted over the
  // first one.
  if (layer.mirror) paint(layer, sheet.Mirrored(), picture);
}

}  // namespace

// Blends onto what the picture already holds; its height must not be 0. At 200 by 100 pixels the
// sheet starts at {-1, -0.5} and goes in steps of 0.01.
void PaintLayer(const TextureLayer& layer, Picture& picture) {
  float pixel = 1 / float(picture.height), aspect = float(picture.width) * pixel;
  Paint(layer, {.origin = {-aspect / 2, -0.5f}, .right = {pixel, 0}, .up = {0, pixel}, .aspect = aspect}, picture);
}

}  // namespace engine
