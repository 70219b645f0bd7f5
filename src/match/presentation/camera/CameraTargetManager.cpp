#include "match/presentation/camera/CameraTargetManager.h"

#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/NetworkCharacter.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/rules/SceneData.h"
#include "online/records/SceneSettings.h"

namespace game {

REGISTER(CameraTargetManager);

namespace {

Vector3 Least(Vector3 a, Vector3 b) {
  return Vector3::Each([](float a, float b) { return std::min(a, b); }, a, b);
}
Vector3 Most(Vector3 a, Vector3 b) {
  return Vector3::Each([](float a, float b) { return std::max(a, b); }, a, b);
}

}  // namespace

const Ref<TargetGroup>& CameraTargetManager::Group() {
  if (!group) group = GetInChildren<TargetGroup>();
  return group;
}

void CameraTargetManager::OnCreate() {
  idleTrans = NewObject("idleTransform", this)->GetTransform();
  virtualCamera = Scenes::Find<VirtualCamera>();
  if (virtualCamera) virtualCamera->Follow = GetTransform();

  if (SceneData::HasInstanceCheck())
    if (Shared<SceneSettings> settings = SceneData::Inst()->Settings())
      for (const BoxVolume& box : settings->walkable) {
        boundingBox.min = Least(boundingBox.min, Least(box.min, box.max));
        boundingBox.max = Most(boundingBox.max, Most(box.min, box.max));
      }
  boundingBox.min -= margin;
  boundingBox.max += margin;
}

void CameraTargetManager::OnFirstFrame() {
  for (Hero& hero : *Hero::Spawned) OnHeroSpawned(&hero);
  Hero::OnSpawned->Add(this, &CameraTargetManager::OnHeroSpawned);
}

void CameraTargetManager::OnLateFrame() {
  if (!virtualCamera || !Group()) return;
  Vector3 centre = group->GetTransform()->Position();
  // The kill cam is close, and shows no arena: from inside, it would miss whoever goes over an edge.
  Vector3 inside = SuperCoolEffect::IsPlayingNow() ? centre : Least(Most(centre, boundingBox.min), boundingBox.max);
  idleTrans->SetPosition(inside);
  virtualCamera->Follow = inside == centre ? group->GetTransform() : idleTrans.Get();
}

void CameraTargetManager::OnHeroSpawned(Hero* hero) {
  if (!hero->Character()->IsControlledLocally()) return;
  Group()->Add(hero->Syncher()->RenderRig->breast.Get(), heroWeight, heroRadius);
}

}  // namespace game
