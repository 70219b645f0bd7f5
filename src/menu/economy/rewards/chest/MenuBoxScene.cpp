/*
 * Plays the opening of a chest in a scene of its own. Animate clones the scene, Init picks the
 * model for the chest and starts its animator, and from there a chain of routines drops the box,
 * waits for a tap, bursts it open and lets it shine. The animator works on the scene's light,
 * camera, burst and confetti, so it needs its Init before Animate. The scene's Finish is the
 * common end, for a missing model too.
 */
#include "menu/economy/rewards/chest/MenuBoxScene.h"

#include "engine/world/Clock.h"
#include "foundation/core/Prefabs.h"
#include "models/SharedCatalog.h"
#include "ui/localization/LocalizedText.h"
#include "ui/widgets/UIVibration.h"

namespace game {

REGISTER(MenuBoxAnimator);
REGISTER(MenuBoxScene);

void MenuBoxScene::Animate(const Text& boxId, const Callback<>& onFinishedCallback) {
  // One scene at a time; the callback of a refused call is not run.
  if (HasInstanceCheck()) return Log::Error("Error, there is already a MenuBoxScene instance created");
  Clone(Prefabs::Need<MenuBoxScene>("Prefabs/MenuScenes/MenuBoxScene"))->Init(boxId, onFinishedCallback);
}

void MenuBoxScene::Init(const Text& boxId, const Callback<>& callback) {
  InitStudio();
  // Stored before the search, since the branch for a missing model also ends in Finish.
  onFinishedCallback = callback;
  // Takes the first model whose resource path contains the id, so an id that is part of another
  // one depends on the order of boxPrefabs.
  auto model = std::ranges::find_if(boxPrefabs, [&](const auto& each) { return each.resourcePath.Contains(boxId); });
  if (model == boxPrefabs.end() || !model->Value()) {
    Log::Error("Unable to find the box " + boxId);
    return Finish();
  }
  MenuBoxAnimator* box = Clone(model->Value(), shadow->GetTransform()->Parent());
  box->Init(this);
  // An id that is not in the catalog leaves the title as the prefab has it.
  if (auto chest = SharedCatalog::GetProperties(boxId, GD::ItemClass::CHEST)) title->SetKey(chest->displayName);
  Camera->RestoreDefaults();
  Light->RestoreDefaults();
  SetVisibility(true);
  box->Animate();
}

// ---- The chest

void MenuBoxAnimator::Init(MenuBoxScene* scene) {
  Scene = scene;
  shadow = scene->shadow;
  squashSfx = scene->squashSfx;
}

void MenuBoxAnimator::Animate() {
  GetObject()->SetActive(true);
  Begin(DropCoroutine());
}

void MenuBoxAnimator::ShowShape() {
  for (const Ref<SkinnedMeshRenderer>& renderer : renderers) Shape(*renderer);
}

void MenuBoxAnimator::ResetValues() {
  JellyBox::ResetValues();
  // The door is optional; boxes without one skip the steps that concern it.
  if (doorAnimation) doorAnimation->Rewind();
  for (const Ref<SkinnedMeshRenderer>& renderer : renderers) renderer->SetEnabled(true);
}

Routine MenuBoxAnimator::DropCoroutine() {
  // Brings shape, door and renderers back to their starting state before the box falls.
  ResetValues();
  Scene->Light->SetStudioColor(backgroundColor);
  co_await Fall(&dropSwishSFX, &dropBounceSFX);
  Scene->tapHint->SetActive(true);
  Scene->title->GetObject()->SetActive(true);
  co_await ReleaseCoroutine();
}

Routine MenuBoxAnimator::ReleaseCoroutine() {
  // Waits a frame before each look, so a tap during the fall does not open the box.
  do co_await NextFrame();
  while (!Studio::WasTapped());
  Scene->tapHint->SetActive(false);
  squashSfx->Play();
  // Pressed down to -1 here; the squeeze below starts from that same -1 and springs to 1, so the
  // two values must agree.
  co_await Squeeze(0.18f, 0, -1);
  UIVibration::Vibrate(HapticPreset::Success);
  if (doorAnimation) doorAnimation->Restart();
  Scene->Camera->CameraShake->Restart();
  // Shares the count out among the systems. The division stands inside the loop, so an empty list
  // divides by nothing.
  for (const Ref<ParticleSystem>& confetti : Scene->confetti) confetti->Emit(confettiCount / Scene->confetti.Count());
  // Light and burst follow the same progress: InCirc makes the light rise late, OutBack takes the
  // burst a little past full size before it settles at 1.
  co_await Squeeze(0.25f, -1, 1, [this](float t) {
    Scene->Light->SetLightValue(Evaluate(Ease::InCirc, t));
    ShowBurst(Evaluate(Ease::OutBack, t));
  });
  Silence();
  unlockSfx.Play();
  co_await ShineCoroutine();
  // Lets a frame pass, so that the tap that cut the shine short is over when the next stage
  // begins.
  co_await NextFrame();
  Vanish();
  Scene->Finish();
}

// The better the chest, the longer. The next tap leads on at once.
Routine MenuBoxAnimator::ShineCoroutine() {
  constexpr float kAfterglow = 0.3f, kGrowth = 0.3f;
  for (double start = Clock::Now(), now = start; now - start < shineDuration; now = Clock::Now()) {
    float passed = float(now - start);
    // Fades from 1 to the afterglow of 0.3 within 0.175 s and stays there.
    Scene->Light->SetLightValue(std::max(kAfterglow, 1 - 4 * passed));
    // Carries on from the size 1 that the opening ended with: 1.15 at half time, 1.3 at the end.
    ShowBurst(1 + kGrowth * passed / shineDuration);
    co_await NextFrame();
    if (Studio::WasTapped()) break;
  }
}

void MenuBoxAnimator::ShowBurst(float size) {
  Transform& burst = *Scene->burst;
  if (doorAnimation) {  // whose hinge is at the rim
    Vector3 at = burst.Position();
    // Only the height is taken from the door; x and z stay as the scene has them.
    burst.SetPosition(Vector3(at.x, doorAnimation->GetTransform()->Position().y, at.z));
  }
  burst.SetLocalScale(Vector3(burstSize * size));
  burst.GetObject()->SetActive(true);
}

}  // namespace game
