#pragma once

#include "engine/canvas/UiRect.h"
#include "foundation/core/Engine.h"

namespace game {

// Words at the top of the screen that leave their place to a panel while that is open.
class StandAside : public Component {
  DESCRIBED(StandAside, Component)

 public:
  FIELD(panel, Ref<UiRect>);  // at their left
  FIELD(width, float) = 600;  // at most, beside it
  FIELD(drop, float) = 130;   // below what else stands there

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  Vector2 m_Place, m_Size;  // without it
};

}  // namespace game
