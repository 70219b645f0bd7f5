#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "engine/physics/Joint.h"
#include "foundation/core/Engine.h"
#include "match/rules/modes/football/BallStateBase.h"

namespace game {

class DartBallAction;
class Hero;
class RagdollBreakableAction;

// Whoever comes near takes it.
class IdleBall : public BallStateBase {
 public:
  using BallStateBase::BallStateBase;
  void Update() override;
};

// A spring pulls it to the ground before its hero's feet.
class DribblingBall : public BallStateBase {
 public:
  static inline PerWorld<Event<DribblingBall*, Ref<Hero>>> OnDribblerChanged;

  explicit DribblingBall(BallController& controller);

  bool CheckCanDribble(const Ref<Hero>& candidate) const;
  bool Begin(Hero* taker);  // false when he can't

  void Start() override;
  void Update() override;
  void Finish() override;

 private:
  void Carry();
  void Kick();  // if he says so

  Ref<Hero> hero;
  Ref<SpringJoint> joint;
  Ref<RigidBody> jointRigid;  // the spring's other end
  Ref<DartBallAction> dartBallAction;
  List<Ref<RagdollBreakableAction>> breakActions;
  Vector3 lastAimDirection;
};

}  // namespace game
