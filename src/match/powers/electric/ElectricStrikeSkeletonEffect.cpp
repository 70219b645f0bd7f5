/*
 * Shows a flickering skeleton in a hero's place. Init builds a rig of copied bones and binds both
 * renderers to it, so it has to run before the other calls. SetActive swaps hero and skeleton, and
 * OnLateFrame then moves the colours and repeats the hero's pose.
 */
#include "match/powers/electric/ElectricStrikeSkeletonEffect.h"

#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/presentation/BareBones.h"
#include "match/presentation/PlayerRendererComponents.h"

namespace game {

REGISTER(ElectricStrikeSkeletonEffect);

void ElectricStrikeSkeletonEffect::Init(Hero* victim) {
  hero = victim;
  // The copy comes first, since the rig is built from the bones under bonesRoot.
  CopyBareBones(*hero->Syncher()->RenderRig, bonesRoot.Get());
  rig = std::make_unique<HeroRig>(bonesRoot.Get());
  sparks->SetParent(rig->breast.Get(), false);
  skeletonBody->mesh = hero->Refs->skinnedMeshRenderer->mesh;
  for (const Ref<SkinnedMeshRenderer>& renderer : {skeletonBody, skeletonBones}) {
    renderer->rootBone = rig->pelvis;
    for (const Ref<Transform>& bone : rig->All) renderer->bones.Add(bone);  // the rig has taken their names
  }
}

bool ElectricStrikeSkeletonEffect::Active() const { return GetObject()->IsActive(); }

void ElectricStrikeSkeletonEffect::SetActive(bool active) {
  if (active == Active()) return;
  // Takes the pose before the swap, so that the skeleton doesn't appear in the one it last held.
  rig->SyncTransforms(*hero->Syncher()->RenderRig);
  GetObject()->SetActive(active);
  hero->Refs->rendering->SetHidden(active, this);
}

void ElectricStrikeSkeletonEffect::SetColorValue(float value) {
  colorValue = value;
  for (int slot = 0; slot < skeletonBody->Materials().Count(); ++slot)
    skeletonBody->OwnMaterial(slot).SetMainColor(Lerp(bodyFromColor, bodyToColor, value));
  skeletonBones->OwnMaterial().SetMainColor(Lerp(bonesFromColor, bonesToColor, value));
}

void ElectricStrikeSkeletonEffect::OnLateFrame() {
  // With a transition of 0.05 s, a frame of 0.01 s moves the value by 0.2. A duration of zero
  // jumps the whole way instead of dividing by it.
  float step = transitionDuration > 0 ? Clock::Delta() / transitionDuration : 1;
  SetColorValue(MoveTowards(colorValue, targetColorValue, step));
  if (Clock::Now() > nextColorSwitchTimestamp) {
    targetColorValue = 1 - targetColorValue;
    nextColorSwitchTimestamp = Clock::Now() + frequency;
  }
  rig->SyncTransforms(*hero->Syncher()->RenderRig);
}

}  // namespace game
