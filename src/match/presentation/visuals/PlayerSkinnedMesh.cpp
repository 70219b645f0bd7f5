/*
 * Keeps one hero's materials in step with play by writing shaders, colours and outline width into
 * the renderer's body and clothing materials. OnCreate finds the two materials and subscribes to
 * health, team and effect events. SetUp waits for the hero's record and then builds the damage
 * flash. For the local player, a ray towards the camera decides between normal and silhouette
 * shaders. The two material indexes are shared by nearly everything here, so they must match the
 * renderer's current materials.
 */
#include "match/presentation/visuals/PlayerSkinnedMesh.h"

#include "engine/graphics/Camera.h"
#include "engine/physics/Physics.h"
#include "foundation/time/EveryFrames.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/net/Headless.h"
#include "match/players/NetworkCharacter.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/visuals/LocalTeamColorManager.h"

namespace game {

REGISTER(PlayerSkinnedMesh);

bool PlayerSkinnedMesh::IsLocal() { return trigger && trigger->Target()->IsControlledLocally(); }

void PlayerSkinnedMesh::OnCreate() {
  if (EndsOnHeadless(this)) return;
  trigger = GetInParents<NetworkPlayerEventTrigger>();
  rend = Get<SkinnedMeshRenderer>();
  // Must come before SetUseSketch and the width read below, as both reach the body material
  // through its index.
  OnMaterialsChanged();
  if (trigger) {
    trigger->HealthChangeListeners.Add(this);
    trigger->TeamChangeListeners.Add(this);
  }
  SetUseSketch(false);
  outlineWidth = BodyMaterial().GetFloat(OUTLINE_WIDTH_ID);
  SuperCoolEffect::OnPlay->Add(this, &PlayerSkinnedMesh::OnSuperCoolChanged);
  SuperCoolEffect::OnStop->Add(this, &PlayerSkinnedMesh::OnSuperCoolChanged);
}

void PlayerSkinnedMesh::OnFirstFrame() {
  RefreshShader();
  Start(SetUp());
}

// Whose hero it is shows only when its record is there.
Routine PlayerSkinnedMesh::SetUp() {
  if (trigger) co_await Until([this] { return trigger->Hero()->IsReady(); });
  // Repeated after OnFirstFrame because IsLocal may only now be true, and RefreshShader writes the
  // silhouette colour only then.
  RefreshShader();
  if (IsLocal()) damageEmissionColor = Color(255, 40, 40);
  auto to = [this](Color color) {
    return Tweens::Value(this, &PlayerSkinnedMesh::GetEmissionColor, &PlayerSkinnedMesh::SetEmissionColor, color, 0.03f)
        .Ease(Ease::Linear);
  };
  // Reads damageEmissionColor now, so the local player's colour has to be set before. One flash
  // takes 0.03 + 0.15 + 0.03 = 0.21 s.
  damageReceivedTween =
      Tweens::Sequence(this).Append(to(damageEmissionColor)).Interval(0.15f).Append(to(Color::Black()));
}

void PlayerSkinnedMesh::OnMaterialsChanged() {
  bodyIdx = clothingIdx = -1;
  const List<Ref<Material>>& materials = rend->Materials();
  // Whatever isn't clothing counts as the body, and the last match wins. A body shader followed by
  // a clothing one gives bodyIdx 0 and clothingIdx 1.
  for (int i = 0; i < materials.Count(); ++i)
    (materials[i]->shader->Name().ToLower().Contains("clothing") ? clothingIdx : bodyIdx) = i;
}

void PlayerSkinnedMesh::SetOutlineColor(Color color) {
  BodyMaterial().SetColor(OUTLINE_COLOR_ID, color);
  if (Material* clothing = ClothingMaterial()) clothing->SetColor(OUTLINE_COLOR_ID, color);
}

void PlayerSkinnedMesh::SetOutlineWidth(float width) {
  // Stores the width without the sketch's extra, so writing it again never adds up: 1 is drawn as
  // 1.5 with sketch and as 1 without.
  outlineWidth = width;
  if (UseSketch()) width += 0.5f;
  BodyMaterial().SetFloat(OUTLINE_WIDTH_ID, width);
  if (Material* clothing = ClothingMaterial()) clothing->SetFloat(OUTLINE_WIDTH_ID, width);
}

void PlayerSkinnedMesh::SetEmissionColor(Color color) {
  m_EmissionColor = color;
  BodyMaterial().SetColor(EMISSION_ID, color);
  if (!IsLocal()) return;
  // The red channel tells how far the flash has gone: half of the damage colour's red gives 0.5.
  // The test for 0 avoids a division by zero.
  float flash = damageEmissionColor.r == 0 ? 0 : Clamp01(color.r / damageEmissionColor.r);
  SetSilhouetteColor(Lerp(silhouetteColor, silhouetteEmissionColor, flash));
}

void PlayerSkinnedMesh::SetSilhouetteColor(Color color) {
  for (int i = 0; i < rend->Materials().Count(); ++i) rend->OwnMaterial(i).SetColor(SILHOUETTE_ID, color);
}

void PlayerSkinnedMesh::OverrideBodyShader(const Ref<Shader>& shader) {
  // Has to change before RefreshShader, which skips an overridden body.
  isBodyShaderOverriden = bool(shader);
  if (shader)
    BodyMaterial().shader = shader;
  else
    RefreshShader();
}

void PlayerSkinnedMesh::OverrideClothingShader(const Ref<Shader>& shader) {
  isClothingShaderOverriden = bool(shader);
  if (!shader)
    RefreshShader();
  else if (Material* clothing = ClothingMaterial())
    clothing->shader = shader;
}

void PlayerSkinnedMesh::RefreshShader() {
  if (!isBodyShaderOverriden) BodyMaterial().shader = m_UseSilhouetteShader ? characterSilhouette : characterDefault;
  if (Material* clothing = ClothingMaterial(); clothing && !isClothingShaderOverriden)
    clothing->shader = m_UseSilhouetteShader ? clothingSilhouette : clothingDefault;
  if (IsLocal()) SetSilhouetteColor(silhouetteColor);
}

void PlayerSkinnedMesh::OnEachFrame() {
  // IsLocal also guarantees the trigger that CheckWhetherHidden uses without a test.
  if (EveryFrames(5) && IsLocal()) CheckWhetherHidden();
}

void PlayerSkinnedMesh::CheckWhetherHidden() {
  Ref<Camera> camera = Camera::MainOrAny();
  if (!camera) return;
  Vector3 breast = trigger->Hero()->BreastPosition();
  Vector3 way = camera->GetTransform()->Position() - breast;
  // The ray ends at the camera, so scenery behind the camera doesn't count as hiding the hero.
  bool isHidden = Physics::Ray(breast, way, Length(way), Constants::Layers->ENVIRONMENT_SHIFTED);
  // Shaders are swapped and listeners told only when the state changes, not at each check.
  if (isHidden == m_UseSilhouetteShader) return;
  m_UseSilhouetteShader = isHidden;
  RefreshShader();
  OnUseSilhouetteShaderChanged.RaiseGuarded(isHidden);
}

void PlayerSkinnedMesh::OnHealthChanded(uint16_t, int delta) {
  if (delta < 0) Flash();
}

void PlayerSkinnedMesh::OnTeamChanged(uint8_t teamId) {
  if (Material* clothing = ClothingMaterial())
    clothing->SetMainColor(LocalTeamColorManager::IsBlue(teamId) ? blueTeamColor : redTeamColor);
}

void PlayerSkinnedMesh::OnSuperCoolChanged() {
  SetUseSketch(SuperCoolEffect::IsPlayingNow());
  SetOutlineWidth(outlineWidth);
}

}  // namespace game
