/*
 * Repaints a hero as a translucent copy and flashes him white when he arrives, is hit or is about
 * to be removed. SetUp has to dress him first, because Dress takes its colour from the snapshot
 * player that RemoveWhatClonesLack destroys. Both tweens are built once there, and the event
 * handlers restart them.
 */
#include "match/powers/clones/CloneLook.h"

#include "engine/world/Object.h"
#include "foundation/time/TaskMaster.h"
#include "match/hero/Hero.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/powers/clones/CloneController.h"
#include "match/presentation/afterimages/HeroSnapshotPlayer.h"
#include "match/presentation/afterimages/HeroVelocitySnapshotEffect.h"
#include "match/presentation/hud/status/PlayerReviveIndicator.h"
#include "match/presentation/hud/status/PlayerStatusUI.h"
#include "match/presentation/visuals/PlayerParticles.h"
#include "match/presentation/visuals/PlayerSkinnedMesh.h"
#include "match/presentation/visuals/PlayerSkinnedMeshColorAnimator.h"

namespace game {

REGISTER(CloneLook);

namespace {

constexpr float kOpacity = 0.65f;

// Emission rises to white, holds and falls back to black, which adds no light. A fade of 0.025 and
// a hold of 0.15 take 0.2 seconds.
Tween Flash(PlayerSkinnedMesh* mesh, float fade, float hold) {
  auto to = [&](Color color) {
    return Tweens::Value(mesh, &PlayerSkinnedMesh::GetEmissionColor, &PlayerSkinnedMesh::SetEmissionColor, color, fade);
  };
  return Tweens::Sequence(mesh).Append(to(Color::White())).Interval(hold).Append(to(Color::Black()));
}

}  // namespace

void CloneLook::SetUp(const Ref<Shader>& shader) {
  hero = Get<Hero>();
  Dress(shader);
  RemoveWhatClonesLack();
  PlayerSkinnedMesh* mesh = hero->Refs->playerSkinnedMesh.Get();
  damageReceivedTween = Flash(mesh, 0.025f, 0.15f);
  // One round takes 0.01 + 0.05 + 0.01 + 0.05 = 0.12 seconds, so five make 0.6 before easing.
  spawnDestroyTween = Flash(mesh, 0.01f, 0.05f).Interval(0.05f).Loops(5).Ease(Ease::InQuint);
  spawnDestroyTween.Restart();
  ModeEventsBase::OnPlayerTookDamage->Add(this, &CloneLook::OnPlayerTookDamage);
  ModeEventsBase::OnHealthStateChange->Add(this, &CloneLook::OnHealthStateChange);
}

// One material of its own for body and clothes. Its PlayerSkinnedMesh stays, since other powers colour it by that.
void CloneLook::Dress(const Ref<Shader>& shader) {
  PlayerSkinnedMesh& mesh = *hero->Refs->playerSkinnedMesh;
  Material& material = mesh.BodyMaterial();
  Color side = hero->Refs->snapshotPlayer->GetSnapshotColor();
  material.SetMainColor(Color(side.r, side.g, side.b, kOpacity));
  mesh.OverrideBodyShader(shader);
  mesh.Renderer().SetMaterials({&material, &material});
  mesh.OnMaterialsChanged();
}

void CloneLook::RemoveWhatClonesLack() {
  const HeroComponentReferences& refs = *hero->Refs;
  // Ageing lowers the health once a second, and the mesh would answer each loss if it went on
  // listening.
  Get<NetworkPlayerEventTrigger>()->HealthChangeListeners.Remove(refs.playerSkinnedMesh.Get());  // age is no blow
  refs.particles->RemoveVitalSigns();
  if (refs.statusUI && refs.statusUI->reviveIndicator) refs.statusUI->reviveIndicator->Destroy();
  Destroy(refs.playerSkinnedMesh->Get<PlayerSkinnedMeshColorAnimator>());
  // This is reached through snapshotPlayer, so it has to go before that is destroyed.
  Destroy(refs.snapshotPlayer->Get<HeroVelocitySnapshotEffect>());
  Destroy(refs.snapshotPlayer);
}

void CloneLook::OnPlayerTookDamage(const Hit& hit) {
  // The first test keeps a hit without a victim from matching a hero who has no record at the
  // moment.
  if (hit.victim && hit.victim == hero->Character()->Data()) damageReceivedTween.Restart();
}

void CloneLook::OnHealthStateChange(NetworkCharacter* character, HealthState state) {
  if (character != hero->Character() || state == HealthState::Healthy) return;
  // Taking the tween's length off the delay lets the flicker end about when CloneController
  // removes the character.
  TaskMaster::AddDelayed({this, [this] { spawnDestroyTween.Restart(); }},
                         CloneController::kRemovalDelay - spawnDestroyTween.Duration());
}

}  // namespace game
