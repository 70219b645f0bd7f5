#pragma once

#include "engine/graphics/LineRenderer.h"

namespace engine {

// The way that its object has gone lately.
class TrailRenderer : public Renderer {
  DESCRIBED(TrailRenderer, Renderer)

 public:
  FIELD(isEmitting, bool) = true;  // off: what is drawn fades out
  FIELD(seconds, float) = 0.5f;    // until a piece is gone
  FIELD(startColor, Color) = Color::White();
  FIELD(endColor, Color) = Color(1, 1, 1, 0);
  FIELD(startWidth, float) = 0.3f;
  FIELD(endWidth, float) = 0;
  FIELD(minDistance, float) = 0.1f;  // between two of its points

  void Clear() { m_Points.clear(); }

  Bounds WorldBounds() const override;
  void Draw(DrawList& list) override;
  void OnLateFrame() override;
  void OnEnabled() override;

 protected:
  Ref<Material> DefaultMaterial() const override { return Usual("Materials/Line"); }

 private:
  struct Point {
    Vector3 position;
    double time;
    bool isFirst;  // of a new piece
  };
  std::vector<Point> m_Points;  // the oldest first
  std::vector<LinePoint> m_Ribbon;
  bool m_WasEmitting = false, m_IsNewPiece = true;
};

}  // namespace engine
