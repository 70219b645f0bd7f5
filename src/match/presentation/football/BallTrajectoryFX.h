#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "match/rules/modes/football/BallPath.h"
#include "models/MinMax.h"

namespace engine {
class LineRenderer;
}

namespace game {

class CameraTarget;
class FastShadowProjector;

// Shows the local player who has the ball where his strike would go, and keeps that place or the ball in his view.
class BallTrajectoryFX : public Component {
  DESCRIBED(BallTrajectoryFX, Component)

 public:
  FIELD(shadowLine, Ref<LineRenderer>);  // on the ground, below a strike that rises
  FIELD(projector, Ref<FastShadowProjector>);
  FIELD(cameraPivot, Ref<CameraTarget>);
  FIELD(vertexCount, int) = 8;
  FIELD(widthMultiplier, MinMaxFloat) = {0.1f, 0.3f};  // by the strike's power

  void OnCreate() override;
  void OnLateFrame() override;
  void OnDestroying() override;

 private:
  static bool IsAiming();
  void ReadMoveStick();
  void ShowStrike();
  void ShowShadow();

  Ref<LineRenderer> line;
  Ref<Transform> ballTransform, cameraTrans;
  BallPath ballPath{8};
  Vector3 ballDirection;  // in which he has moved last
};

}  // namespace game
