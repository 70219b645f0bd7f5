/*
 * Keeps the replay on a hero's drawn bones all frame long. During slow motion SetOverride hands
 * the syncher a bare clone to move; OnLateFrame records the clone's poses and interpolates them
 * onto the drawn bones. At the end the syncher gets the render rig back.
 */
#include "match/presentation/slowmotion/SlowMotionHeroEffect.h"

#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/sync/NetworkTransform.h"
#include "match/presentation/BareBones.h"

namespace game {

REGISTER(HeroClonedBodyRig);
REGISTER(SlowMotionHeroEffect);

HeroClonedBodyRig* HeroClonedBodyRig::Create(Hero* hero) {
  const HeroRig& original = *hero->Syncher()->RenderRig;
  // The clone shares the original's parent, so local poses mean the same on both.
  Object* root = NewObject("rig_clone", original.bonesRoot->Parent());
  CopyBareBones(original, root->GetTransform());
  auto* rig = root->AddComponent<HeroClonedBodyRig>();
  rig->hero = hero;
  rig->clone = std::make_unique<HeroRig>(root->GetTransform());
  return rig;
}

void HeroClonedBodyRig::SetOverride(bool value) {
  if (std::exchange(m_override, value) == value) return;
  HeroTransformSyncher& syncher = *hero->Syncher();
  (value ? clone : syncher.RenderRig)->Replace(syncher);
}

// One for each bone, and the last for their root.
void SlowMotionHeroEffect::FindTargets() {
  Ref<Hero> hero = GetInParents<Hero>();
  Clone = HeroClonedBodyRig::Create(hero.Get());
  targets.Clear();
  // OnLateFrame pairs by index: these must be the kBoneCount bones in the order of HeroRig::All,
  // with the root right after them.
  for (const auto& bone : hero->Syncher()->netTrans->targets) targets.Add(SlowMotionTarget::Create(*bone));
  SlowMotionTarget root;
  root.trans = hero->Syncher()->RenderRig->bonesRoot;
  root.trackRotation = false;
  root.trackScale = true;
  targets.Add(root);
  for (SlowMotionTarget& target : targets) target.frameIntervalOnDecay = frameIntervalOnDecay;
}

void SlowMotionHeroEffect::OnSlowMoStart() {
  // Done before the event is raised, so listeners find the clone already in use.
  Clone->SetOverride(true);
  SlowMotionEffect::OnSlowMoStart();
}

void SlowMotionHeroEffect::OnSlowMoEnd() {
  Clone->SetOverride(false);
  SlowMotionEffect::OnSlowMoEnd();
}

void SlowMotionHeroEffect::OnLateFrame() {
  if (!InSlowMo()) return;
  const HeroRig& live = *Clone->clone;
  for (int i = 0; i < HeroRig::kBoneCount; ++i) targets[i].AddSnapshot(*live.All[size_t(i)], Clock::Now(), State());
  targets[HeroRig::kBoneCount].AddSnapshot(*live.bonesRoot, Clock::Now(), State());
  Interpolate();
}

void SlowMotionHeroEffect::OnDestroying() {
  SlowMotionEffect::OnDestroying();
  // The clone hangs beside the bones on an object of its own. There is none if OnCreate ended
  // before FindTargets.
  if (Clone) Destroy(Ref(Clone->GetObject()));
}

}  // namespace game
