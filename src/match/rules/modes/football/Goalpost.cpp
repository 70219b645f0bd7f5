/*
 * Two checks run on the host at their own pace: every second physics step whether the ball is in
 * the scoring volume, every 25th whether the keeper still suits. The keeper isn't stored here but
 * in FootballModeManager, so this goal writes the choice there and reads it back by its team.
 * Aiming uses the plane that OnCreate takes from the transform once, so it counts on a goal that
 * stays where it was created.
 */
#include "match/rules/modes/football/Goalpost.h"

#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "engine/world/Random.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/rules/modes/football/BallController.h"
#include "match/rules/modes/football/FootballModeManager.h"

namespace game {

REGISTER(Goalpost);

Ref<Goalpost> Goalpost::Find(uint8_t teamId) {
  for (Goalpost& goal : *Spawned)
    if (goal.teamId == teamId) return &goal;
  return {};
}

Ref<Goalpost> Goalpost::FindOpposer(uint8_t teamId) {
  for (Goalpost& goal : *Spawned)
    if (goal.teamId != teamId) return &goal;
  return {};
}

void Goalpost::OnCreate() {
  MonoSpawnable::OnCreate();
  plane = {GetTransform()->Forward(), GetTransform()->Position()};
}

void Goalpost::OnPhysicsStep() {
  if (!net::NetworkServer::IsActive()) return;
  // Without a ball the goal counts as empty, so a ball that disappears from inside it raises the
  // change as well.
  if (Clock::Steps() % 2 == 0)
    SetIsInside(BallController::HasInstance() && scoreTriggerVolume.IsInside(BallController::Inst()->Position()));
  if (Clock::Steps() % 25 == 0 && FootballModeManager::Instance()) UpdateGoalkeeper();
}

void Goalpost::SetIsInside(bool value) {
  // The new value is stored before the event, so a handler that asks IsInside() already gets it.
  if (std::exchange(isInside, value) != value) OnIsInsideChanged->RaiseGuarded(this);
}

Vector3 Goalpost::GetShootPoint(Vector3 start, Vector3 direction, float height01, float accuracy01) const {
  const Ray ray{start, direction};
  float distance = 0;
  // A direction that never meets the goal's plane still gets a point, at a random place across the
  // mouth.
  Vector3 point = plane.Hit(ray, distance) ? GetTransform()->ToLocal(ray.At(distance))
                                           : Vector3(Random::Float(-width / 2, width / 2), 0, 0);
  point.x = std::clamp(point.x, -width / 2, width / 2);
  // The origin is the mouth's middle: with a height of 2.2, 0 gives -1.1, 0.5 gives 0 and 1 gives
  // 1.1.
  point.y = (Clamp01(height01) - 0.5f) * height;
  // The normalized direction makes this the exact miss, not its upper limit: accuracy 0.8 with a
  // radius of 1.5 lands 0.3 off. It is added after the clamping, so a poor shot can go past the
  // posts.
  const Vector2 scatter = Normalized(Random::InCircle()) * ((1 - Clamp01(accuracy01)) * accuracyRadius);
  return GetTransform()->ToWorld(point + Vector3(scatter));
}

// ---- Its keeper

uint8_t Goalpost::GoalkeeperId() const {
  Ref<FootballModeManager> match = FootballModeManager::Instance();
  return match ? match->GoalkeeperOf(teamId) : 0;
}

void Goalpost::SetGoalkeeperId(uint8_t id) {
  FootballModeManager& match = *FootballModeManager::Instance();
  teamId == Team::RED ? match.SetRedGoalkeeperControllerId(id) : match.SetBlueGoalkeeperControllerId(id);
}

bool Goalpost::SuitsToBeAGoalkeeper(const Ref<PlayerData>& record) const {
  return record && !record->IsIgnored() && record->HasCharacter() &&
         goalkeeperVolume.IsInside(record->Character()->Hero()->Body->Pelvis.Position());
}

void Goalpost::UpdateGoalkeeper() {
  // A keeper who still suits keeps the job, even if another defender stands in the volume too.
  if (!SuitsToBeAGoalkeeper(PlayerData::FindByController(GoalkeeperId()))) FindGoalkeeper();
}

void Goalpost::FindGoalkeeper() {
  const Shared<Team>* team = Teams::Dict->Find(teamId);
  auto* keeper =
      team ? (*team)->Players.Find([&](const auto& record) { return SuitsToBeAGoalkeeper(record); }) : nullptr;
  SetGoalkeeperId(keeper ? (*keeper)->ControllerID() : 0);
}

}  // namespace game
