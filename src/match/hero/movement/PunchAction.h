#pragma once

#include "engine/physics/Collider.h"
#include "foundation/core/StackedFloatDictionary.h"
#include "foundation/core/TrackableValue.h"
#include "match/hero/movement/HeroState.h"
#include "match/hero/movement/MovementModule.h"
#include "match/players/HealthState.h"

namespace game {

// Strikes with one fist after the other, and keeps them up for a while.
class PunchAction : public RagdollBreakableAction {
 public:
  explicit PunchAction(Hero& hero);

  TrackableBool IsPunching;
  Side side = Side::Left;  // of the present or last punch
  bool IsPunchingWith(Side hand) const { return IsPunching && side == hand; }
  double endTime = 0, nextPunchTime = 0;  // game time
  StackedFloatDictionary PunchIntervalMultiplier{1};
  Ref<Collider> target;

  // A press counts for so long, in seconds, while the last punch still lasts: who taps fast punches fast.
  static constexpr double kPressMemory = 0.2;

  // The fist grows by so much; the shoulder is pushed by so much more than the fist, or back.
  void PunchStart(float colliderRadius, float counterForce, Side punchSide);

  int ExecutionOrder() const override { return 40; }
  void Update() override;
  void Reset() override;

 private:
  static constexpr double kNever = -1;

  void StrikeOut();
  void Strike();
  void TurnBody();
  void RaiseGuard(Side hand);
  void LowerFists();

  double pressTime = kNever;
  float idleRadius = 0;
  float counterForceMultiplier = -2.66f;
};

}  // namespace game
