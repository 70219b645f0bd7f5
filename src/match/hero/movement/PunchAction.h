#pragma once

#include "foundation/core/StackedFloatDictionary.h"
#include "foundation/core/TrackableValue.h"
#include "match/hero/movement/HeroState.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// Strikes with one fist after the other.
class PunchAction : public RagdollBreakableAction {
 public:
  using RagdollBreakableAction::RagdollBreakableAction;

  StackedFloatDictionary PunchIntervalMultiplier;
  TrackableBool IsPunching;
  Side side = Side::Left;  // of the present or last punch
  bool IsPunchingWith(Side hand) const { return IsPunching && side == hand; }

  int ExecutionOrder() const override { return 40; }
  void Update() override {}
};

}  // namespace game
