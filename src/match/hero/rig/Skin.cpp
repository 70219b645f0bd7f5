/*
 * Puts a skin and its elements on a target and takes them off again. Spawn clones prefabs and sets
 * them up, Dismantle cuts the ties to the target, and Destroy does the same before it removes the
 * objects.
 */
#include "match/hero/rig/Skin.h"

#include "engine/world/Object.h"
#include "foundation/core/Prefabs.h"

namespace game {

REGISTER(Skin);

void Skin::Spawn(SkinTarget* target, const List<Text>& skinIds) {
  for (const Text& id : skinIds) {
    // An unknown id costs a warning and the others go on; an id listed twice gives two clones.
    if (Ref<Skin> skin = Prefabs::GetSkin<Skin>(id))
      Clone(skin)->SetUp(target);
    else
      Log::Warning("There is no skin " + id);
  }
}

void Skin::SetUp(SkinTarget* target) {
  target->Apply(this);
  Target = target;
  GetTransform()->SetParent(target->GetTransform());
  for (const Ref<SkinElement>& element : elements) element->SetUp(target);
  // Raised last, so that listeners find Target set and the elements set up.
  OnSetUp->RaiseGuarded(this);
}

void Skin::Dismantle() {
  for (const Ref<SkinElement>& element : elements)
    if (element) element->Dismantle();
  if (Target) Target->Remove(this);
  // Cleared so that another Dismantle, such as the one in Destroy, doesn't remove the skin from
  // the target twice.
  Target = nullptr;
  GetTransform()->SetParent(nullptr);
}

void Skin::Destroy() {
  Dismantle();
  for (const Ref<SkinElement>& element : elements)
    if (element) engine::Destroy(Ref(element->GetObject()));
  engine::Destroy(Ref(GetObject()));
}

void Skin::SetVisibility(bool visible) {
  for (const Ref<SkinElement>& element : elements)
    if (element && element->Renderer()) element->Renderer()->SetEnabled(visible);
}

SkinArea Skin::CoveredAreas() const {
  SkinArea areas = SkinArea::None;
  for (const Ref<SkinElement>& element : elements) {
    if (element)
      areas = areas | element->coveredAreas;
    else
      Log::Error("Element is null " + Name());
  }
  return areas;
}

}  // namespace game
