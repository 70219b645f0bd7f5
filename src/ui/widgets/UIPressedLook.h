#pragma once

#include "engine/canvas/CanvasPart.h"
#include "engine/input/PointerHandlers.h"
#include "foundation/core/Engine.h"

namespace game {

// A button, with all that is on it, sinks and darkens while a finger holds it. Only how it is drawn changes, so its
// animations may do what they want meanwhile.
class UIPressedLook : public CanvasPart, public PointerDownHandler, public PointerUpHandler {
  DESCRIBED(UIPressedLook, CanvasPart)

 public:
  FIELD(tint, Color) = Color(0.8f, 0.8f, 0.86f);
  FIELD(depth, float) = 7;

  void OnPointerDown(const PointerData* data) override;
  void OnPointerUp(const PointerData* data) override { m_IsPressed = false; }
  void Enter(CanvasState& state) const override;

  void OnDisabled() override;

 private:
  bool m_IsPressed = false;
};

}  // namespace game
