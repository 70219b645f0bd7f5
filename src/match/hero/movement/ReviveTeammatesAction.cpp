/*
 * Revives unconscious teammates for as long as the hero stays near them. Spawns, destructions and
 * health changes rebuild the lists of fallen mates and healthy enemies; Update goes through these
 * every 0.1 s at most and keeps pushing a deadline in the mate's status ahead. FindReviver uses
 * neither the lists nor an instance: it works out from the spawned heroes who could be the
 * reviver.
 */
#include "match/hero/movement/ReviveTeammatesAction.h"

#include "engine/world/Clock.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/Movement.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "models/GD.h"

namespace game {

namespace {

constexpr float kReach = 1.5f;

bool AreNear(Hero& a, Hero& b) {
  return LengthSquared(a.LiveBreastPosition() - b.LiveBreastPosition()) < kReach * kReach;
}

}  // namespace

ReviveTeammatesAction::ReviveTeammatesAction(Hero& hero) : RagdollAction(hero) {
  // Without the events the lists stay empty and nextCheckTime stays at kNever, so Update returns
  // at once.
  if (!hero.IsActive()) return;
  Hero::OnSpawned->Add(this, &ReviveTeammatesAction::OnHeroesChanged);
  Hero::OnDestroyed->Add(this, &ReviveTeammatesAction::OnHeroesChanged);
  ModeEventsBase::OnHealthStateChange->Add(this, &ReviveTeammatesAction::OnHealthStateChange);
  UpdateHeroReferences();
}

void ReviveTeammatesAction::Destroy() {
  Hero::OnSpawned->Remove(this, &ReviveTeammatesAction::OnHeroesChanged);
  Hero::OnDestroyed->Remove(this, &ReviveTeammatesAction::OnHeroesChanged);
  ModeEventsBase::OnHealthStateChange->Remove(this, &ReviveTeammatesAction::OnHealthStateChange);
}

Ref<Hero> ReviveTeammatesAction::FindReviver(Hero& revived) {
  auto isAble = [](const NetworkCharacter& character) {
    return character.HealthState() == HealthState::Healthy &&
           character.Data()->ragdollActions.Contains(GD::RagdollActions::ACTION_REVIVE_TEAMMATES);
  };
  const NetworkCharacter& own = *revived.Character();
  const Vector3 place = revived.LiveBreastPosition();
  Ref<Hero> reviver;
  // Starts at the square of the reach, 2.25, and shrinks with each closer candidate; if nobody is
  // within it, the result is null.
  float nearest = kReach * kReach;
  for (Hero& other : *Hero::Spawned) {
    const NetworkCharacter& character = *other.Character();
    if (&other == &revived || !character.HasData() || character.TeamID() != own.TeamID() || !isAble(character))
      continue;
    float distance = LengthSquared(other.LiveBreastPosition() - place);
    if (distance >= nearest) continue;
    nearest = distance;
    reviver = &other;
  }
  return reviver;
}

void ReviveTeammatesAction::UpdateHeroReferences() {
  KOTeammates = HealthyEnemies = List<Ref<Hero>>::Empty();
  if (!character || !character->HasData()) return;
  for (Hero& other : *Hero::Spawned) {
    if (&other == &hero || !other.Character()->HasData()) continue;
    bool isMate = other.Character()->TeamID() == character->TeamID();
    HealthState state = other.Character()->HealthState();
    if (isMate && state == HealthState::Unconscious) KOTeammates.Add(&other);
    if (!isMate && state == HealthState::Healthy) HealthyEnemies.Add(&other);
  }
  // With nobody to revive the checks sleep. The first fallen mate wakes them at once, while later
  // events leave a running schedule as it is.
  if (KOTeammates.IsEmpty())
    nextCheckTime = kNever;
  else if (nextCheckTime == kNever)
    nextCheckTime = Clock::Now();
}

void ReviveTeammatesAction::Update() {
  double now = Clock::Now();
  if (now < nextCheckTime) return;
  nextCheckTime = now + 0.1;
  const Ref<Hero>* mate = KOTeammates.Find([&](const Ref<Hero>& mate) { return mate && AreNear(hero, *mate); });
  if (!mate || now - (*mate)->Movement->ragdoll->stateChangeTimestamp < 1) return;
  // What counts is the enemy's distance to the mate, not to the reviver.
  for (const Ref<Hero>& enemy : HealthyEnemies)
    if (enemy && enemy->Character()->HealthState() == HealthState::Healthy && AreNear(*enemy, **mate)) return;
  double& until = (*mate)->Status->beingRevivedByTeammateUntil;
  // Each check grants half a second, five times the interval, so it lapses soon after the hero
  // leaves or an enemy comes. The maximum keeps a later end that is already set.
  until = std::max(until, now + 0.5);
}

}  // namespace game
