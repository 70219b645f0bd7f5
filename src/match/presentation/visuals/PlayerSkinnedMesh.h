/*
 * Declares the component through which other code reaches a hero's materials, outline, emission
 * and shader overrides. Listener callbacks and the frame hooks feed the same materials as the
 * public setters. Wanted width, emission and override flags are kept in fields, while sketch and
 * outline colour are read back from the body material.
 */
#pragma once

#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/motion/Tween.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "match/hero/NetworkPlayerEventTrigger.h"

namespace game {

// A hero's drawn body: it flashes when hurt, wears its side's colour, and the local player's one shows through scenery.
class PlayerSkinnedMesh : public Component, public IHealthChangeListener, public ITeamChangeListener {
  DESCRIBED(PlayerSkinnedMesh, Component)

 public:
  static constexpr PropertyId EMISSION_ID = "_Emission", SILHOUETTE_ID = "_SilhouetteColor",
                              OUTLINE_COLOR_ID = "_OutlineColorVertex", OUTLINE_WIDTH_ID = "_OutlineWidth";
  static constexpr Color silhouetteColor{0, 0, 0, 0.5f}, silhouetteEmissionColor{1, 1, 1, 1};

  // Carries the new state, and is raised after the shaders have been swapped.
  Event<bool> OnUseSilhouetteShaderChanged;
  bool UseSilhouetteShader() const { return m_UseSilhouetteShader; }  // scenery hides the local player's hero

  SkinnedMeshRenderer& Renderer() { return *rend; }
  // Needs a valid bodyIdx, so OnMaterialsChanged must have found a body material first. Clothing
  // is optional and gives null instead.
  Material& BodyMaterial() { return rend->OwnMaterial(bodyIdx); }
  bool HasClothing() const { return clothingIdx >= 0; }
  Material* ClothingMaterial() { return HasClothing() ? &rend->OwnMaterial(clothingIdx) : nullptr; }
  void OnMaterialsChanged();  // for whoever replaces the renderer's materials

  // The keyword on the material is the only record of this state, so a replaced body material
  // brings its own.
  bool UseSketch() { return BodyMaterial().IsKeywordOn("TCP2_SKETCH"); }
  void SetUseSketch(bool on) { BodyMaterial().SetKeyword("TCP2_SKETCH", on); }
  Color OutlineColor() { return BodyMaterial().GetColor(OUTLINE_COLOR_ID); }
  void SetOutlineColor(Color color);
  // The width last asked for, without the 0.5 that sketch adds when drawing.
  float OutlineWidth() const { return outlineWidth; }  // the kill cam adds to it
  void SetOutlineWidth(float width);
  Color GetEmissionColor() const { return m_EmissionColor; }
  void SetEmissionColor(Color color);
  void Flash() { damageReceivedTween.Restart(); }  // as when it is hurt
  // Until it is called with none.
  void OverrideBodyShader(const Ref<Shader>& shader);
  void OverrideClothingShader(const Ref<Shader>& shader);

  void OnHealthChanded(uint16_t health, int delta) override;
  void OnTeamChanged(uint8_t teamId) override;

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;

 private:
  Routine SetUp();
  bool IsLocal();
  void RefreshShader();
  void SetSilhouetteColor(Color color);
  void CheckWhetherHidden();
  void OnSuperCoolChanged();

  FIELD(characterDefault, Ref<Shader>);
  FIELD(characterSilhouette, Ref<Shader>);
  FIELD(clothingDefault, Ref<Shader>);
  FIELD(clothingSilhouette, Ref<Shader>);
  // Division by 255 brings the channels into 0 to 1: 44 becomes about 0.17.
  FIELD(blueTeamColor, Color) = Color(44, 111, 168, 255) / 255;
  FIELD(redTeamColor, Color) = Color(224, 93, 88, 255) / 255;

  Ref<NetworkPlayerEventTrigger> trigger;
  Ref<SkinnedMeshRenderer> rend;
  int bodyIdx = -1, clothingIdx = -1;
  // While one is set, RefreshShader leaves that material's shader alone, even when the hero goes
  // behind scenery.
  bool isBodyShaderOverriden = false, isClothingShaderOverriden = false;
  bool m_UseSilhouetteShader = false;
  float outlineWidth = 1;
  Color m_EmissionColor = Color::Black();
  // Stays white for other players' heroes; SetUp replaces it for the local one.
  Color damageEmissionColor = Color::White();
  Tween damageReceivedTween;
};

}  // namespace game
