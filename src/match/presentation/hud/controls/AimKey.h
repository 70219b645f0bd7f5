#pragma once

#include "engine/input/Input.h"
#include "engine/input/VirtualInput.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Lets the key that hits push the aim stick beside it to where the player runs.
class AimKey : public Component {
  DESCRIBED(AimKey, Component)
  ORDER(-1)  // before the player's input is read

 public:
  void OnCreate() override;
  void OnEachFrame() override { Push(); }
  void OnDisabled() override { Release(false); }

 private:
  void OnKey(Key key, bool isDown);
  void Push();
  void Release(bool isMeant);

  VirtualButton m_Aims{"aim"};
  VirtualAxis m_Right{"aim_horizontal"}, m_Ahead{"aim_vertical"};
  Vector2 m_Way;           // where he ran last
  double m_PressedAt = 0;  // real time
};

}  // namespace game
