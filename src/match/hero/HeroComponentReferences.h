#pragma once

#include "engine/graphics/SkinnedMeshRenderer.h"
#include "match/presentation/PlayerRendererComponents.h"
#include "match/presentation/hud/status/PlayerStatusUI.h"
#include "match/presentation/visuals/PlayerParticles.h"
#include "match/presentation/visuals/PlayerSkinnedMesh.h"

namespace game {

class Hero;

// What shows a hero; empty on a headless process.
struct HeroComponentReferences {
  Ref<PlayerStatusUI> statusUI;  // floats above it
  Ref<PlayerSkinnedMesh> playerSkinnedMesh;
  Ref<SkinnedMeshRenderer> skinnedMeshRenderer;
  Ref<PlayerParticles> particles;
  Ref<PlayerRendererComponents> rendering;

  void Setup(Hero* hero);
};

}  // namespace game
