#pragma once

#include "engine/base/Vector3.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class LineRenderer;
class Path;
}  // namespace engine

namespace game {

// Pins one point of a rope to a place in the world.
struct RopeConstraint {
  DESCRIBED(RopeConstraint)
  FIELD(index, int) = 0;
  FIELD(position, Vector3);

  RopeConstraint() = default;
  RopeConstraint(int point, Vector3 place) : index(point), position(place) {}
};

// A rope that can be pinned anywhere along its length, as a zipline's cable is by its handle.
class MultiConstraintRope : public Component {
  DESCRIBED(MultiConstraintRope, Component)

 public:
  struct RopeSegment {
    Vector3 position, oldPosition;
  };

  FIELD(segmentDistance, float) = 1;
  FIELD(segmentCount, int) = 10;     // points
  FIELD(solverIterations, int) = 1;  // kept; a step makes one pass
  FIELD(gravity, Vector3) = Vector3(0, -0.5f, 0);
  FIELD(constraints, List<Shared<RopeConstraint>>) = {Shared<RopeConstraint>::Make(0, Vector3()),
                                                      Shared<RopeConstraint>::Make(9, Vector3(5, 0, 0))};
  FIELD(useWorldSpace, bool) = true;  // else content gives the pins from its object, and they stay where that puts them
  List<RopeSegment> segments;

  void Rebuild();  // straight from the first pin to the last
  void Simulate();
  void ApplyConstraint();
  void DrawRope();

  void OnCreate() override;
  void OnFirstFrame() override { Rebuild(); }
  void OnPhysicsStep() override { Simulate(); }
  void OnEachFrame() override { DrawRope(); }

 private:
  Ref<LineRenderer> lineRenderer;
};

// A pin that slides along a rope while its object follows a path.
class MultiConstraintRopeAttractor : public Component {
  DESCRIBED(MultiConstraintRopeAttractor, Component)

 public:
  FIELD(pathCreator, Ref<Path>);
  FIELD(rope, Ref<MultiConstraintRope>);
  Shared<RopeConstraint> constraint;

  void OnFirstFrame() override;
  void OnEachFrame() override;
  void OnDestroying() override;
};

}  // namespace game
