#pragma once

#include "foundation/core/AutorefMono.h"
#include "foundation/core/ResourceReference.h"

namespace game {

// A card of the strip on the home screen, which gives it its size.
class ThumbnailVisualizer : public AutorefMono {
  DESCRIBED(ThumbnailVisualizer, AutorefMono)

 public:
  FIELD(order, int) = 0;
  FIELD(duration, float) = 3.5f;  // s, until the strip turns

  virtual int Order() const { return order; }
  virtual float Duration() const { return duration; }

  void OnFirstFrame() override;
};

using ThumbnailVisualizerResource = ResourceReference<ThumbnailVisualizer>;

}  // namespace game
