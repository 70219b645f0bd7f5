/*
 * Plays one of two roles, fixed by Init: a dummy with bones and a skinned mesh, or an afterimage
 * with a plain mesh. A recorded pose is applied to the dummy, then an afterimage bakes the dummy's
 * skin into its own mesh. Restart shows it and runs its tweens, and when the last of them ends it
 * reports completion and switches itself off.
 */
#include "match/presentation/afterimages/HeroBonesSnapshot.h"

#include "engine/graphics/MeshRecipe.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/world/Object.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/Hero.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/presentation/BareBones.h"
#include "ui/core/TweenSequence.h"

namespace game {

REGISTER(HeroBonesSnapshot);

// Constructor and destructor are defined here because the header only declares Mesh, and
// unique_ptr needs the complete type to delete it.
HeroBonesSnapshot::HeroBonesSnapshot() = default;
HeroBonesSnapshot::~HeroBonesSnapshot() = default;

void HeroBonesSnapshot::Init(Hero& hero, bool useMeshRenderer) {
  // One of the two is set by the first call, so a second call can't build the body or add the
  // tween handlers twice.
  if (rig || baked) return;
  GetObject()->SetActive(false);
  skinnedMesh = Get<SkinnedMeshRenderer>();
  useMeshRenderer ? BecomeAfterimage() : BecomeDummy(hero);
  tweenPlayers = GetAllInChildren<TweenPlayer>();
  for (const Ref<TweenPlayer>& player : tweenPlayers)
    player->OnCompleted.Add(this, &HeroBonesSnapshot::OnAnyTweenCompleted);
  OnSpawned->RaiseGuarded(this);
}

void HeroBonesSnapshot::BecomeDummy(Hero& hero) {
  CopyBareBones(*hero.Syncher()->RenderRig, GetTransform());
  skinnedMesh->mesh = hero.Refs->skinnedMeshRenderer->mesh;
  // Bones are added in the mesh's order, because skin weights refer to them by index. They are
  // found by name among the copies, which must therefore exist already.
  if (skinnedMesh->mesh)
    for (const MeshBone& bone : skinnedMesh->mesh->bones)
      skinnedMesh->bones.Add(Tools::FindTransformViaName(GetTransform(), bone.name.Str()));
  rig = std::make_unique<HeroRig>(GetTransform());
}

void HeroBonesSnapshot::BecomeAfterimage() {
  // The materials must be fetched before the skinned renderer that holds them is destroyed.
  List<Ref<Material>> materials = skinnedMesh->Materials();
  DestroyNow(Ref<Component>(skinnedMesh));
  baked = std::make_unique<Mesh>();
  auto* meshRenderer = GetObject()->AddComponent<MeshRenderer>();
  meshRenderer->mesh = baked.get();
  meshRenderer->SetMaterials(materials);
}

void HeroBonesSnapshot::Tint(const HeroBonesSnapshot& original, Color side) {
  auto tint = [&](Color& color) {
    // A colour with any channel at 0.9 or more is kept. With a red side (1, 0, 0), (0.2, 0.5, 0.8,
    // 0.4) becomes (1, 0, 0, 0.4), while (1, 0.95, 0.9) stays.
    if (std::max({color.r, color.g, color.b}) < 0.9f) color = Color(side.r, side.g, side.b, color.a);
  };
  auto originals = original.GetAllInChildren<ColorTweenSequence>(), own = GetAllInChildren<ColorTweenSequence>();
  for (int i = 0; i < own.Count(); ++i) {
    // Steps are read from the template, not from the copy: once tinted (0, 1, 1), a copy's own
    // colours would count as bright and could not change sides again. The two lists are paired by
    // index, so both must hold the same sequences in the same order.
    List<TweenColor> steps = originals[i]->Parameters();
    for (TweenColor& step : steps) tint(step.from), tint(step.to);
    own[i]->SetParameters(steps);
    own[i]->Create();
  }
}

void HeroBonesSnapshot::Apply(HeroBonesSnapshot& source) {
  Transform& own = *GetTransform();
  own.SetPose(source.GetTransform()->Position(), source.GetTransform()->Rotation());
  // Cancels the parent's scale: under a parent of 1.5 the local scale is about 0.667, which makes
  // 1 in the world. Only x is read, so the parent must be scaled evenly and not by zero.
  own.SetLocalScale(Vector3(1 / own.Parent()->WorldScale().x));  // the hero's size is baked in
  source.skinnedMesh->Bake(*baked);
}

void HeroBonesSnapshot::Restart() {
  GetObject()->SetActive(true);
  for (const Ref<TweenPlayer>& player : tweenPlayers) player->Restart();
}

void HeroBonesSnapshot::OnAnyTweenCompleted() {
  // Each player reports here, but only the one that ends when no other is playing gets past the
  // loop.
  for (const Ref<TweenPlayer>& player : tweenPlayers)
    if (player->IsPlaying()) return;
  Stop();
}

void HeroBonesSnapshot::Stop() {
  // Listeners hear of it while the object is still active; the snapshot player takes the copy back
  // into its idle list here.
  OnCompleted.Raise(this);
  GetObject()->SetActive(false);
}

}  // namespace game
