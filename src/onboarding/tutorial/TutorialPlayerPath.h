#pragma once

#include "foundation/core/MonoSingleton.h"

namespace engine {
class LineRenderer;
}

namespace game {

class Hero;

Ref<Transform> ShownPelvis(Hero* hero);  // none without a hero

// The line on the ground from the player's hero to where he should go.
class TutorialPlayerPath : public MonoSingleton<TutorialPlayerPath> {
  DESCRIBED(TutorialPlayerPath, MonoSingleton<TutorialPlayerPath>)

 public:
  FIELD(playerRadius, float) = 1;  // the gaps at its ends
  FIELD(targetRadius, float) = 1;
  FIELD(target, Ref<Transform>);  // none hides it

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  Ref<LineRenderer> lineRenderer;
  std::array<Vector3, 2> points;  // at the target, at the player
};

}  // namespace game
