/*
 * Announces, in each world, when the ball's visible component appears and when it goes, and hands
 * listeners the component itself.
 */
#pragma once

#include "engine/base/Event.h"
#include "foundation/core/MonoSingleton.h"

namespace game {

// The football as players see it.
class BallTransform : public MonoSingleton<BallTransform> {
  DESCRIBED(BallTransform, MonoSingleton<BallTransform>)

 public:
  static inline PerWorld<Event<BallTransform*>> OnSpawned, OnDestroyed;

  void OnCreate() override { OnSpawned->RaiseGuarded(this); }
  void OnDestroying() override;
};

}  // namespace game
