#include "engine/graphics/TextureRecipe.h"

#include "engine/base/Json.h"
#include "engine/base/Noise.h"
#include "engine/graphics/Picture.h"

namespace engine {

REGISTER(TextureLayer);

namespace {

Vector2 Turn(Vector2 v, float degrees) {
  float s = std::sin(degrees * kDegToRad), c = std::cos(degrees * kDegToRad);
  return {c * v.x - s * v.y, s * v.x + c * v.y};
}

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
    if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x) isInside = !isInside;
  }
  return isInside ? -distance : distance;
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
    }
  }

  float Distance(Vector2 p) const {
    float distance = Whole(p);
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

}  // namespace

void PaintLayer(const TextureLayer& layer, Picture& picture) {
  LayerShape shape(layer);
  float aspect = float(picture.width) / float(picture.height);
  Vector2 cells = Max(layer.copies, Vector2(1));
  float cellAspect = aspect * cells.y / cells.x;
  float pixel = cells.y / float(picture.height);
  float soft = std::max(pixel, layer.soft);
  auto cover = [&](float distance) { return Clamp01(0.5f - distance / soft); };
  for (int y = 0; y < picture.height; ++y)
    for (int x = 0; x < picture.width; ++x) {
      Vector2 at((float(x) + 0.5f) / float(picture.width) * cells.x,
                 (float(y) + 0.5f) / float(picture.height) * cells.y);
      if (int(at.y) % 2) at.x += layer.stagger;
      Vector2 inCell(Repeat(at.x, 1), Repeat(at.y, 1));
      Vector2 p((inCell.x - layer.position.x) * cellAspect, inCell.y - layer.position.y);
      if (layer.rotation != 0) p = Turn(p, -layer.rotation);
      float distance = shape.Distance(p);
      if (distance > soft + layer.outline) continue;
      Color32& out = picture.At(x, y);
      Color color = out;
      if (layer.outline > 0) color = Over(layer.outlineColor, cover(distance - layer.outline), color);
      Color fill = layer.color2 ? Lerp(*layer.color2, layer.color, shape.Height(p)) : layer.color;
      float covered = cover(distance);
      if (layer.stamp == Stamp::Noise) {
        Vector2 scaled(p.x / std::max(layer.size.x, 1e-3f), p.y / std::max(layer.size.y, 1e-3f));
        covered = Clamp01((SmoothNoise(scaled + Vector2(31.7f)) - layer.inner) / std::max(layer.soft, 0.01f) + 0.5f);
      }
      if (layer.erase)
        color.a *= 1 - covered * fill.a;
      else
        color = Over(fill, covered, color);
      out = color;
    }
}

}  // namespace engine
