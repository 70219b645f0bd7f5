/*
 * Gathers the parts of a hero's look and switches their scale and visibility together. FindParts
 * fills the references that ApplyHidden later reads through the hero, so they must be in place
 * before anyone hides it. Who hides the hero is kept as a list, and the visible state is worked
 * out anew from that list after each change.
 */
#include "match/presentation/PlayerRendererComponents.h"

#include "engine/canvas/Canvas.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/presentation/afterimages/HeroSnapshotPlayer.h"
#include "match/presentation/hud/status/PlayerStatusUI.h"
#include "match/presentation/markers/FollowHeroBone.h"
#include "match/presentation/slowmotion/SlowMotionEffect.h"
#include "match/presentation/sound/PlayerSFX.h"
#include "match/presentation/visuals/FastShadowProjector.h"
#include "match/presentation/visuals/HeroSkinTarget.h"
#include "match/presentation/visuals/PlayerParticles.h"
#include "match/presentation/visuals/PlayerSkinnedMesh.h"

namespace game {

REGISTER(PlayerRendererComponents);

void PlayerRendererComponents::OnCreate() { hero = GetInParents<Hero>(); }

// Gathered once: SetScale snaps no followers before this, and ones added later aren't in the list.
void PlayerRendererComponents::OnFirstFrame() { followBones = GetAllInChildren<FollowHeroBone>(); }

HeroComponentReferences PlayerRendererComponents::FindParts(const Hero& hero) {
  HeroComponentReferences refs{.statusUI = hero.GetInChildren<PlayerStatusUI>(),
                               .playerSkinnedMesh = hero.GetInChildren<PlayerSkinnedMesh>(),
                               .particles = hero.GetInChildren<PlayerParticles>(),
                               .rendering = this,
                               .shadow = hero.GetInChildren<FastShadowProjector>(),
                               .snapshotPlayer = hero.GetInChildren<HeroSnapshotPlayer>(),
                               .slowMotion = hero.GetInChildren<SlowMotionEffect>()};
  // The canvas and the skinned renderer are taken from the objects of the parts just found;
  // without the part the reference stays empty.
  if (refs.statusUI) refs.statusCanvas = refs.statusUI->Get<Canvas>();
  if (refs.playerSkinnedMesh) refs.skinnedMeshRenderer = refs.playerSkinnedMesh->Get<SkinnedMeshRenderer>();
  return refs;
}

void PlayerRendererComponents::SetScale(float scale) {
  GetTransform()->SetLocalScale(Vector3(scale));
  // Followers destroyed since the first frame leave empty references, which must go before the
  // loop below calls into each one.
  followBones.RemoveIf([](const Ref<FollowHeroBone>& follower) { return !follower; });
  for (const Ref<FollowHeroBone>& follower : followBones) follower->SnapToTarget();
}

void PlayerRendererComponents::SetHidden(bool hidden, const Component* by) {
  // Erasing first keeps each hider in the list at most once, so one release undoes any number of
  // requests. If the hero's own power (null) and another component both hide it, the release of
  // one leaves one entry and it stays hidden.
  std::erase(hiders, by);
  if (hidden) hiders.push_back(by);
  ApplyHidden();
}

void PlayerRendererComponents::ApplyHidden() {
  bool hidden = IsHidden();
  const HeroComponentReferences& refs = *hero->Refs;
  // The list of hiders has already changed by now; only the drawing is skipped. Below, shadow and
  // particles are used unchecked, so a hero with a skinned renderer must have both.
  if (!refs.skinnedMeshRenderer) return;  // nobody looks
  refs.skinnedMeshRenderer->SetEnabled(!hidden);
  hero->Get<HeroSkinTarget>()->RefreshVisability();
  refs.shadow->SetEnabled(!hidden);
  refs.particles->SetDisabled(hidden);
  if (markers) markers->SetActive(!hidden);
  if (refs.snapshotPlayer) refs.snapshotPlayer->disabled = hidden;
  if (Ref<PlayerSFX> steps = hero->GetInChildren<PlayerSFX>()) steps->SetEnabled(!hidden);
}

}  // namespace game
