/*
 * Hangs one piece of a skin on a bone of the model that wears it, and takes it back afterwards.
 * SetUp picks the preset for the target's id, moves the piece under its anchor bone, lets the
 * preset place it there and has the worn look checked. Dismantle returns it to its skin, or to no
 * parent when it has none.
 */
#include "match/hero/rig/SkinElement.h"

#include "engine/world/Object.h"
#include "match/hero/Constants.h"
#include "match/hero/rig/IWornLook.h"
#include "match/hero/rig/Skin.h"

namespace game {

REGISTER(AnchoringPreset);
REGISTER(SkinElement);

using namespace Constants::HeroParts;

const List<Text> SkinElement::AnchorBones = {HEAD_BONE,   BREAST_BONE,    MIDDLE_BONE,    BELLY_BONE,
                                             PELVIS_BONE, LEFT_HAND_BONE, RIGHT_HAND_BONE};

void AnchoringPreset::ApplyTo(Transform& transform) const {
  transform.SetLocalPosition(localPosition);
  transform.SetLocalEulerAngles(localRotation);
  transform.SetLocalScale(localScale);
}

void AnchoringPreset::CopyFrom(const Transform& transform) {
  localPosition = transform.LocalPosition();
  localRotation = transform.LocalEulerAngles();
  localScale = transform.LocalScale();
}

Ref<Renderer> SkinElement::Renderer() {
  if (!m_renderer) m_renderer = GetInChildren<engine::Renderer>();
  return m_renderer;
}

const AnchoringPreset* SkinElement::PresetFor(const Text& targetId) const {
  auto isFor = [&](const Text& id) {
    return presets.Find([&](const AnchoringPreset& preset) { return preset.targetId == id; });
  };
  const AnchoringPreset* own = isFor(targetId);
  // A preset made for this very id wins, wherever it stands in the list.
  return own ? own : isFor("");
}

void SkinElement::SetUp(SkinTarget* target) {
  const AnchoringPreset* preset = PresetFor(target->id);
  // Leaves before anything is moved, so a piece without a preset keeps its former parent.
  if (!preset) return Log::Error("The skin preset is not found for " + (skin ? skin->id : Text()) + " : " + target->id);
  GetTransform()->SetParent(target->Get(anchorBone).Get());
  // Must follow SetParent: these local values count from the bone, not from the former parent.
  preset->ApplyTo(*GetTransform());
  if (!look) look = GetInChildren<IWornLook>();
  if (look) look->Check();
}

void SkinElement::Dismantle() { GetTransform()->SetParent(skin ? skin->GetTransform() : nullptr); }

}  // namespace game
