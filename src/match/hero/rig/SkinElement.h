#pragma once

#include "engine/base/Vector3.h"
#include "engine/graphics/Renderer.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "match/hero/rig/SkinArea.h"

namespace game {

class Skin;
class SkinTarget;
struct IWornLook;

// Where a piece sits on its bone.
struct AnchoringPreset {
  DESCRIBED(AnchoringPreset)
  FIELD(targetId, Text) = "";  // a hero's id; empty: on all others
  FIELD(localPosition, Vector3);
  FIELD(localRotation, Vector3);  // in degrees
  FIELD(localScale, Vector3) = Vector3(1);

  void ApplyTo(Transform& transform) const;
  void CopyFrom(const Transform& transform);
};

// One piece of a skin.
class SkinElement : public Component {
  DESCRIBED(SkinElement, Component)

 public:
  static const List<Text> AnchorBones;

  FIELD(skin, Ref<Skin>);
  FIELD(coveredAreas, SkinArea) = SkinArea::Head;
  FIELD(anchorBone, Text) = "head_bone";
  FIELD(presets, List<AnchoringPreset>);

  Ref<engine::Renderer> Renderer();
  const AnchoringPreset* PresetFor(const Text& targetId) const;  // its own, else the one for all, else null
  void SetUp(SkinTarget* target);
  void Dismantle();

 private:
  Ref<engine::Renderer> m_renderer;
  Ref<IWornLook> look;
};

}  // namespace game
