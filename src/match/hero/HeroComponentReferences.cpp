/*
 * Looks among a hero's children for the components that show it, and leaves the references
 * untouched on a headless process.
 */
#include "match/hero/HeroComponentReferences.h"

#include "engine/canvas/Canvas.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/presentation/afterimages/HeroSnapshotPlayer.h"
#include "match/presentation/slowmotion/SlowMotionEffect.h"
#include "match/presentation/visuals/FastShadowProjector.h"
#include "net/NetworkServer.h"

namespace game {

void HeroComponentReferences::Setup(Hero* hero) {
  if (net::NetworkServer::IsHeadless()) return;
  statusUI = hero->GetInChildren<PlayerStatusUI>();
  particles = hero->GetInChildren<PlayerParticles>();
  rendering = hero->GetInChildren<PlayerRendererComponents>();
  // The canvas is sought on the status UI's own object, as the mesh renderer is on the skinned
  // mesh's below, so each is set only if that part was found.
  if (statusUI) statusCanvas = statusUI->Get<Canvas>();
  shadow = hero->GetInChildren<FastShadowProjector>();
  snapshotPlayer = hero->GetInChildren<HeroSnapshotPlayer>();
  slowMotion = hero->GetInChildren<SlowMotionEffect>();
  playerSkinnedMesh = hero->GetInChildren<PlayerSkinnedMesh>();
  if (playerSkinnedMesh) skinnedMeshRenderer = playerSkinnedMesh->Get<SkinnedMeshRenderer>();
}

}  // namespace game
