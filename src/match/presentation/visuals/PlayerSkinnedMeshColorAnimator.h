#pragma once

#include "engine/base/Color.h"
#include "engine/world/Component.h"
#include "match/players/DamageInfo.h"

namespace game {

class PlayerData;
class PlayerSkinnedMesh;

// Tints the body beside it for a while, as fire does.
class PlayerSkinnedMeshColorAnimator : public Component {
  DESCRIBED(PlayerSkinnedMeshColorAnimator, Component)

 public:
  void StartAnimation(Color color, float attack, float sustain);  // while one runs, it only goes on for longer

  void OnFirstFrame() override;

 private:
  Routine AnimateBodyColor();
  Routine Blend(bool back);
  void OnPlayerTookDamage(const Hit& hit);

  FIELD(burnedColor, Color) = Color::White();
  FIELD(burnedDuration, float) = 1.5f;
  FIELD(attackDuration, float) = 0.6f;
  FIELD(sustainDuration, float) = 1.5f;

  Ref<Hero> hero;
  Ref<PlayerSkinnedMesh> skinnedMesh;
  Color defaultColor, targetColor;
  double startTime = 0;  // game time
  bool m_IsRunning = false;
};

}  // namespace game
