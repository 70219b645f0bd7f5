#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/motion/Tween.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// An item that the player lacks answers a tap, too: it shakes, and says where it is to be had. Beside its view.
class LockedItemTap : public Component, public PointerClickHandler {
  DESCRIBED(LockedItemTap, Component)

 public:
  void OnPointerClick(const PointerData* data) override;

 private:
  Tween m_Shake;
};

}  // namespace game
