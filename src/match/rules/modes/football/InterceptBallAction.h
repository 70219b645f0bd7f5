#pragma once

#include "engine/base/Described.h"
#include "engine/base/Plane.h"
#include "match/hero/movement/HeroState.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

class BallController;
class BallPath;
class BodyPart;

enum class InterceptType : int { None = 0, Feet = 2, Head = 4, Hands = 8 };  // flags
ENUM_NAMES(InterceptType, None, Feet, Head, Hands)
constexpr InterceptType operator|(InterceptType a, InterceptType b) { return InterceptType(int(a) | int(b)); }

// Throws a foot, the head or the hands into the way of the other team's kick. A shot that it reaches bounces back.
class InterceptBallAction : public RagdollAction {
 public:
  explicit InterceptBallAction(Hero& hero);

  // The field sets these, by the hero's role. Both lengths count from his pelvis.
  InterceptType types = InterceptType::Feet | InterceptType::Head | InterceptType::Hands;
  float maxJumpHeight = 3;
  float maxDistance = 4;

  void TryIntercept(BallController* flying, const BallPath& path);
  void EndInterception();
  bool IsIntercepting() const { return windowEnd.has_value(); }

  int ExecutionOrder() const override { return 125; }
  void Update() override;
  void Reset() override;
  void Destroy() override;

 private:
  void OnBallStateChanged(BallController* changed);
  InterceptType TypeFor(Vector3 passing) const;
  BodyPart& MeetingPart() const;
  float DistanceToBall() const;
  void Lunge(Vector3 velocity);

  Ref<BallController> ball;
  std::optional<double> windowEnd;  // game time
  InterceptType type = InterceptType::None;
  Side knee = Side::Right;
  Plane plane;             // through the hero, across the ball's way
  float maxPositionY = 0;  // at which the path passes him
};

}  // namespace game
