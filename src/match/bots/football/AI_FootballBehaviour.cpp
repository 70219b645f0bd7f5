/*
 * Plays football as a set of states, with MakeDecision dealing out the roles. It runs from the
 * idle state's update and again whenever the ball changes hands, and chooses by who owns the ball
 * and who of the team stands nearest to it. The other states steer through the bot's movement,
 * attack and input, and leave when their aim is reached or lost. A pass to the bot skips the
 * decision and sends it straight for the ball. States share one movement component, so each has to
 * put back what it changed there.
 */
#include "match/bots/football/AI_FootballBehaviour.h"

#include "engine/navigation/Navigation.h"
#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"
#include "match/bots/AI_Attack.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Movement.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/net/InputState.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/rules/modes/football/BallController.h"
#include "match/rules/modes/football/FootballFieldManager.h"
#include "match/rules/modes/football/FootballModeManager.h"
#include "match/rules/modes/football/Goalpost.h"

namespace game {

namespace {

// Gives nothing when there is no walkable ground near the place, so each caller needs an answer to
// that.
std::optional<Vector3> GroundNear(Vector3 place) {
  Vector3 ground;
  return Navigation::Nearest(place, 5, -1, ground) ? std::optional(ground) : std::nullopt;
}

constexpr Vector3 kAboveGround{0, 0.5f, 0};

}  // namespace

void AI_FootballBehaviour::OnInitialize() {
  AI_Behaviour::OnInitialize();
  AI_Attack& attack = *m_Manager->Attack;
  attack.AggressiveMode = true;
  attack.AttackTypes.SetWeight(AI_Attack::AttackType::PowerPunch, 0.25f);
  attack.AttackTypes.SetWeight(AI_Attack::AttackType::JumpKick, 0.2f);
  FootballModeEvents::OnBallOwnerChanged->Add(this, &AI_FootballBehaviour::OnBallOwnerChanged);
  BallControllerEvents::OnEvent->Add(this, &AI_FootballBehaviour::OnBallEvent);
  FootballFieldManager::OnKickOff->Add(this, [this] { Reset(); });  // all stand elsewhere: the roles are dealt anew
}

Ref<Goalpost> AI_FootballBehaviour::Goalpost() const { return game::Goalpost::Find(m_Manager->player->TeamID()); }

// The order is the priority: an unconscious hero can do nothing but the revive state, then comes
// the chance of a random action, then the ball. Without a hero, match or ball the current state
// simply goes on.
void AI_FootballBehaviour::MakeDecision() {
  const AI_Controller& own = *m_Manager;
  Ref<FootballModeManager> match = FootballModeManager::Instance();
  if (!own.hero || own.hero->IsEnding() || !match || !BallController::HasInstance()) return;
  if (own.hero->Character()->HealthState() == HealthState::Unconscious) return SetState(&revive);
  if (Tools::RandomChance(own.settings->randomActionChance)) return SetState(&randomAction);
  Ref<PlayerData> owner = PlayerData::FindByController(match->BallOwnerControllerId());
  // A loose ball has no owner, so both teams take the defending branch and each sends its nearest
  // player for it.
  owner && owner->TeamID() == own.player->TeamID() ? UpdateAttackState(owner == own.player) : UpdateDefendState();
}

// Being nearest to the ball goes before guarding, even for the goalkeeper. A player who is not the
// keeper also guards if he is the nearest to the goal, so two of a team may do so at once.
void AI_FootballBehaviour::UpdateDefendState() {
  if (IsClosestTeammate(BallController::Inst()->Position())) return SetState(&takeTheBall);
  const PlayerData& own = *m_Manager->player;
  const bool isKeeper = FootballModeManager::Instance()->GoalkeeperOf(own.TeamID()) == own.ControllerID();
  if (isKeeper || (Goalpost() && IsClosestTeammate(Goalpost()->GetTransform()->Position())))
    return SetState(&protectGoalpost);
  SetState(&attackEnemy);
}

// True unless a connected, not ignored teammate with a character is strictly nearer. The bot
// itself may be in the list, as it is never nearer than itself, and at equal distances both count
// as closest. Squared lengths are enough for comparing. The bot's own character is checked first
// because the distance reads its hero.
bool AI_FootballBehaviour::IsClosestTeammate(Vector3 worldPosition) const {
  const Ref<PlayerData>& own = m_Manager->player;
  auto distance = [&](const Ref<PlayerData>& player) {
    return LengthSquared(player->Character()->Hero()->Body->Pelvis.Position() - worldPosition);
  };
  return own->HasCharacter() &&
         !Tools::Exists(Teams::GetTeam(own->TeamID())->Players, [&](const Ref<PlayerData>& mate) {
           return mate && mate->Connected() && !mate->IsIgnored() && mate->HasCharacter() &&
                  distance(mate) < distance(own);
         });
}

void AI_FootballBehaviour::OnBallEvent(BallController*, const IFootballEventRecord* record) {
  // Other kinds of event give null here and are passed over.
  auto* pass = dynamic_cast<const FootballPassEvent*>(record);
  if (pass && pass->toControllerId == m_Manager->player->ControllerID()) SetState(&takeTheBall);
}

AI_Football_Idle::AI_Football_Idle(AI_FootballBehaviour& behaviour) : AI_State(behaviour), m_Football(behaviour) {}

// When MakeDecision returns without choosing a state, idle stays and asks again at the next
// update.
void AI_Football_Idle::Update() { m_Football.MakeDecision(); }

void AI_Football_Attacking::Start() {
  Ref<Hero> enemy = Manager().Attack->FindEnemyToAttack();
  if (!enemy) Leave();
  Manager().Attack->SetTarget(enemy.Get(), false);
}

// ---- With the ball

void AI_Football_AttackTheGoalpost::Start() {
  AI_Movement& movement = *Manager().Movement;
  std::optional<Vector3> spot;
  if (Ref<Goalpost> goal = Goalpost::FindOpposer(Manager().player->TeamID())) {
    const Vector3 mouth = goal->GetTransform()->Position();
    // The drawn distance is a maximum, measured from the goal towards the bot. With 12 drawn, a
    // bot 30 away goes to 12 before the goal, while one at 8 keeps about where it is.
    spot = GroundNear(mouth + ClampLength(movement.Position - mouth, shootDistance.Random()));
  }
  if (!spot) {
    Log::Info("Unable to find a shooting spot");
    return Leave();
  }
  const Vector2 aside = Random::InCircle() * 2;  // maybe in a wall, where no way leads
  // If the shifted place has no ground near it, the spot already found on the ground serves
  // instead.
  movement.SetDestination(GroundNear(*spot + Vector3(aside.x, 0, aside.y)).value_or(*spot) + kAboveGround);
}

void AI_Football_AttackTheGoalpost::Update() {
  // No destination means that it has arrived. The limit of 15 makes a bot that is held up shoot
  // from where it stands instead of keeping the ball.
  if (Manager().Movement->HasDestination && Manager().Movement->TimeElapsed() <= 15) return;
  Manager().hero->Input->Hit.Press(Random::Float(0.05f, 0.4f));
  Leave();
}

// ---- Without it

AI_Football_ProtectGoalpost::AI_Football_ProtectGoalpost(AI_FootballBehaviour& behaviour)
    : AI_State(behaviour), m_Football(behaviour) {}

void AI_Football_ProtectGoalpost::Start() {
  // TakePosition uses the goal without a check of its own and relies on this one.
  if (!m_Football.Goalpost()) return Leave();
  protectDistance.Refresh();
  takeThaBallDistance.Refresh();
}

// Taking up position comes first: while there is a destination the bot only walks. Once it stands,
// it goes for a ball that is near enough, or else points its control direction at the ball. Height
// is left out of that direction, so a ball in the air does not count as farther away.
void AI_Football_ProtectGoalpost::Update() {
  if (!BallController::HasInstance()) return Leave();
  AI_Movement& movement = *Manager().Movement;
  const Vector3 ball = BallController::Inst()->Position(), toBall = Tools::SetY(ball - movement.Position, 0);
  if (Clock::Now() > nextPosUpdateTime) TakePosition(ball);
  // Full stick on the way and 0.35 within the last 2 units, so that it slows down before the spot.
  // The distance is squared, hence 2 * 2.
  movement.StickLimit = movement.HasDestination && movement.DistanceSqr() < 2 * 2 ? 0.35f : 1;
  if (movement.HasDestination) return;
  if (Length(toBall) < takeThaBallDistance.Value()) return m_Football.SetState(&m_Football.takeTheBall);
  Manager().hero->Movement->control->direction = Normalized(toBall);
}

// Runs at most every 0.25 to 0.4 seconds, drawn anew each time, so the guards do not all look for
// ground in the same frame.
void AI_Football_ProtectGoalpost::TakePosition(Vector3 ball) {
  nextPosUpdateTime = Clock::Now() + Random::Float(0.25f, 0.4f);
  AI_Movement& movement = *Manager().Movement;
  const Vector3 mouth = m_Football.Goalpost()->GetTransform()->Position();
  // With a protect distance of 3, a ball 10 away puts the guard 3 before the goal on the line to
  // it; a ball only 1 away puts him at the ball.
  const Vector3 spot = mouth + ClampLength(Tools::SetY(ball - mouth, 0), protectDistance.Value());
  // Small moves of the ball are ignored, or the guard would keep shuffling and, always having a
  // destination, never get to the checks for a standing one in Update.
  if (Length(Tools::SetY(spot - movement.Position, 0)) <= 1.2f) return;
  if (std::optional<Vector3> ground = GroundNear(spot)) movement.SetDestination(*ground + kAboveGround);
}

void AI_Football_ProtectGoalpost::Finish() {
  // The limit belongs to the movement that all states use, so the next one would crawl at 0.35
  // without this.
  Manager().Movement->StickLimit = 1;
  StandStill();
}

// Follows the ball's body itself, so a rolling ball needs no new destinations. The ball must exist
// when this state is set.
void AI_Football_TakeTheBall::Start() {
  Manager().Movement->SetFollowTarget(BallController::Inst()->rigid->GetTransform());
}

// Getting the ball does not end the state here; the change of owner does, through MakeDecision.
void AI_Football_TakeTheBall::Update() {
  if (!Manager().Movement->FollowTarget()) Leave();
}

}  // namespace game
