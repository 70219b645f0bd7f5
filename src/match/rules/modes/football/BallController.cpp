/*
 * Builds the ball's states on the host and switches between them, one being current at a time.
 * Each switch finishes the old state, starts the new one and then tells the listeners.
 */
#include "match/rules/modes/football/BallController.h"

#include "engine/world/Object.h"
#include "match/hero/InteractableObject.h"
#include "match/net/sync/NetworkTransform.h"
#include "net/NetworkServer.h"

namespace game {

REGISTER(BallController);

void BallController::OnCreate() {
  if (!net::NetworkServer::IsActive()) return DestroyNow(Ref<Component>(this));
  FindInstance();
  rigid = GetInChildren<InteractableObject>()->Get<RigidBody>();
  netTrans = Get<NetworkTransform>();
  // The body must be found first: BallMotion's constructor reads controller.rigid.
  idle = std::make_unique<IdleBall>(*this);
  dribbling = std::make_unique<DribblingBall>(*this);
  shooting = std::make_unique<ShootingBall>(*this);
  passing = std::make_unique<PassingBall>(*this);
  striking = std::make_unique<StrikingBall>(*this);
  SetState(idle.get());
}

void BallController::OnDestroying() {
  // Falls back to idle so that the current state gets its Finish. On a client idle was never made,
  // and SetState returns at once.
  SetState(nullptr);
  MonoSingleton::OnDestroying();
}

Vector3 BallController::Position() const { return rigid->GetTransform()->Position(); }

void BallController::SetState(BallStateBase* state) {
  if (!state) state = idle.get();
  if (state == m_state) return;
  if (m_state) m_state->Finish();
  m_state = state;
  state->Start();
  OnBallStateChanged->RaiseGuarded(this);
}

}  // namespace game
