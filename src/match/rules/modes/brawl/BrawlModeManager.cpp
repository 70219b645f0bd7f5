/*
 * Turns knock-outs and kills into score for the aggressor and into points on the ground around the
 * victim. The host subscribes to both events in OnCreate; their handlers lead to Reward and to
 * Spill. Spill empties the victim's score, looks for ground around him and fills the places with
 * idle point objects before it clones new ones. OnActive takes back points that have lain too
 * long, which makes them idle again.
 */
#include "match/rules/modes/brawl/BrawlModeManager.h"

#include <numbers>

#include "engine/physics/Physics.h"
#include "engine/world/Random.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/modes/Protect.h"
#include "match/rules/modes/brawl/BrawlPointObject.h"
#include "online/records/SceneSettings.h"

namespace game {

REGISTER(BrawlModeManager);

namespace {

// What hangs overhead, as a lifted gate does, is no place for points: hardly anybody gets there.
bool FindPlaceForPoint(Vector3 from, const List<BoxVolume>& walkable, RayHit& ground) {
  constexpr float kDepth = 10;
  const Vector3 down = -Vector3::Up();
  if (!Physics::Ray(from, down, kDepth, Constants::Layers->WALKABLE_SHIFTED, &ground)) return false;
  RayHit below;
  Collider* found[1];
  // Lower ground replaces the walkable hit if it lies in a walkable volume and no Mover fills the
  // room above it. The first ray must have hit in any case: without walkable ground there is no
  // place at all.
  if (Physics::Ray(from, down, kDepth, {"Dynamic", "Environment"}, &below) && below.point.y < ground.point.y &&
      VolumeExtension::IsInside(walkable, below.point) &&
      Physics::OverlapCapsule(below.point + Vector3(0, 0.4f, 0), below.point + Vector3(0, 1.2f, 0), 0.25f, {"Mover"},
                              found) == 0)
    ground = below;
  return true;
}

// Nobody gets up there.
bool IsTopOfPost(Vector3 place) {
  constexpr float kBeside = 0.4f, kHigh = 1.5f;
  int steepSides = 0;
  // Each ray starts 0.1 above the place and runs 1.5 down, so a side counts as steep when nothing
  // walkable lies within 1.4 below the place.
  for (Vector3 way : {Vector3(1, 0, 0), Vector3(-1, 0, 0), Vector3(0, 0, 1), Vector3(0, 0, -1)})
    steepSides += !Physics::Ray(place + way * kBeside + Vector3(0, 0.1f, 0), -Vector3::Up(), kHigh,
                                Constants::Layers->WALKABLE_SHIFTED);
  return steepSides >= 3;  // a lifted gate may hang at the fourth
}

}  // namespace

void BrawlModeManager::OnCreate() {
  ModeManagerBase::OnCreate();
  if (net::NetworkServer::IsActive()) {
    ModeEventsBase::OnPlayerKnockedOut->Add(this, &BrawlModeManager::OnPlayerKnockOut);
    ModeEventsBase::OnPlayerKilled->Add(this, &BrawlModeManager::OnPlayerKilled);
  }
}

void BrawlModeManager::OnDestroying() {
  ModeManagerBase::OnDestroying();
  // Goes from the last, so that a point that leaves the registry meanwhile does not shift those
  // still to come.
  if (net::NetworkServer::IsActive())
    BrawlPointObject::Spawned->ForEachFromLast([](BrawlPointObject& point) { point.NetworkDestroy(); });
}

void BrawlModeManager::OnActive() {
  ModeManagerBase::OnActive();
  for (BrawlPointObject& point : *BrawlPointObject::Spawned)
    if (point.IsActive() && point.TimeElapsedSinceActiveChanged() > maxPointLifetime) point.Deactivate();
}

// Whoever still falls when the match is over changes nothing about its result.
void BrawlModeManager::OnPlayerKnockOut(const Hit& hit) {
  if (MatchStatus() == game::MatchStatus::Finished) return;
  // A plain knock-out costs the victim his points only while the countdown has a deadline; a kill
  // costs them at any time before the end.
  if (TargetScoreCoundown() != kNoDeadline) SpawnPoints(&*hit.victim);
  if (hit.attacker) Reward(hit.attacker.Get(), knockOutScorePoints, 0.5);
}

void BrawlModeManager::OnPlayerKilled(const Hit& hit) {
  if (MatchStatus() == game::MatchStatus::Finished) return;
  SpawnPoints(&*hit.victim);
  if (hit.attacker) Reward(hit.attacker.Get(), killScorePoints, 1);
}

void BrawlModeManager::Reward(PlayerData* aggressor, float points, double safeSeconds) {
  aggressor->SetScore(aggressor->Score() + points);
  Protect(aggressor, safeSeconds);
}

void BrawlModeManager::SpawnPoints(PlayerData* victim) {
  Spill(victim, {.point = pointPrefab, .most = maxPointSpawnCountPerPlayer, .dropHeight = 2.5f});
}

void BrawlModeManager::Spill(PlayerData* victim, const Spilling& spilling) {
  constexpr float kReach = 8;  // who lies farther from where heroes walk takes his points with him
  if (!net::HostOnly()) return;
  Ref<NetworkCharacter> character = victim->Character();
  if (victim->Score() < 0.5f || victim->IsIgnored() || !character) return;
  const Vector3 from = character->Hero()->Body->Breast.Position();
  // The fraction is cut off and the rest above the limit is lost: a score of 11 with a limit of 8
  // leaves 8 points and a score of 0.
  const int count = std::min(int(victim->Score()), spilling.most);
  // Stands before the search for a place, so a victim out of reach loses his score as well, though
  // nothing is laid out.
  victim->SetScore(0);

  const Shared<game::SceneSettings> scene = Inst()->SceneSettings();
  const BoxVolume* box = VolumeExtension::FindBoxThatContains(scene->walkable, from);
  if (!box) box = VolumeExtension::FindNearest(scene->walkable, from);
  if (!box) return;
  const Vector3 centre = box->ClosestPoint(from);
  if (LengthSquared(centre - from) > kReach * kReach) return;

  for (int i = 0; i < count; ++i) {
    // Spreads the points evenly round the circle: with a count of 8 they stand 45 degrees apart,
    // and i = 2 gives a quarter turn.
    const float angle = 2 * std::numbers::pi_v<float> * float(i) / float(count);
    RayHit hit;
    bool isFound = false;
    // The angle stays and a new try draws only another distance. It tries again just for the top
    // of a post; where there is no ground it gives up at once and this point is left out. After
    // ten tops the last hit stands.
    for (int tries = 10; tries > 0; --tries) {
      Vector3 place = centre + Vector3(std::cos(angle), 0, std::sin(angle)) * Random::Float(1.5f, 3);
      if (!VolumeExtension::IsInside(scene->walkable, place)) place = box->ClosestPoint(place);
      isFound = FindPlaceForPoint(place + Vector3(0, spilling.dropHeight, 0), scene->walkable, hit);
      if (!isFound || !IsTopOfPost(hit.point)) break;
    }
    if (!isFound) continue;
    // An idle object comes first, so the number of network objects grows only when all are in use.
    // Activate at the end of the pass marks this one as taken before the next pass searches.
    Ref<BrawlPointObject> point = BrawlPointObject::TryFindIdle();
    if (!point) {
      point = Clone(spilling.point, hit.point, Quaternion());
      net::NetworkServer::Spawn(point->GetObject());
    }
    point->Activate(from, hit.point);
  }
}

}  // namespace game
