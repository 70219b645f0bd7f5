#pragma once

#include "engine/canvas/CanvasPart.h"

namespace engine {

// What gives rectangles their sizes and places by what is around them and in them. First those within others tell how
// large they want to be, then those around them put them in order; widths before heights, which depend on them.
class LayoutPart : public CanvasPart {
  DESCRIBED(LayoutPart, CanvasPart)

 public:
  virtual void Fit(Axis axis) {}
  virtual void Arrange(Axis axis) {}

  static void ArrangeAll();

  void OnEnabled() override;
  void OnDisabled() override;
};

}  // namespace engine
