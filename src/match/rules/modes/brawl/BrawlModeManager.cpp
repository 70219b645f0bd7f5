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
  if (Physics::Ray(from, down, kDepth, {"Dynamic", "Environment"}, &below) && below.point.y < ground.point.y &&
      VolumeExtension::IsInside(walkable, below.point) &&
      Physics::OverlapCapsule(below.point + Vector3(0, 0.4f, 0), below.point + Vector3(0, 1.2f, 0), 0.25f, {"Mover"},
                              found) == 0)
    ground = below;
  return true;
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
  if (net::NetworkServer::IsActive())
    BrawlPointObject::Spawned->ForEachFromLast([](BrawlPointObject& point) { point.NetworkDestroy(); });
}

void BrawlModeManager::OnActive() {
  ModeManagerBase::OnActive();
  for (BrawlPointObject& point : *BrawlPointObject::Spawned)
    if (point.IsActive() && point.TimeElapsedSinceActiveChanged() > maxPointLifetime) point.Deactivate();
}

// Who still falls when the match is over changes nothing about its result.
void BrawlModeManager::OnPlayerKnockOut(const Hit& hit) {
  if (MatchStatus() == game::MatchStatus::Finished) return;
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
  const int count = std::min(int(victim->Score()), spilling.most);
  victim->SetScore(0);

  const Shared<game::SceneSettings> scene = Inst()->SceneSettings();
  const BoxVolume* box = VolumeExtension::FindBoxThatContains(scene->walkable, from);
  if (!box) box = VolumeExtension::FindNearest(scene->walkable, from);
  if (!box) return;
  const Vector3 centre = box->ClosestPoint(from);
  if (LengthSquared(centre - from) > kReach * kReach) return;

  for (int i = 0; i < count; ++i) {
    float angle = 2 * std::numbers::pi_v<float> * float(i) / float(count), radius = Random::Float(1.5f, 3);
    Vector3 place = centre + Vector3(std::cos(angle), 0, std::sin(angle)) * radius;
    if (!VolumeExtension::IsInside(scene->walkable, place)) place = box->ClosestPoint(place);
    RayHit hit;
    if (!FindPlaceForPoint(place + Vector3(0, spilling.dropHeight, 0), scene->walkable, hit)) continue;
    Ref<BrawlPointObject> point = BrawlPointObject::TryFindIdle();
    if (!point) {
      point = Clone(spilling.point, hit.point, Quaternion());
      net::NetworkServer::Spawn(point->GetObject());
    }
    point->Activate(from, hit.point);
  }
}

}  // namespace game
