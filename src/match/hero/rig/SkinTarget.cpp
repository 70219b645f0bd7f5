/*
 * Keeps the list of skins that a model wears and settles which of them must go when another is put
 * on. SetUp gathers the bones named in SkinElement::AnchorBones, and Get hands them out by name.
 * Apply ends the skins in conflict before it adds the new one; the other methods choose worn skins
 * by area.
 */
#include "match/hero/rig/SkinTarget.h"

#include "engine/world/Object.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/rig/Skin.h"
#include "models/GD.h"

namespace game {

REGISTER(SkinTarget);

void SkinTarget::SetUp() {
  anchors = Tools::FilterComponents(GetAllInChildren<Transform>(), SkinElement::AnchorBones);
  // A name that is no hero's leaves the id as it was.
  if (PossibleIds().Contains(Name())) id = Name();
}

Ref<Transform> SkinTarget::Get(const Text& anchorName) const {
  // Null entries are passed over; an unknown bone gives null.
  const Ref<Transform>* found =
      anchors.Find([&](const auto& anchor) { return anchor && anchor->Name() == anchorName; });
  return found ? *found : nullptr;
}

void SkinTarget::Apply(Skin* skin) {
  // Walks a copy, so Applied may shrink through Remove meanwhile.
  for (const Ref<Skin>& worn : List(Applied)) {
    bool givesWay = worn->destroyWhenOverriden || skin->destroyWhenOverriden;
    // The same id is replaced whatever it covers; otherwise one of the two must be marked
    // destroyWhenOverriden and the areas must match.
    if (worn->id == skin->id || (givesWay && IsFlagSet(worn->CoveredAreas(), skin->CoveredAreas()))) worn->Destroy();
  }
  Applied.Add(skin);
}

void SkinTarget::Remove(Skin* skin) { Applied.Remove(skin); }

void SkinTarget::Destroy(SkinArea areas) {
  for (const Ref<Skin>& worn : List(Applied))
    if (IsFlagSet(worn->CoveredAreas(), areas)) worn->Destroy();
}

void SkinTarget::DestroyAll() {
  for (const Ref<Skin>& worn : List(Applied)) worn->Destroy();
}

void SkinTarget::SetVisability(SkinArea areas, bool visible) {
  for (const Ref<Skin>& worn : Applied)
    if (IsFlagSet(worn->CoveredAreas(), areas)) worn->SetVisibility(visible);
}

List<Text> SkinTarget::AppliedIds() const {
  auto ids = List<Text>::Empty();
  for (const Ref<Skin>& worn : Applied) ids.Add(worn->id);
  return ids;
}

const List<Text>& SkinTarget::PossibleIds() { return GD::IDs::HERO_IDS; }

}  // namespace game
