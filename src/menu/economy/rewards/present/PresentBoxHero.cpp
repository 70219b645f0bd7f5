/*
 * Presents the hero who was in the box. Prepeare creates him hidden; Reveal then runs one routine
 * that shows him glowing, darkens him to a silhouette while the camera draws back, waits for a
 * tap, gives him his colours and offers the buttons. His materials are sorted once into m_Body and
 * m_Clothing, and the later steps paint through these two. Light, camera and canvas are driven
 * through the scene, and either button ends it.
 */
#include "menu/economy/rewards/present/PresentBoxHero.h"

#include "engine/input/Input.h"
#include "engine/world/Clock.h"
#include "foundation/time/TaskMaster.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/economy/rewards/present/PresentBoxScene.h"
#include "menu/shell/MenuManager.h"
#include "models/SharedCatalog.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "ui/core/UIAutonomeElement.h"
#include "ui/core/UIButton.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/LocalizedText.h"
#include "ui/widgets/UIVibration.h"

namespace game {

REGISTER(PresentBoxHero);

namespace {

constexpr const char* kEmission = "_Emission";
const Color kBlack(0, 0, 0, 1);
constexpr float kFar = 4, kNear = 2.2f;                   // m from the camera: as a shadow, and as himself
constexpr float kFarHeight = 0.65f, kNearHeight = 0.75f;  // of what it looks at
constexpr float kSwing = 20;                              // degrees
constexpr double kUntilHint = 1.5;                        // s

Shared<InventoryHero> FindHero(const Text& id) { return TesselManager::Inst()->Inventory->Heroes.Find(id); }
Vector3 AtHeight(Vector3 point, float height) { return Vector3(point.x, height, point.z); }

void Offer(UIButton& button, LocalizedTextMesh& label, const LocalizedKey& key, const Callback<>& action) {
  label.SetKey(key);
  // Without this the button would also run the action of an earlier offer.
  button.onClickKadraEvent.Clear();
  button.onClickKadraEvent.Add(action);
  button.GetObject()->SetActive(true);
}

}  // namespace

void PresentBoxHero::Paint::Set(Color color) const {
  // Lets callers paint a body or clothing that FindPaints did not find.
  if (material) material->SetMainColor(color);
}

void PresentBoxHero::Init() { scene = GetInParents<PresentBoxScene>(); }

void PresentBoxHero::Prepeare(const Text& id) {
  heroId = id;
  // The old routine paints the old hero's materials, so it is stopped before he is destroyed.
  Stop(coroutine);
  Destroy();  // one who stayed might have black for his own colour
  Create(id);
  SetVisibility(false);
}

void PresentBoxHero::Reveal() {
  Stop(coroutine);
  coroutine = Start(RevealCoroutine());
}

Routine PresentBoxHero::RevealCoroutine() {
  WriteName();
  // His own colours must be stored before the first paint below overwrites them, and he is shown
  // only once he glows.
  FindPaints();
  m_Body.Set(kBlack);
  Glow(1);
  SetVisibility(true);
  // Longer than the 0.25 s of the lid's flight, which also drives the light. Darken therefore
  // starts from the full brightness that the flight ends with.
  co_await Seconds(0.4);
  co_await Darken();
  co_await AwaitTap();
  // The name appears while Colorize is already running, 0.2 s into its 0.75 s.
  TaskMaster::AddDelayed({this, [this] { scene->Canvas->topLeft->Show(); }}, 0.2);
  UIVibration::Vibrate(HapticPreset::LightImpact);
  scene->OnColored();
  co_await Colorize();
  co_await OfferButtons();
}

void PresentBoxHero::WriteName() {
  Rarity rarity = SharedCatalog::GetRarity(heroId);
  // Whatever is not legendary, epic or rare is called common, just as SetRarity picks the label's
  // background.
  const LocalizedKey& grade = rarity == Rarity::Legendary ? legendaryKey
                              : rarity == Rarity::Epic    ? epicKey
                              : rarity == Rarity::Rare    ? rareKey
                                                          : commonKey;
  PresentBoxCanvas& canvas = *scene->Canvas;
  canvas.SetRarity(rarity);
  canvas.topLeftLabel->SetTextValue(unlockedKey.Value() + ": " + grade.Value());
  if (Shared<InventoryHero> hero = FindHero(heroId); hero && hero->Properties())
    canvas.topLeftTitle->SetKey(hero->Properties()->displayName);
}

// Sorts the materials by whether they have an emission colour: those that do are body, the others
// clothing. Of several slots of one kind the last is kept, and without a mesh both paints stay
// empty.
void PresentBoxHero::FindPaints() {
  m_Body = m_Clothing = {};
  for (int slot = 0; SkinnedMesh() && slot < SkinnedMesh()->Materials().Count(); ++slot) {
    Material& material = SkinnedMesh()->OwnMaterial(slot);
    (material.Has(kEmission) ? m_Body : m_Clothing) = {&material, material.MainColor()};
  }
}

// The body's main colour is black by now, so its emission alone makes it glow, while the clothing
// is simply painted grey. At 0 both are black, which is the silhouette.
void PresentBoxHero::Glow(float brightness) {
  Color grey(brightness, brightness, brightness, 1);
  m_Clothing.Set(grey);
  if (m_Body.material) m_Body.material->SetColor(kEmission, grey);
}

Routine PresentBoxHero::Darken() {
  PresentBoxCamera& camera = *scene->Camera;
  float light = scene->Light->LightValue();
  Vector3 orbit = camera.DefaultViewOrbit, goal = AtHeight(camera.DefaultViewPosition, kFarHeight);
  co_await Studio::Over(1.6f, [&](float t) {
    float g = Evaluate(Ease::InOutCubic, t);
    Glow(1 - g);
    // Goes from the brightness found at the start down to -1; from 1, it passes 0 at the middle of
    // the easing.
    scene->Light->SetLightValue(Lerp(light, -1.0f, g));
    scene->Light->SetLightSpritesAlpha(g);
    camera.SetDistance(Lerp(camera.DefaultDistance, kFar, g));
    camera.SetViewOrbit(Vector3(orbit.x * (1 - g), orbit.y, orbit.z));
    // Moves on from wherever the camera stands in this frame, not from a fixed start, so the steps
    // build on each other.
    camera.SetViewPosition(Lerp(camera.ViewPosition(), goal, Clock::Share(g)));
  });
}

Routine PresentBoxHero::AwaitTap() {
  // A finger that is already on the screen ends the wait, too, so no new tap is needed. The hint
  // comes only after kUntilHint.
  for (double start = Clock::Now(); Input::Touches().empty() && !Studio::WasTapped();) {
    if (Clock::Now() - start > kUntilHint) scene->Canvas->ShowTapHint(true);
    co_await NextFrame();
  }
  scene->Canvas->ShowTapHint(false);
}

// Takes over where Darken ended: black paint, light at -1, distance kFar and no tilt. The camera's
// position is read afresh, so the move starts without a jump.
Routine PresentBoxHero::Colorize() {
  PresentBoxCamera& camera = *scene->Camera;
  Vector3 orbit = camera.DefaultViewOrbit, from = camera.ViewPosition();
  co_await Studio::Over(0.75f, [&](float t) {
    float h = Evaluate(Ease::InOutCubic, t);
    // The last call sets the stored colour itself, free of rounding from the blend.
    for (const Paint* paint : {&m_Body, &m_Clothing}) paint->Set(t < 1 ? Lerp(kBlack, paint->own, h) : paint->own);
    // Runs from -1 to 0.2, so he ends in slightly more than the normal light; halfway it is -0.4.
    scene->Light->SetLightValue(1.2f * h - 1);
    scene->Light->SetLightSpritesAlpha(1 - h);
    camera.SetDistance(Lerp(kFar, kNear, h));
    camera.SetViewOrbit(Vector3(0, orbit.y - kSwing * h, orbit.z));
    camera.SetViewPosition(Lerp(from, AtHeight(camera.DefaultViewPosition, kNearHeight), h));
  });
}

Routine PresentBoxHero::OfferButtons() {
  PresentBoxCanvas& canvas = *scene->Canvas;
  co_await Seconds(0.5);
  Offer(*canvas.bottomMidButton, *canvas.bottomMidButtonLabel, LoKeys::Select, {this, &PresentBoxHero::Select});
  // Ok follows two seconds after Select, so for that time selecting him is the only choice on
  // offer.
  co_await Seconds(2);
  Offer(*canvas.bottomRightButton, *canvas.bottomRightButtonLabel, LoKeys::Ok, {this, [this] { scene->Finish(); }});
}

// The hero is the player's only when the presentation ends; what its callback shows finds him selected.
void PresentBoxHero::Select() {
  // The id and the earlier callback are copied into the new one because Finish destroys the scene,
  // and this hero with it. Without a menu or a current reward nobody is selected, and the scene
  // just ends.
  if (auto reward = MenuManager::HasInstanceCheck() ? MenuManager::Inst()->rewardManager->Current : nullptr)
    reward->callback = [id = heroId, then = reward->callback] {
      LocalPlayerInfo::SetSelectedCharacter(FindHero(id));
      then();
    };
  scene->Finish();
}

}  // namespace game
