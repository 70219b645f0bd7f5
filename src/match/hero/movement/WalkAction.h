#pragma once

#include "engine/base/Vector3.h"
#include "foundation/core/StackedFloatDictionary.h"
#include "match/hero/BodyPart.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// Stands and walks. A ball under the hero rolls like a wheel; legs and arms swing along, and torques keep it upright.
// Times are game time.
class WalkAction : public RagdollBreakableAction {
 public:
  enum class Pose { Up, Down };

  explicit WalkAction(Hero& hero);

  static constexpr double kTimeToFall = 0.6;  // since it left the ground

  StackedFloatDictionary WalkSpeedMultiplier{1};
  bool isOnGround = false;
  bool IsOnGround() const { return isOnGround; }
  double onGroundChangeTime = 0;
  double airTimeEnd = 0;     // until then nothing counts as ground
  double coyoteTimeEnd = 0;  // until then it counts as standing on what it has left
  double fallTimeStart = 0;  // when a jump becomes a fall
  Pose leftLegPose = Pose::Up, rightLegPose = Pose::Down;
  double leftHandDelayUntil = 0, rightHandDelayUntil = 0;  // others move that arm

  void Stumble();  // as it gets up, some way or other

  int ExecutionOrder() const override { return 10; }
  void Update() override;

 private:
  void CheckGround();
  void SetOnGround(bool value);
  void ChooseState();

  void Stand();
  void HoldHead(float hold);
  void HoldHeadDiving(float hold);
  void StandLegs(Vector3 counterForce);
  void StandDiving(Vector3 counterForce);

  void Walk();
  void UpdateCycle();
  void RotateBall();
  void UpdateSlopeForce();
  void AssistTurn();
  void PoseBody();
  Vector3 OverTheSide(Vector3 facing);
  void PoseDiving();
  void SwingArms();
  void SwingArm(BodyPart& shoulder, BodyPart& arm, bool isAhead, Vector3 aside);
  void PoseLeg(BodyPart& femur, BodyPart& knee, BodyPart& foot, Pose pose);
  void FollowThrough();

  double nextWalkCycleTime = 0;
  float dotForceValue = 0;    // how strongly it is helped around
  Vector3 followTroughForce;  // it leans back as it starts, and on as it stops
  float velocity2D = 0;       // the ball's way in the last step
  float handPoseStopwatch = 0;
  Vector3 prevBallPosition;
  float slopeExtraForce = 0;
};

}  // namespace game
