#pragma once

#include "foundation/core/MonoSingleton.h"
#include "match/rules/modes/football/BallControllerEvents.h"
#include "match/rules/modes/football/BallMotion.h"
#include "match/rules/modes/football/DribblingBall.h"

namespace game {

class NetworkTransform;

// The ball's mind, on the host only: it lies free, is dribbled, or flies along a path. Its body is a child.
class BallController : public MonoSingleton<BallController> {
  DESCRIBED(BallController, MonoSingleton<BallController>)
  ORDER(1)  // after the heroes have read their input

 public:
  static inline PerWorld<Event<BallController*>> OnBallStateChanged;

  std::unique_ptr<IdleBall> idle;
  std::unique_ptr<DribblingBall> dribbling;
  std::unique_ptr<ShootingBall> shooting;
  std::unique_ptr<PassingBall> passing;
  std::unique_ptr<StrikingBall> striking;
  Ref<RigidBody> rigid;
  Ref<NetworkTransform> netTrans;
  BallControllerEvents events{*this};

  BallStateBase* State() const { return m_state; }
  void SetState(BallStateBase* state);  // null: idle
  bool IsShot() const { return m_state == shooting.get() || m_state == striking.get(); }
  Vector3 Position() const;

  void OnCreate() override;
  void OnPhysicsStep() override { m_state->Update(); }
  void OnDestroying() override;

 private:
  BallStateBase* m_state = nullptr;
};

}  // namespace game
