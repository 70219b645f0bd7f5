#include "match/presentation/camera/CameraTargetManager.h"

#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/NetworkSpawnPoint.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Teams.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/SceneData.h"
#include "online/records/SceneSettings.h"

namespace game {

REGISTER(CameraTargetManager);

const Ref<TargetGroup>& CameraTargetManager::Group() {
  if (!group) group = GetInChildren<TargetGroup>();
  return group;
}

void CameraTargetManager::OnCreate() {
  idleTrans = NewObject("idleTransform", this)->GetTransform();
  virtualCamera = Scenes::Find<VirtualCamera>();
  if (virtualCamera) virtualCamera->Follow = GetTransform();

  if (SceneData::HasInstanceCheck())
    if (Shared<SceneSettings> settings = SceneData::Inst()->Settings()) m_Walkable = settings->walkable;
  for (const BoxVolume& box : m_Walkable) {
    boundingBox.min = Min(boundingBox.min, Min(box.min, box.max));
    boundingBox.max = Max(boundingBox.max, Max(box.min, box.max));
  }
  m_Arena = boundingBox;
  if (mainBox) boundingBox = *mainBox;
  boundingBox.min -= margin;
  boundingBox.max += margin;
}

void CameraTargetManager::OnFirstFrame() {
  for (Hero& hero : *Hero::Spawned) OnHeroSpawned(&hero);
  Hero::OnSpawned->Add(this, &CameraTargetManager::OnHeroSpawned);
}

void CameraTargetManager::OnLateFrame() {
  if (!virtualCamera || !Group()) return;
  if (Sight) {
    virtualCamera->Follow = Sight;
    return;
  }
  AwaitHero();
  Vector3 centre = group->GetTransform()->Position();
  // The kill cam is close, and shows no arena: from inside, it would miss whoever goes over an edge.
  Vector3 inside = SuperCoolEffect::IsPlayingNow() ? centre : Inside(centre);
  idleTrans->SetPosition(inside);
  virtualCamera->Follow = inside == centre ? group->GetTransform() : idleTrans.Get();
}

void CameraTargetManager::AwaitHero() {
  constexpr double kMoment = 0.5;
  if (!group->IsEmpty()) m_LastSeen = Clock::Now();
  // Whoever flies out of the arena is gone before his kill cam ends.
  if (Clock::Now() < m_LastSeen + kMoment || SuperCoolEffect::IsPlayingNow()) return;
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  if (!match || match->MatchStatus() != MatchStatus::Active) return;
  if (match->GameplayMode() == GameplayMode::Race) return;  // he is back at once, and not at the start
  Vector3 sum;
  int count = 0;
  for (NetworkSpawnPoint& point : *NetworkSpawnPoint::Spawned)
    if (point.applicableIds.Contains(Teams::LocalTeam())) sum += point.GetTransform()->Position(), ++count;
  if (count > 0) group->GetTransform()->SetPosition(sum / float(count) + Vector3::Up());
}

Vector3 CameraTargetManager::Inside(Vector3 centre) const {
  // Whoever is off the main box has the view with him as far as it is from one who stands at that box's edge.
  const Vector3 reached = m_Arena.ClosestPoint(centre), leash = Max(margin, -margin);
  Vector3 inside = Min(Max(boundingBox.ClosestPoint(centre), reached - leash), reached + leash);
  inside.y = std::max(inside.y, FloorAt(centre) - margin.y);
  return inside;
}

// Of the walkable box there, or nearest to there; of several, the lowest.
float CameraTargetManager::FloorAt(Vector3 point) const {
  float floor = m_Arena.min.y, least = INFINITY;
  for (const BoxVolume& box : m_Walkable) {
    const float away = LengthSquared(Tools::SetY(box.ClosestPoint(point) - point, 0));
    if (away > least || (away == least && box.min.y > floor)) continue;
    least = away;
    floor = box.min.y;
  }
  return floor;
}

void CameraTargetManager::OnHeroSpawned(Hero* hero) {
  if (!hero->Character()->IsControlledLocally()) return;
  Group()->Add(hero->Syncher()->RenderRig->breast.Get(), heroWeight, heroRadius);
}

}  // namespace game
