#pragma once

#include "engine/canvas/CanvasPart.h"

namespace engine {

// What is below its object shows only where the graphic beside it has colour, or with a material for it only outside.
class Mask : public CanvasPart {
  DESCRIBED(Mask, CanvasPart)

 public:
  FIELD(showsGraphic, bool) = true;

  void Enter(CanvasState& state) const override;
};

}  // namespace engine
