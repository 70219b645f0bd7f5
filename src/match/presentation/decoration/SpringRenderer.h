#pragma once

#include "engine/base/Vector3.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class LineRenderer;
}

namespace game {

// Winds its object's line into a coil between two points. The turns lie in the plane of the object's right and up.
class SpringRenderer : public Component {
  DESCRIBED(SpringRenderer, Component)

 public:
  FIELD(pointCount, int) = 30;
  FIELD(spiralWidth, float) = 0.5f;  // a turn's radius
  FIELD(numberOfRevolutions, int) = 0;
  FIELD(StartPoint, Vector3);
  FIELD(EndPoint, Vector3);
  FIELD(useWorldSpace, bool) = true;  // else the two points move with its object

  void Init();
  void UpdatePoints();
  void UpdateSpiral();

  void OnCreate() override { Init(); }
  void OnEachFrame() override;

 private:
  Ref<LineRenderer> lineRenderer;
  Vector3 startPoint, endPoint;  // in the world
};

}  // namespace game
