#pragma once

#include "engine/base/Tracked.h"
#include "foundation/core/Engine.h"

namespace engine {
class Canvas;
class SkinnedMeshRenderer;
}  // namespace engine

namespace game {

class FastShadowProjector;
class Hero;
class HeroSnapshotPlayer;
class PlayerParticles;
class PlayerRendererComponents;
class PlayerSkinnedMesh;
class PlayerStatusUI;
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
};

// Below a hero; knows all that shows it.
struct IHeroLook {
  virtual ~IHeroLook() = default;
  virtual HeroComponentReferences FindParts(const Hero& hero) = 0;
};

}  // namespace game
