/*
 * Turns the ball's trail on at a pass, shot or strike, and off at a goal, a goal interception, a
 * new owner or an audible hit. Each frame derives a velocity from the change of position, and the
 * trigger uses it to decide whether a hit is heard and whether a crossbar shakes. Without an
 * active client the component removes itself before it subscribes to anything.
 */
#include "match/presentation/football/BallFX.h"

#include "engine/graphics/TrailRenderer.h"
#include "engine/motion/TweenAnimation.h"
#include "engine/physics/Collider.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/net/sync/NetworkTransform.h"
#include "match/players/PlayerData.h"
#include "match/presentation/football/LocalTeamGoalpost.h"
#include "match/presentation/visuals/FastShadowProjector.h"
#include "match/rules/modes/football/BallController.h"
#include "net/NetworkClient.h"

namespace game {

REGISTER(BallFX);

void BallFX::OnCreate() {
  if (!net::NetworkClient::IsActive()) return DestroyNow(Ref<Component>(this));
  shadowProjector = Get<FastShadowProjector>();
  trail = Get<TrailRenderer>();
  prevPosition = GetTransform()->Position();
  FootballModeEvents::OnFootbalEvent->Add(this, &BallFX::OnFootbalEvent);
  FootballModeEvents::OnBallOwnerChanged->Add(this, &BallFX::OnBallOwnerChanged);
  NetworkTransform& stream = *GetInParents<NetworkTransform>();
  stream.disableColliders = false;
  if (net::NetworkServer::IsActive()) return;
  // On a device that is only a client, just the colliders on this very object are on; those
  // elsewhere under the stream are switched off. A server has returned above and keeps its own as
  // they are.
  for (const Ref<Collider>& collider : stream.GetAllInChildren<Collider>())
    collider->SetEnabled(collider->GetObject() == GetObject());
}

void BallFX::OnEachFrame() {
  const Vector3 way = GetTransform()->Position() - std::exchange(prevPosition, GetTransform()->Position());
  // A frame in which no time has passed keeps the last velocity, as there is nothing to divide by.
  // A way of 0.5 in 0.05 s gives 10.
  if (Clock::Delta() > 0) velocity = way / Clock::Delta();
}

void BallFX::OnFootbalEvent(FootballEventType type, Ref<PlayerData>) {
  using enum FootballEventType;
  if (type == Pass || type == Shoot || type == Strike) trail->isEmitting = true;
  if (type == Goal || type == GoalInterception) trail->isEmitting = false;
}

void BallFX::OnBallOwnerChanged(Ref<PlayerData>, Ref<PlayerData> owner) {
  if (owner) trail->isEmitting = false;
}

void BallFX::OnTriggerBegin(Collider& other) {
  constexpr float kHeardFrom = 3, kShakesFrom = 12;
  const float speed = Length(velocity);
  if (speed < kHeardFrom || Clock::Now() < nextCollisionPlayTime || !collisionSFXMask.Has(other.GetObject()->Layer()))
    return;
  trail->isEmitting = false;
  // One bounce can enter several colliders at once; for 0.05 s after a heard hit the others are
  // ignored.
  nextCollisionPlayTime = Clock::Now() + 0.05;
  const Vector3 place = GetTransform()->Position();
  if (other.Name() != "crossbar") {
    (shadowProjector->IsAbove(1) ? envirCollisionSFX : dynamicCollisionSFX).PlayRandom(place);
    return;
  }
  crossbarCollisionSFX.PlayRandom(place);
  if (speed > kShakesFrom) ShakeCrossbar(other.GetTransform());
}

void BallFX::ShakeCrossbar(Transform* crossbar) {
  for (LocalTeamGoalpost& goal : *LocalTeamGoalpost::Spawned) {
    if (goal.crossbar != crossbar) continue;
    if (goal.crossbarHitShake) goal.crossbarHitShake->Restart();
    // The event is raised even if the goal has no shake to play.
    return FootballModeEvents::OnBallHitCrossbar->RaiseGuarded(BallController::Inst(), &goal);
  }
}

}  // namespace game
