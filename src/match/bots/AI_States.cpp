/*
 * Gives a bot the states that several modes share: fighting, random actions, getting up, helping a
 * mate and running to safety. Most of the work is handed to the controller's Attack, Actions and
 * Movement; Update watches how that goes and leaves the state when it is over, and a Finish
 * withdraws the order. The last three states subscribe to match events in their constructors and
 * enter by themselves. Those events tell of other characters too, so each handler first checks
 * whether its own bot is concerned.
 */
#include "match/bots/AI_States.h"

#include "foundation/core/Tools.h"
#include "match/bots/AI_Actions.h"
#include "match/bots/AI_Attack.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Movement.h"
#include "match/bots/AI_WalkPoints.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/net/InputState.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"

namespace game {

namespace {

// Compares squares, which spares the root; exactly at the distance is no longer near.
bool AreNear(Vector3 a, Vector3 b, float distance) { return LengthSquared(a - b) < distance * distance; }
Vector3 BreastOf(Hero& hero) { return hero.Body->Breast.Position(); }

}  // namespace

// ---- Attacking

bool AI_Attacking::TryStart(Ref<Hero> hero, bool tryToKill) {
  if (!hero) return false;
  // The target is set before entering, because Start picks one of its own when it finds none.
  Manager().Attack->SetTarget(hero.Get(), tryToKill);
  Enter();
  return true;
}
bool AI_Attacking::TryStart(bool tryToKill) { return TryStart(Manager().Attack->FindEnemyToAttack(), tryToKill); }

void AI_Attacking::Start() {
  AI_Attack& attack = *Manager().Attack;
  if (attack.Target) return;
  // A randomActionChance of 0.3 means that it goes for the kill in about 7 of 10 attacks.
  if (Ref<Hero> enemy = attack.FindEnemyToAttack())
    attack.SetTarget(enemy.Get(), !Tools::RandomChance(Manager().settings->randomActionChance));
  else
    Leave();
}

void AI_Attacking::Update() {
  AI_Attack& attack = *Manager().Attack;
  // A reference, so that Refresh below changes the settings' own value and not a copy.
  RandomValue& patience = Manager().settings->attackChaseMaxTime;
  // Only time spent in the Attack state tires it; the other states have no limit here.
  bool isTired = attack.State() == AI_Attack::AttackState::Attack && attack.TimeSinceStateChanged() > patience.Value();
  if (attack.Target && attack.State() != AI_Attack::AttackState::None && !isTired) return;
  patience.Refresh();
  Leave();
}

void AI_Attacking::Finish() { Manager().Attack->SetTarget(nullptr, false); }

// ---- Random actions

void AI_RandomAction::Start() {
  AI_Actions& actions = *Manager().Actions;
  actions.StartAction(Random::Unit() < 0.25 ? actions.DiveAndWalkArround()
                                            : actions.PickUpRandomItemAndRelocateOrThrow());
}
void AI_RandomAction::Update() {
  if (Manager().Actions->State == AI_ActionState::None) Leave();
}
void AI_RandomAction::Finish() { Manager().Actions->StopAction(); }

// ---- Reviving

AI_Revive::AI_Revive(AI_Behaviour& behaviour) : AI_State(behaviour) {
  ModeEventsBase::OnHealthStateChange->Add(this, &AI_Revive::OnHealthStateChange);
}

void AI_Revive::OnHealthStateChange(NetworkCharacter* character, HealthState state) {
  // The bot may have no hero at the moment, and the event may be about somebody else.
  if (Manager().hero && Manager().hero == character->Hero() && state == HealthState::Unconscious) Enter();
}

void AI_Revive::Start() { StandStill(); }

void AI_Revive::Update() {
  Hero& hero = *Manager().hero;
  if (hero.Movement->ragdoll->State() != HeroState::Unconscious) return Leave();
  float speed = Manager().settings->slefReviveSpeed;
  DigitalState& jump = hero.Input->Jump;
  // Taps jump about once a second and holds it for the share that speed gives: at 0.3 it is down
  // for 0.3 seconds and up for 0.7.
  if (!jump.State && jump.TimeSinceStateUpdate() > 1 - speed) jump.Press(speed);
}

AI_ReviveTeammate::AI_ReviveTeammate(AI_Behaviour& behaviour) : AI_State(behaviour) {
  ModeEventsBase::OnPlayerKnockedOut->Add(this, &AI_ReviveTeammate::OnPlayerKnockedOut);
}

void AI_ReviveTeammate::OnPlayerKnockedOut(const Hit& hit) {
  AI_Controller& own = Manager();
  // Team 0 is refused first, or two players with that number would pass for mates. IsNearestTo
  // comes last, as it goes through all the bots.
  if (hit.victim->TeamID() == 0 || hit.victim->TeamID() != own.player->TeamID() || own.player == hit.victim ||
      !own.IsHealthy() || hit.victim->IsIgnored() || !Tools::RandomChance(own.settings->reviveTeammateChance) ||
      !IsNearestTo(*hit.victim))
    return;
  // The action starts after entering, since the Finish of a state that is being left, such as
  // AI_RandomAction, stops whatever action runs.
  Enter();
  own.Actions->StartAction(own.Actions->ReviveTeammate(hit.victim->Character()->Hero()));
}

// A bot that is down is its own nearest.
bool AI_ReviveTeammate::IsNearestTo(PlayerData& victim) const {
  if (!victim.HasCharacter()) return false;
  const AI_Controller* nearest = nullptr;
  float least = INFINITY;
  for (AI_Controller& bot : *AI_Controller::Spawned) {
    // Only bots are compared: a human mate who is nearer doesn't keep this one from going.
    if (!bot.hero || bot.player->IsIgnored() || bot.player->TeamID() != victim.TeamID()) continue;
    float distance = LengthSquared(BreastOf(*bot.hero) - BreastOf(*victim.Character()->Hero()));
    // Of equally near bots the first one wins, so that two don't set out for the same victim.
    if (distance < least) nearest = &bot, least = distance;
  }
  return nearest == &Manager();
}

void AI_ReviveTeammate::Update() {
  if (Manager().Actions->State != AI_ActionState::ReviveTeammate) Leave();
}
void AI_ReviveTeammate::Finish() { Manager().Actions->StopAction(); }

// ---- Running away

AI_RunToSafeSpot::AI_RunToSafeSpot(AI_Behaviour& behaviour) : AI_State(behaviour) {
  ModeEventsBase::OnHealthChanged->Add(this, &AI_RunToSafeSpot::OnHealthChanged);
}

void AI_RunToSafeSpot::OnHealthChanged(NetworkCharacter* character, uint16_t, int delta) {
  if (delta < 0 && Manager().hero && Manager().hero == character->Hero() && ShouldRun()) Enter();
}

bool AI_RunToSafeSpot::ShouldRun() const {
  const AI_Controller& own = Manager();
  const AI_Settings& settings = *own.settings;
  const NetworkCharacter& character = *own.hero->Character();
  // The percentages are fractions: 0.3 of 200 hitpoints is 60. The chance is drawn again at each
  // loss of health that gets this far.
  if (character.HealthState() != HealthState::Healthy ||
      character.Health() > settings.lowHealthPercentage * own.player->Hitpoints() ||
      overrideRunChance.value_or(settings.runWhenLowOnHealthChance) < Random::Float(0, 1))
    return false;
  float allies = 0, enemies = 0;  // what those who are near have left
  for (Hero& other : *Hero::Spawned) {
    if (other.Character()->HealthState() != HealthState::Healthy ||
        !AreNear(BreastOf(other), BreastOf(*own.hero), 4.5f))
      continue;
    (other.Character()->TeamID() == own.player->TeamID() ? allies : enemies) += other.Character()->Health();
  }
  // Against enemies with 100 left it runs when its side has less than 80. With no enemy near the
  // right side is 0, and it stays.
  return allies < 0.8f * enemies;
}

std::optional<Vector3> AI_RunToSafeSpot::FindSafeSpot(float minDistance, float maxDistance) const {
  auto spots = List<Vector3>::Empty();
  for (const WalkPoint& spot : WalkPoint::Filtered(WalkTargetType::SafeSpot)) {
    float distance = Length(spot.position - BreastOf(*Manager().hero));
    if (minDistance <= distance && distance <= maxDistance && !IsThereAnEnemyNearby(spot.position, 3))
      spots.Add(spot.position);
  }
  // RandomElement needs something to pick from.
  if (spots.IsEmpty()) return {};
  return Tools::RandomElement(spots);
}

bool AI_RunToSafeSpot::TryToRun() {
  // At least 2 away, so that it doesn't choose the spot it already stands on; there is no upper
  // limit.
  std::optional<Vector3> spot = FindSafeSpot(2, INFINITY);
  if (spot) Manager().Movement->SetDestination(*spot);
  return spot.has_value();
}

// Whoever is not in the bot's team counts, whatever his health.
bool AI_RunToSafeSpot::IsThereAnEnemyNearby(Vector3 position, float maxDistance) const {
  for (Hero& other : *Hero::Spawned)
    if (other.Character()->TeamID() != Manager().player->TeamID() && AreNear(BreastOf(other), position, maxDistance))
      return true;
  return false;
}

void AI_RunToSafeSpot::Start() {
  if (!TryToRun()) Leave();
}

void AI_RunToSafeSpot::Update() {
  const AI_Controller& own = Manager();
  if (own.hero->Character()->Health() >= own.settings->highHealthPercentage * own.player->Hitpoints()) return Leave();
  // It has arrived, or found no place before. Until it has recovered it keeps looking for another.
  if (!own.Movement->HasDestination) TryToRun();
}

void AI_RunToSafeSpot::Finish() { StandStill(); }

}  // namespace game
