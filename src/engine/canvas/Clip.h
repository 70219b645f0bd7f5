#pragma once

#include "engine/canvas/CanvasPart.h"

namespace engine {

// What is below its object shows and is touched only within its rectangle, as far as that stands upright.
class Clip : public CanvasPart {
  DESCRIBED(Clip, CanvasPart)

 public:
  void Enter(CanvasState& state) const override;
};

}  // namespace engine
