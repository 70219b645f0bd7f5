#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

class DigitalButton;

// The thumb that holds its button also presses another one, when it slides onto that: who has two thumbs and steers
// with one can't lift and hit otherwise.
class SlideOnto : public Component, public DragHandler, public PointerUpHandler {
  DESCRIBED(SlideOnto, Component)

 public:
  FIELD(button, Ref<DigitalButton>);

  void OnDrag(const PointerData* data) override;
  void OnPointerUp(const PointerData*) override { Press(false); }
  void OnDisabled() override { Press(false); }

 private:
  void Press(bool isOnIt);

  bool m_IsPressing = false;
};

}  // namespace game
