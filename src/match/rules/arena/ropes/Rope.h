#pragma once

#include "engine/base/Vector3.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class LineRenderer;
}

namespace game {

// A line that sags and swings between two points. It is only seen: each peer has its own, and nothing touches it.
class Rope : public Component {
  DESCRIBED(Rope, Component)

 public:
  struct RopeSegment {
    Vector3 posNow, posOld;
  };

  FIELD(StartPoint, Vector3);
  FIELD(EndPoint, Vector3);
  FIELD(useWorldSpace, bool) = true;  // else the two ends move with its object
  FIELD(segmentDistance, float) = 1;
  FIELD(segmentCount, int) = 10;     // points
  FIELD(solverIterations, int) = 1;  // kept; a step makes one pass
  FIELD(gravity, Vector3) = Vector3(0, -0.5f, 0);
  List<RopeSegment> segments;

  void Init();  // anew, hanging straight down from its start
  void UpdatePoints();
  void Simulate();
  void ApplyConstraint();
  void DrawRope();

  void OnFirstFrame() override { Init(); }
  void OnPhysicsStep() override;
  void OnEachFrame() override { DrawRope(); }

 private:
  Ref<LineRenderer> lineRenderer;
  Vector3 startPoint, endPoint;  // in the world
};

// A straight line between two objects.
class DrawLineBetweenTransforms : public Component {
  DESCRIBED(DrawLineBetweenTransforms, Component)

 public:
  FIELD(fromTransform, Ref<Transform>);
  FIELD(toTransform, Ref<Transform>);

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  Ref<LineRenderer> lineRenderer;
};

}  // namespace game
