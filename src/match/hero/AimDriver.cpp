/*
 * Searches a few times a second for what its hero should aim at, and keeps the result as the
 * current target. Enemy body parts and loose props compete by one score, squared distance plus a
 * small priority term, and the lowest wins. SetUp has to come before the first frame, which
 * otherwise neither reads the team nor subscribes to its changes. FindHitTarget refines the choice
 * at the moment of a blow, and the ignored heroes are shared by all drivers of a world.
 */
#include "match/hero/AimDriver.h"

#include "engine/world/App.h"
#include "engine/world/Object.h"
#include "engine/world/Random.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"

namespace game {

REGISTER(AimDriver);

void AimDriver::SetUp(Hero* owner) {
  hero = owner;
  GetObject()->SetName(Constants::HeroParts::TARGETING_SPHERE);
  GetTransform()->SetPosition(hero->Body->Breast.Position());
  GetTransform()->SetParent(hero->GetTransform());
  // The random delay spreads out the searches of heroes who are set up together.
  nextTargetingTime = Clock::Now() + Random::Float(1, 2);
}

void AimDriver::OnCreate() { Hero::OnDestroyed->Add(this, &AimDriver::OnHeroDestroyed); }

void AimDriver::OnFirstFrame() {
  if (!hero) return;
  rootInstanceId = hero->GetTransform()->Id();
  ModeEventsBase::OnPlayerTeamChanged->Add(this, &AimDriver::OnPlayerTeamChanged);
  ReadTeam();
  InteractableObject::OnDestroyed->Add(this, &AimDriver::OnInteractableDestroyed);
}

void AimDriver::OnDestroying() {
  Hero::OnDestroyed->Remove(this, &AimDriver::OnHeroDestroyed);
  ModeEventsBase::OnPlayerTeamChanged->Remove(this, &AimDriver::OnPlayerTeamChanged);
  InteractableObject::OnDestroyed->Remove(this, &AimDriver::OnInteractableDestroyed);
}

void AimDriver::OnEachFrame() {
  if (Clock::Now() <= nextTargetingTime) return;
  FindTargets();
  nextTargetingTime = Clock::Now() + 0.2;
}

void AimDriver::ReadTeam() {
  // Without a character the team counts as 0.
  if (hero) teamId = hero->Character() ? hero->Character()->TeamID() : 0;
}
void AimDriver::OnPlayerTeamChanged(PlayerData*, uint8_t) { ReadTeam(); }

void AimDriver::OnInteractableDestroyed(InteractableObject* ended) {
  // A target that has already gone null comes here too, or HasTarget would stay true.
  if (!m_target || m_target == ended) SetTarget(nullptr);
}

void AimDriver::OnHeroDestroyed(Hero* ended) {
  if (App::IsQuitting()) return;
  if (hero == ended) Destroy(GetObject());
  RemoveFromIgnored(ended);
}

void AimDriver::SetTarget(InteractableObject* target) {
  m_target = target;
  HasTarget = target != nullptr;
}

bool AimDriver::AddToIgnored(Hero* hero) {
  // Adding a hero twice returns false and raises no event.
  if (!hero || !IgnoredHeroes->Add(hero)) return false;
  OnIgnoreChanged->RaiseGuarded(hero, true);
  return true;
}

bool AimDriver::RemoveFromIgnored(Hero* hero) {
  // Rebuilds the set from heroes who still exist. This happens even when the given hero is null or
  // was not ignored.
  auto live = Set<Ref<Hero>>::Empty();
  for (const Ref<Hero>& ignored : *IgnoredHeroes)
    if (ignored) live.Add(ignored);
  *IgnoredHeroes = live;
  if (!hero || !IgnoredHeroes->Remove(hero)) return false;
  OnIgnoreChanged->RaiseGuarded(hero, false);
  return true;
}

void AimDriver::FindTargets() {
  if (!hero) return;
  // Cleared first, so a search that finds nothing leaves no target behind.
  SetTarget(nullptr);
  Vector3 pelvis = hero->Body->Pelvis.Position();
  GetTransform()->SetPosition(pelvis + Vector3(0, 0.5f, 0));
  Vector3 centre = pelvis + Vector3(0, 0.9f, 0) + hero->Movement->control->direction * 0.25f;
  // The radius is already squared, so the multiplier goes in twice: 25 reaches 5 units, and with a
  // multiplier of 2 it becomes 100, which reaches 10.
  float farthest = radiusSqr * radiusMultiplier * radiusMultiplier, best = INFINITY;
  auto consider = [&](InteractableObject& object, float score) {
    // On a tie the later candidate wins.
    if (score > best) return;
    SetTarget(&object);
    best = score;
  };

  for (Hero& other : *Hero::Spawned) {
    if (hero == &other || !other.Targeting || other.Targeting->teamId == teamId) continue;
    // Measured to the pelvis, so all parts of one hero share this distance and only the bonus
    // decides among them.
    float distance = LengthSquared(centre - other.Body->Pelvis.Position());
    if (distance > farthest || IgnoredHeroes->Contains(&other)) continue;
    for (const Ref<BodyPartController>& part : other.Body->Controllers) {
      if (!part || part->Has(Property::TargetingIgnore)) continue;
      // The bonus can outweigh a little distance: a High part at 4.5 scores 3.86 and beats a part
      // without bonus at 4.
      float bonus = part->Has(Property::Harmfull) || part->priotity == Priority::High ? Priority8
                    : part->priotity == Priority::Medium                              ? Priority6
                    : part->priotity == Priority::Low                                 ? Priority4
                                                                                      : 0;
      consider(*part, distance + bonus);
    }
  }

  for (InteractableObject& prop : InteractableObject::SpawnedObjectsOnly->ItemsList) {
    if (!prop.IsActiveAndEnabled() || prop.Has(Property::TargetingIgnore) || prop.RootInstanceID == rootInstanceId ||
        (prop.category != Category::Prop && prop.category != Category::Other))
      continue;
    Vector3 place = prop.trans->Position();
    // Skips things more than 1.5 below the pelvis.
    if (place.y < pelvis.y + 0.5f - 2) continue;
    // Big things count as nearer: at a squared distance of 9, a radius of 2 gives 5.
    float score = LengthSquared(centre - place) - prop.radius * prop.radius;
    if (score > farthest) continue;
    consider(prop, score + (prop.priotity == Priority::Low ? PriorityN2 : Priority2));
  }
}

bool AimDriver::FindHitTarget(Ref<InteractableObject>& target) {
  target = nullptr;
  if (!m_target || m_target->Has(Property::CantHit)) return false;
  auto* part = dynamic_cast<BodyPartController*>(m_target.Get());
  // Things, and parts of a hero who is still healthy, are struck as aimed at.
  if (m_target->organ == BodyOrgan::None || !part || !part->hero ||
      part->hero->Character()->HealthState() == HealthState::Healthy) {
    target = m_target;
    return true;
  }

  // Whoever lies there has had enough: strike the next one who stands.
  constexpr float kReach = 2.3f;
  float best = kReach * kReach;
  for (Hero& other : *Hero::Spawned) {
    if (hero == &other || !other.Targeting || other.Targeting->teamId == teamId ||
        other.Character()->HealthState() != HealthState::Healthy || IgnoredHeroes->Contains(&other))
      continue;
    float distance = LengthSquared(hero->Body->Pelvis.Position() - other.Body->Pelvis.Position());
    if (distance > best) continue;
    // Ends with the head of the nearest healthy enemy within reach. If there is none, the target
    // stays null and the result is false.
    target = other.Body->Head.controller;
    best = distance;
  }
  return bool(target);
}

}  // namespace game
