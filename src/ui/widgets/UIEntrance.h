#pragma once

#include "engine/canvas/CanvasPart.h"
#include "foundation/core/Engine.h"

namespace game {

// Slides and fades in whenever it is switched on. Only how it is drawn changes: it can be laid out, animated and
// pressed meanwhile.
class UIEntrance : public CanvasPart {
  DESCRIBED(UIEntrance, CanvasPart)

 public:
  FIELD(from, Vector2) = Vector2(0, -50);
  FIELD(duration, float) = 0.18f;
  FIELD(stagger, float) = 0;  // seconds later for each sibling before it: cells come one after the other

  void Enter(CanvasState& state) const override;
  void OnEnabled() override;

 private:
  double m_Start = 0;  // real time
};

}  // namespace game
