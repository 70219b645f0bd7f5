/*
 * Hides the hero while the super button is held and energy lasts. Where the hero is active,
 * Control sets isInvisible from the input and spends the energy. Each peer with a display then
 * moves its own m_alpha towards that flag; the alpha gives the state, and the state picks the
 * shader and the signs around the hero. Teammates still see a faint body, opponents only for a
 * while after the hero has hit somebody.
 */
#include "match/powers/invisibility/Invisibility.h"

#include "engine/audio/AudioSource.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/input/VirtualInput.h"
#include "engine/world/Object.h"
#include "match/hero/AimDriver.h"
#include "match/hero/Hero.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/net/InputState.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Players.h"
#include "match/players/Teams.h"
#include "match/powers/PowerTools.h"
#include "match/presentation/afterimages/HeroSnapshotPlayer.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/hud/status/PlayerStatusUI.h"
#include "match/presentation/visuals/FastShadowProjector.h"
#include "match/presentation/visuals/HeroSkinTarget.h"
#include "match/presentation/visuals/PlayerParticles.h"
#include "match/presentation/visuals/PlayerSkinnedMesh.h"

namespace game {

REGISTER(InvisibilityProperties);
REGISTER(Invisibility);

namespace {

void SetOpacity(Material& material, float alpha) {
  Color color = material.MainColor();
  color.a = alpha;
  material.SetMainColor(color);
}

}  // namespace

Routine Invisibility::StartUp() {
  co_await Superpower::StartUp();
  Props = Properties<InvisibilityProperties>();
  EnergyConsumer = std::make_unique<EnergyPerSecondConsumer>(*this);
  if (!IsHeadless) SetUpLook();
  OnReady();
}

void Invisibility::SetUpLook() {
  const HeroComponentReferences& refs = *Hero()->Refs;
  // Kept before any shader is replaced, because OnShaderChanged later puts it back.
  defaultBodyColor = refs.playerSkinnedMesh->BodyMaterial().MainColor();
  refs.statusUI->SetDetailIcon(invisibilityIcon);
  refs.statusUI->detailIcon->SetEnabled(false);
  audioSource = GetInChildren<AudioSource>();
  PowerTools::QuietenUnlessLocal(*audioSource, *Hero());
  trackIsInvisible.OnChanged.Add(this, &Invisibility::OnInvisibleChanged);
  ModeEventsBase::OnPlayerTookDamage->Add(this, &Invisibility::OnPlayerTookDamage);
  SuperCoolEffect::OnStop->Add(this, [this] {  // it has brought all bars back
    if (IsReady && state == InvisibleState::Invisible) ShowSigns();
  });
}

void Invisibility::OnDestroying() {
  Superpower::OnDestroying();
  // Otherwise a hero whose power goes while he is hidden would stay on the list of those that
  // aiming ignores.
  if (Hero() && Hero()->IsActive()) AimDriver::RemoveFromIgnored(Hero().Get());
}

void Invisibility::OnEachFrame() {
  if (!IsReady) return;
  if (Hero()->IsActive()) Control();
  if (IsHeadless) return;
  // Comes after Control, so a change made there is noticed in the same frame, and before the next
  // line, because noticing it clears isPressedAgain.
  trackIsInvisible.Check(isInvisible);
  // Remembers a press made while the hero is fading back in, for OnStateChanged.
  isPressedAgain |= !isInvisible && VirtualInput::WentDown("super");
  // A full fade takes dissolveDuration: at 0.5 s, a frame of 0.1 s moves it by 0.2. The lower
  // bound avoids a division by zero and makes a zero duration practically instant.
  SetAlpha(MoveTowards(m_alpha, isInvisible ? 0.0f : 1.0f, Clock::Delta() / std::max(Props.dissolveDuration, 1e-3f)));
  if (state == InvisibleState::Invisible) UpdateOpacity();
}

// ---- What the host decides

void Invisibility::Control() {
  // Running out of energy ends it just as letting go of the button does.
  bool isWanted = Hero()->Input->Super.State && EnergyConsumer->CanConsume();
  if (isWanted != isInvisible) SetInvisible(isWanted);
  if (isWanted) EnergyConsumer->Consume();
}

void Invisibility::SetInvisible(bool value) {
  isInvisible = value;
  (value ? AimDriver::AddToIgnored : AimDriver::RemoveFromIgnored)(Hero().Get());
  // Becoming visible always turns collecting on again; hiding turns it off only if the properties
  // say so.
  if (!value || Props.disableEnergyCollectionWhenInvisible) Hero()->Status->collectEnergy = !value;
  Ref<ChickenTarget> chickenTarget = Hero()->Get<ChickenTarget>();
  if (!chickenTarget) return;
  // This runs only when the flag changes, so Ignore, set below, is not saved as the default.
  if (value) defaultChickenTargetType = chickenTarget->targetType;
  chickenTarget->targetType = value ? ChickenTarget::TargetType::Ignore : defaultChickenTargetType;
}

// ---- What each peer shows

bool Invisibility::IsInLocalTeam() const {
  uint8_t team = Hero()->Character()->TeamID();
  // Without the test for UNSET, heroes with no team would count as each other's mates.
  return PowerTools::IsLocal(*Hero()) || (team != Team::UNSET && team == Teams::LocalTeam());
}

void Invisibility::ForMaterials(FunctionRef<void(Material&)> change) {
  PlayerSkinnedMesh& mesh = *Hero()->Refs->playerSkinnedMesh;
  change(mesh.BodyMaterial());
  if (Material* clothing = mesh.ClothingMaterial()) change(*clothing);
}

void Invisibility::UpdateOpacity() {
  bool isSpotted = Clock::Now() < spottedUntilTime;
  // An opponent sees nothing unless the hero is spotted; his own team always sees visibleAlpha.
  float shown = isSpotted || IsInLocalTeam() ? visibleAlpha : 0;
  Hero()->Refs->statusUI->detailIcon->SetEnabled(!isSpotted);
  ForMaterials([&](Material& material) {
    float alpha = Lerp(material.MainColor().a, shown, Clock::Share(0.35f));
    SetOpacity(material, alpha);
    Color rim = rimInvisibleColor;
    // The rim fades with the body: at half of visibleAlpha it has half its strength.
    rim.a *= InverseLerp(0, visibleAlpha, alpha);  // else it would give the hero away
    material.SetColor("_RimColor", rim);
  });
}

void Invisibility::SetAlpha(float value) {
  // At rest the alpha doesn't change, so nothing below is done again each frame.
  if (Approximately(value, m_alpha)) return;
  m_alpha = value;
  OnAlphaChanged();
}

void Invisibility::OnAlphaChanged() {
  using enum InvisibleState;
  // The margins take in values near the ends: 0.995 is Idle, 0.5 is Dissolve and 0.005 is
  // Invisible.
  InvisibleState next = m_alpha > 0.99f ? Idle : m_alpha < 0.01f ? Invisible : Dissolve;
  // The state is stored before the shader is set, because OnShaderChanged reads it.
  if (std::exchange(state, next) != next) OnStateChanged();
  if (state == Idle) return SetCurrentShader(nullptr);
  if (state == Invisible)
    return SetCurrentShader(PowerTools::IsLocal(*Hero()) ? characterInvisibleSilhouette : characterInvisible);
  SetCurrentShader(characterDissolve);
  // The curve runs with the hiding, against the alpha: an alpha of 0.25 reads it at 0.75.
  ForMaterials(
      [this](Material& material) { material.SetFloat("_DissolveValue", dissolveCurve.Evaluate(1 - m_alpha)); });
}

void Invisibility::OnStateChanged() {
  // Back in full view the button is released, unless it was pressed anew during the fade, since
  // that press asks for the next use.
  if (state == InvisibleState::Idle && !isPressedAgain) PowerTools::ReleaseSuperButton(*Hero());
  Hero()->Get<HeroSkinTarget>()->RefreshVisability();
  ShowSigns();
}

// All but the body that tells where the hero is.
void Invisibility::ShowSigns() {
  const HeroComponentReferences& refs = *Hero()->Refs;
  bool isGone = state == InvisibleState::Invisible;
  if (refs.snapshotPlayer) refs.snapshotPlayer->disabled = isGone;
  refs.statusUI->detailIcon->SetEnabled(isGone);
  bool isHidden = isGone && !IsInLocalTeam();
  refs.particles->SetDisabled(isHidden);
  refs.shadow->SetEnabled(!isHidden);
  // The bar stays off during the effect even for a visible hero.
  refs.statusCanvas->SetEnabled(!isHidden && !SuperCoolEffect::IsPlayingNow());
}

void Invisibility::SetCurrentShader(const Ref<Shader>& shader) {
  // SetAlpha leads here on each frame of a fade. Without this test each one would reset the
  // opacity and set the textures again.
  if (shader == m_currentShader) return;
  m_currentShader = shader;
  Hero()->Refs->playerSkinnedMesh->OverrideBodyShader(shader);
  Hero()->Refs->playerSkinnedMesh->OverrideClothingShader(shader);
  OnShaderChanged();
}

void Invisibility::OnShaderChanged() {
  bool isGone = state == InvisibleState::Invisible;
  Hero()->Refs->playerSkinnedMesh->BodyMaterial().SetMainColor(isGone ? Color::White() : defaultBodyColor);
  ForMaterials([&](Material& material) {
    // Starts from nothing when hidden, and UpdateOpacity then raises it for those who may see the
    // hero. This also overrides the alpha of the body colour set above.
    SetOpacity(material, isGone ? 0 : 1);
    if (isGone) {
      material.SetFloat("_RimMinVert", rimInvisible.min);
      // With no shader set the hero is back to normal, and the dissolve textures aren't needed.
      material.SetFloat("_RimMaxVert", rimInvisible.max);
    } else if (m_currentShader) {
      material.SetTexture("_DissolveMap", dissolveMap);
      material.SetTexture("_DissolveGradientTexture", dissolveRamp);
      material.SetFloat("_DissolveGradientWidth", 0.15f);
    }
  });
}

void Invisibility::OnInvisibleChanged(bool value) {
  isPressedAgain = false;
  PowerTools::PlayAtBreast(*audioSource, value ? invisibleInSfx : invisibleOutSfx, *Hero());
}

void Invisibility::OnPlayerTookDamage(const Hit& hit) {
  // It is the hero's own hit on somebody that gives him away, not one he takes. Each further hit
  // starts the time anew, and UpdateOpacity reads it.
  if (IsReady && Hero() == HeroOf(hit.attacker)) spottedUntilTime = Clock::Now() + Props.spottedDuration;
}

}  // namespace game
