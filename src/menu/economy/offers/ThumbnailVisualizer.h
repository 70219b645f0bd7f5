#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/core/ResourceReference.h"

namespace game {

// A card of the strip on the home screen, which gives it its size.
class ThumbnailVisualizer : public Component {
  DESCRIBED(ThumbnailVisualizer, Component)

 public:
  FIELD(order, int) = 0;
  FIELD(duration, float) = 3.5f;  // s, until the strip turns

  virtual int Order() const { return order; }
  virtual float Duration() const { return duration; }

  void OnFirstFrame() override;
};

using ThumbnailVisualizerResource = ResourceReference<ThumbnailVisualizer>;

}  // namespace game
