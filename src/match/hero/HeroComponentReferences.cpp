#include "match/hero/HeroComponentReferences.h"

#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "net/NetworkServer.h"

namespace game {

void HeroComponentReferences::Setup(Hero* hero) {
  if (net::NetworkServer::IsHeadless()) return;
  statusUI = hero->GetInChildren<PlayerStatusUI>();
  particles = hero->GetInChildren<PlayerParticles>();
  rendering = hero->GetInChildren<PlayerRendererComponents>();
  if (rendering) playerSkinnedMesh = rendering->GetInChildren<PlayerSkinnedMesh>();
  if (playerSkinnedMesh) skinnedMeshRenderer = playerSkinnedMesh->Get<SkinnedMeshRenderer>();
}

}  // namespace game
