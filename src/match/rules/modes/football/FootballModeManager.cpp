/*
 * Runs a football match: gives characters their ball actions, replicates who keeps goal and who
 * has the ball, counts goals and lines everybody up again. A ball entering a goal makes the host
 * pick a scorer and set a deadline. While that deadline stands no further goal counts; OnActive
 * clears it when it has passed, then places the heroes and after them the ball.
 */
#include "match/rules/modes/football/FootballModeManager.h"

#include "engine/world/Clock.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/rig/HeroPhysicsScaler.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/hero/rig/RigPreset.h"
#include "match/net/Hook.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Players.h"
#include "match/players/Teams.h"
#include "match/rules/modes/football/BallController.h"
#include "match/rules/modes/football/DartBallAction.h"
#include "match/rules/modes/football/FootballFieldManager.h"
#include "match/rules/modes/football/Goalpost.h"
#include "match/rules/modes/football/InterceptBallAction.h"
#include "online/records/GameModeSettings.h"

namespace game {

REGISTER(FootballModeManager);

namespace {

// Whether it has changed, and from what.
std::optional<uint8_t> Replace(net::SyncVar<uint8_t>& variable, uint8_t id) {
  const uint8_t previous = variable;
  if (Hook::AssignError() || id == previous) return {};
  variable = id;
  // A former id of 0 is still a change: callers test whether the optional holds something, not the
  // number in it.
  return previous;
}

Ref<PlayerData> ShooterAt(const Goalpost& goal, const BallControllerEvents& history) {
  const IFootballEventRecord* shot = history.GetLastEvent(kAnyShot, 4);
  Ref<PlayerData> shooter = PlayerData::FindByController(shot ? shot->ActorId() : 0);
  // A shot by the goal's own team yields null, which makes it an own goal.
  return shooter && shooter->TeamID() != goal.teamId ? shooter : nullptr;
}

uint8_t AssistFor(const PlayerData& shooter, const BallControllerEvents& history) {
  auto* pass = static_cast<const FootballPassEvent*>(history.GetLastEvent(FootballEventType::Pass, 15));
  bool counts =
      pass && pass->toControllerId == shooter.ControllerID() && PlayerData::FindByController(pass->fromControllerId);
  // If 3 passed to 7 and 7 scores, 3 gets the assist. If 9 scores instead, the result is 0, for no
  // assist, as it is when the passer has no record any more.
  return counts ? pass->fromControllerId : 0;
}

Ref<PlayerData> NearestAttacker(const Goalpost& goal) {
  return Nearest(*PlayerData::Created, goal.GetTransform()->Position(),
                 [&](PlayerData& record) -> std::optional<Vector3> {
                   // The goal's own team and players without a character are left out.
                   if (record.TeamID() == goal.teamId || !record.HasCharacter()) return {};
                   return record.Character()->Hero()->LiveBreastPosition();
                 });
}

// Upright and at rest, with its feet there.
void Place(Hero& hero, Vector3 position, Quaternion rotation) {
  BodyParts& body = *hero.Body;
  HeroPhysicsScaler::LetGo(hero);
  Ref<Object> root = body.PhysicsParent->GetObject();
  const bool isSimulated = root->IsActive();  // not while a power stands in for the body
  root->SetActive(false);
  // The given position is for the feet, so the pelvis goes above it by its standing height, times
  // the body's scale: twice as high at scale 2.
  body.Pelvis.trans->SetPose(position + Vector3(0, RigPreset::kPelvisHeight * body.scale, 0), rotation);
  RigPreset::Get(hero.HeroId())->Apply(body);
  HeroPhysicsScaler::Still(body);
  // Puts back what was found rather than switching on, or a body that was off would start to
  // simulate.
  root->SetActive(isSimulated);
  hero.Movement->control->Reset();
  hero.Syncher()->SendPose();
}

}  // namespace

Ref<FootballModeManager> FootballModeManager::Instance() {
  // Null while another mode runs, so callers must test it.
  return dynamic_cast<FootballModeManager*>(ModeManagerBase::Inst().Get());
}

double FootballModeManager::SecondsToKickOff(const GameModeSettings& rules) {
  // Intros of 3 and 4 seconds give 9. The field manager holds the ball up for this long.
  return rules.modeIntroDuration + rules.teamIntroDuration + 2;
}

void FootballModeManager::OnFirstFrame() {
  ModeManagerBase::OnFirstFrame();
  // Only the host listens, so a goal is counted once and not by each peer.
  if (net::NetworkServer::IsActive())
    Goalpost::OnIsInsideChanged->Add(this, &FootballModeManager::OnGoalpostIsInsideValueChanged);
}

Ref<NetworkCharacter> FootballModeManager::SpawnCharacter(PlayerData* record) {
  Ref<NetworkCharacter> character = ModeManagerBase::SpawnCharacter(record);
  if (!character) return {};
  Hero& hero = *character->Hero();
  // The base call may return a character who has been through here before, and a second pass would
  // add the actions twice. They are added together, so finding one is enough.
  if (hero.Movement->GetAction<DartBallAction>()) return character;  // he had one
  hero.Movement->AddAction(std::make_shared<InterceptBallAction>(hero));
  hero.Movement->AddAction(std::make_shared<DartBallAction>(hero));
  return character;
}

// ---- Replicated values

uint8_t FootballModeManager::GoalkeeperOf(uint8_t teamId) const {
  // Any team other than red gets the blue goalkeeper.
  return teamId == Team::RED ? RedGoalkeeperControllerId() : BlueGoalkeeperControllerId();
}

void FootballModeManager::SetBlueGoalkeeperControllerId(uint8_t id) {
  // The id is stored before the event goes out, so a listener who asks GoalkeeperOf gets the new
  // one.
  if (auto previous = Replace(m_blueGoalkeeperControllerId, id))
    FootballModeEvents::RaiseOnGoalkeeperChanged(Team::BLUE, *previous, id);
}

void FootballModeManager::SetRedGoalkeeperControllerId(uint8_t id) {
  if (auto previous = Replace(m_redGoalkeeperControllerId, id))
    FootballModeEvents::RaiseOnGoalkeeperChanged(Team::RED, *previous, id);
}

void FootballModeManager::SetBallOwnerControllerId(uint8_t id) {
  if (auto previous = Replace(m_ballOwnerControllerId, id)) FootballModeEvents::RaiseOnBallOwnerChanged(*previous, id);
}

void FootballModeManager::OnBlueGoalkeeperControllerIdChange(uint8_t id) {
  // An arriving value takes the same setter as a local change, so the event is raised here too,
  // with the former id this peer held.
  Hook::Apply([&] { SetBlueGoalkeeperControllerId(id); });
}
void FootballModeManager::OnRedGoalkeeperControllerIdChange(uint8_t id) {
  Hook::Apply([&] { SetRedGoalkeeperControllerId(id); });
}
void FootballModeManager::OnBallOwnerControllerIdChange(uint8_t id) {
  Hook::Apply([&] { SetBallOwnerControllerId(id); });
}

// ---- A goal, and the kick-off after it

// Not while they warm up, nor once the result is out. An own goal goes to the nearest of the others.
void FootballModeManager::OnGoalpostIsInsideValueChanged(Goalpost* goal) {
  // The event also comes when the ball leaves the goal, which is ignored. A deadline already set
  // means that this round has its goal, so a ball bouncing in again adds nothing.
  if (!goal->IsInside() || nextRoundStart != kNoDeadline || MatchStatus() != game::MatchStatus::Active) return;
  BallControllerEvents& history = BallController::Inst()->events;
  Ref<PlayerData> shooter = ShooterAt(*goal, history), scorer = shooter ? shooter : NearestAttacker(*goal);
  if (!scorer) return Log::Error("Unable to find the scorer");
  // Without a shooter from the other team there is no assist either, whoever passed before.
  history.Add(FootballGoalEvent(scorer->ControllerID(), shooter ? AssistFor(*shooter, history) : 0));
  scorer->SetScore(scorer->Score() + 1);
  // Starts the wait for the next kick-off and shuts out further goals until OnActive clears it.
  nextRoundStart = Clock::Now() + ROUND_RESET_DELAY;
}

void FootballModeManager::OnActive() {
  ModeManagerBase::OnActive();
  // Also returns when no goal is pending, which relies on kNoDeadline being later than any clock
  // time.
  if (Clock::Now() <= nextRoundStart) return;
  nextRoundStart = kNoDeadline;
  for (PlayerData& record : *PlayerData::Created)
    if (record.HasCharacter()) LineUp(record);
  // Comes after the heroes are placed, since ResetPositions sends their poses along with the
  // ball's.
  if (FootballFieldManager::HasInstanceCheck()) FootballFieldManager::Inst()->ResetPositions();
}

void FootballModeManager::LineUp(PlayerData& record) {
  Hero& hero = *record.Character()->Hero();
  Movement& movement = *hero.Movement;
  // The dead are neither healed nor stood up, yet they are moved to their spawn point like the
  // others.
  if (hero.Status->HealthState() != HealthState::Dead) {
    hero.Status->SetHealth(record.Character()->Hitpoints());
    movement.ragdoll->SetState(HeroState::Stand);
  }
  // The later time wins, so a longer block is never cut short: at time 10, one that lasts until 12
  // stays, while one that ended at 9 becomes 10.1. Until then the hero can't take the ball either,
  // as CheckCanDribble looks at this time.
  movement.disableUntil = std::max(movement.disableUntil, Clock::Now() + 0.1);
  movement.control->disableUntil = std::max(movement.control->disableUntil, Clock::Now() + 0.8);
  auto [position, rotation] = GetSpawnpoint(&record);
  Place(hero, position, rotation);
}

}  // namespace game
