#pragma once

#include "foundation/math/EasingFunctions.h"
#include "match/hero/ActionState.h"
#include "match/hero/BodyPart.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// Carries one part of the body along a straight way; the rest follows through its joints. For features that want it.
class DashAction : public RagdollAction {
 public:
  using RagdollAction::RagdollAction;

  struct Span {
    double min = std::numeric_limits<float>::lowest(), max = min;  // game time
  };

  ActionState IsDashing;
  game::BodyPart* BodyPart = nullptr;
  Easing easing = Easing::Linear;
  Vector3 scaleVelocityOnStop{1, 1, 1};  // of all parts, by axis
  Span Timeline;

  // A transform is followed, wherever it goes.
  void TimeDash(game::BodyPart& part, Vector3 endPosition, float duration, Vector3 endVelocityScale, Easing ease);
  void TimeDash(game::BodyPart& part, Transform* endTransform, Vector3 endTransformOffset, float duration,
                Vector3 endVelocityScale, Easing ease);
  void SpeedDash(game::BodyPart& part, Vector3 endPosition, float speed);
  void SpeedDash(game::BodyPart& part, Transform* endTransform, Vector3 endTransformOffset, float speed);
  void Stop();

  int ExecutionOrder() const override { return 90; }
  void Update() override;
  void Reset() override { Stop(); }

 private:
  Vector3 startPos, endPos, endTransOffset;
  Ref<Transform> endTrans;
};

}  // namespace game
