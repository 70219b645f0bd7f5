#pragma once

#include "engine/base/Vector3.h"
#include "match/hero/movement/HeroState.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

class BodyPart;

// Snaps a knee to a point: how a hero takes the ball and kicks it.
class DartBallAction : public RagdollAction {
 public:
  using RagdollAction::RagdollAction;

  static Side KneeNearer(const BodyParts& body, Vector3 point);

  void Dart(Vector3 target, float maxDuration, float maxVelocity);
  bool IsDarting() const;

  int ExecutionOrder() const override { return 126; }
  void Update() override;
  void Reset() override { bodyPart = nullptr; }

 private:
  BodyPart* bodyPart = nullptr;
  double endTime = 0;  // game time
  Vector3 targetPoint;
  float velocity = 0;
};

}  // namespace game
