#pragma once

#include <span>

#include "engine/graphics/Renderer.h"

namespace engine {

enum class LineFacing { Camera, ObjectZ };
ENUM_NAMES(LineFacing, Camera, ObjectZ)

struct LinePoint {
  Vector3 position;
  float width;
  Color color;
};

// A ribbon through points. Fewer than 2 draw nothing.
class LineRenderer : public Renderer {
  DESCRIBED(LineRenderer, Renderer)

 public:
  int PointCount() const { return points.Count(); }
  void SetPointCount(int count) { points.Resize(count); }
  Vector3 Point(int index) const { return points[index]; }
  void SetPoint(int index, Vector3 point) { points[index] = point; }
  void SetPoints(std::span<const Vector3> values);

  FIELD(points, List<Vector3>);
  FIELD(startColor, Color) = Color::White();
  FIELD(endColor, Color) = Color::White();
  FIELD(width, Curve) = Curve::Constant(1);  // from its start, 0, to its end, 1
  FIELD(widthMultiplier, float) = 0.1f;
  FIELD(worldSpace, bool) = true;  // else its points move with the object
  FIELD(facing, LineFacing) = LineFacing::Camera;
  FIELD(isClosed, bool) = false;
  FIELD(tile, float) = 0;  // metres for one repeat of the texture; 0: once

  Bounds WorldBounds() const override;
  void Draw(DrawList& list) override;

  // Adds a ribbon to the list; `normal` is none where it faces the camera.
  static void DrawRibbon(DrawList& list, const Material& material, std::span<const LinePoint> points,
                         std::optional<Vector3> normal, float tile);

 protected:
  Ref<Material> DefaultMaterial() const override { return Usual("Materials/Line"); }

 private:
  std::vector<LinePoint> m_Ribbon;
};

}  // namespace engine
