#pragma once

#include "engine/graphics/SkinnedMeshRenderer.h"
#include "match/presentation/PlayerRendererComponents.h"
#include "match/presentation/hud/status/PlayerStatusUI.h"
#include "match/presentation/visuals/PlayerParticles.h"
#include "match/presentation/visuals/PlayerSkinnedMesh.h"

namespace engine {
class Canvas;
}

namespace game {

class FastShadowProjector;
class Hero;
class HeroSnapshotPlayer;
class SlowMotionEffect;

// What shows a hero; empty on a headless process.
struct HeroComponentReferences {
  Ref<PlayerStatusUI> statusUI;  // floats above it
  Ref<Canvas> statusCanvas;
  Ref<PlayerSkinnedMesh> playerSkinnedMesh;
  Ref<SkinnedMeshRenderer> skinnedMeshRenderer;
  Ref<PlayerParticles> particles;
  Ref<PlayerRendererComponents> rendering;
  Ref<FastShadowProjector> shadow;
  Ref<HeroSnapshotPlayer> snapshotPlayer;  // afterimages
  Ref<SlowMotionEffect> slowMotion;

  void Setup(Hero* hero);
};

}  // namespace game
