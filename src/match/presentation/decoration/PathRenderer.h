#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "models/MinMax.h"

namespace engine {
class LineRenderer;
class Path;
}  // namespace engine

namespace game {

// Lays its object's line along a stretch of its object's path. Stretches are shares of the path's length.
class PathRenderer : public Component {
  DESCRIBED(PathRenderer, Component)

 public:
  bool LiveUpdate() const { return liveUpdate; }  // it follows changes of the path
  void SetLiveUpdate(bool value);
  MinMaxFloat Range() const { return range; }
  void SetRange(MinMaxFloat value);

  void Render(float start, float end);
  void Refresh() { Render(range.min, range.max); }

  void OnCreate() override { Refresh(); }
  void OnFirstFrame() override;

 private:
  void Listen();
  void FindParts();

  FIELD(liveUpdate, bool) = true;
  FIELD(totalPoints, int) = 100;  // of the whole path; those outside the stretch lie on its ends
  FIELD(range, MinMaxFloat) = {0, 1};
  Ref<Path> pathCreator;
  Ref<LineRenderer> lineRenderer;
};

}  // namespace game
