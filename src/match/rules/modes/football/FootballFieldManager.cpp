/*
 * Runs on the host once the network role is known; elsewhere the component removes itself. Each
 * frame it sees to one thing: a missing ball, a ball waiting to drop, or a ball outside the
 * bounds. Its handlers pass the ball's owner to the mode manager and football events to the event
 * hub. They also set how far heroes may intercept, by whether they keep goal.
 */
#include "match/rules/modes/football/FootballFieldManager.h"

#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/NetworkRole.h"
#include "match/net/sync/NetworkTransform.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/SceneData.h"
#include "match/rules/modes/football/BallController.h"
#include "match/rules/modes/football/FootballModeManager.h"
#include "match/rules/modes/football/Goalpost.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"

namespace game {

REGISTER(FootballFieldManager);

using net::NetworkServer;

namespace {

// Near means within 10 of the goal found for his own team. A missing player, character or goal
// counts as not near.
bool IsNearOwnGoal(const Ref<PlayerData>& player) {
  Ref<Goalpost> goal = player && player->HasCharacter() ? Goalpost::Find(player->TeamID()) : nullptr;
  return goal && Distance(goal->GetTransform()->Position(), player->Character()->Hero()->LiveBreastPosition()) <= 10;
}

}  // namespace

void FootballFieldManager::OnFirstFrame() { NetworkRole::WhenKnown({this, &FootballFieldManager::SetUp}); }

void FootballFieldManager::SetUp() {
  if (!NetworkServer::IsActive()) return Destroy(Ref<Component>(this));
  ModeEventsBase::OnMatchStatusChange->Add(this, &FootballFieldManager::OnMatchStatusChange);
  FootballModeEvents::OnGoalkeeperChanged->Add(this, &FootballFieldManager::OnGoalkeeperChanged);
  Hero::OnSpawned->Add(this, &FootballFieldManager::OnHeroSpawned);
  BallControllerEvents::OnEvent->Add(this, &FootballFieldManager::OnBallEvent);
  DribblingBall::OnDribblerChanged->Add(this, &FootballFieldManager::OnDribblerChanged);
  // Heroes who were there before the handler was added raise no event for it, so they get their
  // roles here.
  for (Hero& hero : *Hero::Spawned) OnHeroSpawned(&hero);
}

// ---- The ball

void FootballFieldManager::OnEachFrame() {
  // Frames may pass before the role is known and SetUp can remove this component, so the host is
  // checked for here as well.
  if (!NetworkServer::IsActive()) return;
  // The order matters: the bounds are not looked at while a ball waits for its drop, or a ball
  // hung above them would be reset at once and its wait called off.
  if (!BallController::HasInstance())
    TrySpawnBallController();
  else if (m_DropTime > 0)
    DropWhenDue();
  else if (!VolumeExtension::IsInside(SceneData::Inst()->Settings()->bounds, BallController::Inst()->Position()))
    ResetPositions();  // nobody could fetch it
}

void FootballFieldManager::TrySpawnBallController() {
  if (!BallController::HasInstanceCheck())
    NetworkServer::Spawn(Clone(ballPrefab, ballSpawnPoint, Quaternion())->GetObject());
}

void FootballFieldManager::ResetPositions() {
  TrySpawnBallController();
  BallController& ball = *BallController::Inst();
  // Calls off a pending drop. HoldUp sets a new time afterwards if the ball is to wait.
  m_DropTime = 0;
  ball.rigid->SetKinematic(false);
  ball.SetState(nullptr);
  ball.rigid->GetTransform()->SetPosition(ballSpawnPoint);
  ball.rigid->SetVelocity({});
  ball.rigid->SetAngularVelocity({});
  // Sent only now that place and speeds are final.
  ball.netTrans->SendInitial();
  for (Hero& hero : *Hero::Spawned) hero.Syncher()->SendPose();
  OnKickOff->RaiseGuarded();
}

// Those who waited have played with it.
void FootballFieldManager::OnMatchStatusChange(MatchStatus status, MatchStatus) {
  if (status != MatchStatus::Active) return;
  ResetPositions();
  // Must follow ResetPositions, which clears the drop time and makes the ball move freely again.
  // The other way round, the hold would be undone at once.
  HoldUp();
}

void FootballFieldManager::HoldUp() {
  constexpr float kOutOfReach = 4.5f;
  RigidBody& ball = *BallController::Inst()->rigid;
  // Kinematic, the ball hangs still above its spawn point, and CheckCanDribble refuses it to
  // anyone.
  ball.SetKinematic(true);
  ball.GetTransform()->SetPosition(ballSpawnPoint + Vector3(0, kOutOfReach, 0));
  m_DropTime = Clock::Now() + FootballModeManager::SecondsToKickOff(*ModeManagerBase::Inst()->Settings());
}

void FootballFieldManager::DropWhenDue() {
  if (Clock::Now() < m_DropTime) return;
  // Zero marks the ball as in play, so the bounds are watched again from the next frame.
  m_DropTime = 0;
  BallController::Inst()->rigid->SetKinematic(false);
}

void FootballFieldManager::OnDribblerChanged(DribblingBall*, Ref<Hero> hero) {
  Ref<FootballModeManager> match = FootballModeManager::Instance();
  // Id 0 stands for nobody.
  if (match && NetworkServer::IsActive()) match->SetBallOwnerControllerId(hero ? hero->Character()->ControllerID() : 0);
}

void FootballFieldManager::OnBallEvent(BallController*, const IFootballEventRecord* record) {
  Ref<PlayerData> player = PlayerData::FindByController(record->ActorId());
  // An interception counts only within 10 of the player's own goal. Other kinds of event pass even
  // when no player is found for the id.
  if (record->Type() == FootballEventType::GoalInterception && !IsNearOwnGoal(player)) return;  // that is no save
  if (Ref<FootballModeEvents> hub = FootballModeEvents::Instance()) hub->RaiseOnFootballEvent(record->Type(), player);
}

// ---- Roles

void FootballFieldManager::OnHeroSpawned(Hero* hero) {
  Ref<PlayerData> player = hero->Character()->Data();
  Ref<FootballModeManager> match = FootballModeManager::Instance();
  // A fresh character has a fresh action, so its role is set again from the stored goalkeeper id.
  if (player && match) GiveRole(player, match->GoalkeeperOf(player->TeamID()) == player->ControllerID());
}

void FootballFieldManager::OnGoalkeeperChanged(int, Ref<PlayerData> previous, Ref<PlayerData> current) {
  // Either of the two may be missing, which GiveRole passes over.
  GiveRole(previous, false);
  GiveRole(current, true);
}

void FootballFieldManager::GiveRole(const Ref<PlayerData>& player, bool isKeeper) const {
  if (!player || !player->HasCharacter()) return;
  auto* action = player->Character()->Hero()->Movement->GetAction<InterceptBallAction>();
  if (!action) return;  // a clone
  // With the default values a goalkeeper jumps up to 3 and reaches 4, hands included; the others
  // get 0.8 and 2.5, with feet and head.
  action->maxJumpHeight = isKeeper ? goalkeeperInterceptMaxJumpHeight : interceptMaxJumpHeight;
  action->maxDistance = isKeeper ? goalkeeperInterceptMaxDistance : interceptMaxDistance;
  action->types = isKeeper ? goalkeeperInterceptTypes : interceptTypes;
}

}  // namespace game
