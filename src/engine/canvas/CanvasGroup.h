#pragma once

#include "engine/canvas/CanvasPart.h"

namespace engine {

// Fades and blocks everything on and below its object.
class CanvasGroup : public CanvasPart {
  DESCRIBED(CanvasGroup, CanvasPart)

 public:
  FIELD(alpha, float) = 1;            // multiplies with that of groups above
  FIELD(interactable, bool) = true;   // else presses end here and nobody hears them
  FIELD(blocksTouches, bool) = true;  // else they go through to what lies behind

  void Enter(CanvasState& state) const override;
};

}  // namespace engine
