/*
 * Supplies the light, the camera rig and the timing that the box scenes share. Both components
 * store their starting values in Init, so it must run before anything changes them, and
 * RestoreDefaults returns to the stored ones. Light is one value from -1 to 1, from which lamp,
 * sky and backdrop are blended. Animations mostly run through Studio::Over, which feeds a fraction
 * of time to a function in each frame.
 */
#include "menu/economy/rewards/studio/Studio.h"

#include "engine/graphics/Material.h"
#include "engine/input/Input.h"
#include "engine/input/VirtualInput.h"
#include "engine/world/Clock.h"
#include "menu/shell/MenuManager.h"

namespace game {

REGISTER(PresentBoxLight);
REGISTER(PresentBoxCamera);

void PresentBoxLight::Init() {
  defaultStudioColor = studioBackground->OwnMaterial().MainColor();
  defaultMainLightColor = mainLight->color;
  defaultLightIntensity = mainLight->intensity;
  m_DefaultShade = sky->shade;
  for (const Ref<SpriteRenderer>& shaft : lightSprites) {
    // Kept in the order of lightSprites, since SetLightSpritesAlpha pairs the two lists by index.
    // A second Init would append the alphas again.
    lightSpriteDefaultAlphas.Add(shaft->color.a);
    shaft->GetObject()->SetActive(true);
  }
}

void PresentBoxLight::RestoreDefaults() {
  SetLightValue(0);
  SetLightSpritesAlpha(0);
  SetStudioColor(defaultStudioColor);
}

void PresentBoxLight::SetLightValue(float value) {
  value = std::clamp(value, -1.0f, 1.0f);
  if (std::abs(value - lightValue) <= 0.001f) return;
  lightValue = value;
  bool isBright = value > 0;
  // The sign picks the bright or dark end, and the size says how far to go from the default. With
  // a default intensity of 1 and a dark one of 0.3, a value of -0.5 gives 0.65, and the sky's
  // shade is scaled by the same 0.65.
  float share = std::abs(value);
  mainLight->color = Lerp(defaultMainLightColor, isBright ? brightLightColor : darkLightColor, share);
  mainLight->intensity = Lerp(defaultLightIntensity, isBright ? brightLightIntensity : darkLightIntensity, share);
  sky->shade = m_DefaultShade * (mainLight->intensity / defaultLightIntensity);
  if (!changeBackroundColor) return;
  Color backdrop = Lerp(defaultStudioColor, isBright ? brightStudioColor : darkStudioColor, share);
  studioBackground->OwnMaterial().SetMainColor(backdrop);
}

void PresentBoxLight::SetLightSpritesAlpha(float value) {
  // Starts from the stored alpha, not the current one, so repeated calls don't add up: 0.8 at a
  // value of 0.5 and a strength of 0.5 gives 0.2.
  for (int i = 0; i < lightSprites.Count(); ++i)
    lightSprites[i]->color.a = lightSpriteDefaultAlphas[i] * Clamp01(value) * m_ShaftStrength;
}

void PresentBoxLight::SetLightSpritesColor(Color color) {
  // The strength takes effect at the next SetLightSpritesAlpha; until then each shaft keeps its
  // alpha.
  m_ShaftStrength = color.a;
  for (const Ref<SpriteRenderer>& shaft : lightSprites) shaft->color = Color(color.r, color.g, color.b, shaft->color.a);
}

void PresentBoxLight::SetStudioColor(Color color) {
  // Also becomes the colour that SetLightValue blends from, so the new tint lasts as the light
  // changes.
  defaultStudioColor = color;
  studioBackground->OwnMaterial().SetMainColor(color);
}

// ---- The camera

void PresentBoxCamera::Init() {
  CameraShake = viewCamera->Get<TweenAnimation>();
  DefaultDistance = Distance();
  DefaultViewOrbit = ViewOrbit();
  DefaultViewPosition = ViewPosition();
}

void PresentBoxCamera::RestoreDefaults() {
  SetDistance(DefaultDistance);
  SetViewOrbit(DefaultViewOrbit);
  SetViewPosition(DefaultViewPosition);
}

// The camera sits on the rig's own z axis, so turning the rig circles it around the rig's origin
// at this distance.
void PresentBoxCamera::SetDistance(float value) { viewCamera->GetTransform()->SetLocalPosition(Vector3(0, 0, -value)); }

// ---- For both scenes

void Studio::ShowMenu(bool isShown) {
  // The scenes can also run without a menu.
  if (!MenuManager::HasInstanceCheck()) return;
  MenuManager::Inst()->menuCamera->SetEnabled(isShown);
  MenuManager::Inst()->raycaster->SetEnabled(isShown);
}

bool Studio::WasTapped() {
  auto isDown = [](const Touch& touch) {
    return touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Canceled;
  };
  if (VirtualInput::WentDown("tap")) return true;
  // A finger put down while another rests makes two and doesn't count. The key above is not bound
  // by this.
  return Input::Primary().wentDown && std::ranges::count_if(Input::Touches(), isDown) <= 1;
}

Routine Studio::Over(float seconds, std::function<void(float)> show) {
  // The first call comes at once with 0. A duration of 0 skips the loop, and with it the division,
  // and goes straight to 1.
  for (double start = Clock::Now(); Clock::Now() - start < seconds;) {
    show(float(Clock::Now() - start) / seconds);
    co_await NextFrame();
  }
  // Returns in the same frame, so a caller who wants the final state seen must wait for another
  // one.
  show(1);
}

}  // namespace game
