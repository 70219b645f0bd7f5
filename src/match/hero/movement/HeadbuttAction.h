#pragma once

#include "foundation/core/StackedFloatDictionary.h"
#include "foundation/core/TrackableValue.h"
#include "match/hero/ActionState.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// Dives while the button is held; a short press strikes with the head.
class HeadbuttAction : public RagdollAction {
 public:
  explicit HeadbuttAction(Hero& hero);

  ActionState dive;
  TrackableBool IsHeadbutting;
  double startTime = 0, delayUntil = 0;  // game time
  StackedFloatDictionary HeadbuttIntervalMultiplier{1};

  void HeadbuttStart();

  int ExecutionOrder() const override { return 60; }
  void Update() override;
  void Reset() override;

 private:
  void Strike(double elapsed);

  float idleRadius = 0, headbuttRadius = 0;
};

}  // namespace game
