#include "menu/economy/rewards/chest/MenuBoxScene.h"

#include "ui/widgets/UIVibration.h"

namespace game {

REGISTER(MenuBoxAnimator);
REGISTER(MenuBoxScene);

void MenuBoxScene::Animate(const Text& boxId, const Callback<>& onFinishedCallback) {
  if (HasInstanceCheck()) return Log::Error("Error, there is already a MenuBoxScene instance created");
  Clone(Resources::Load<MenuBoxScene>("Prefabs/MenuScenes/MenuBoxScene"))->Init(boxId, onFinishedCallback);
}

void MenuBoxScene::Init(const Text& boxId, const Callback<>& callback) {
  InitStudio();
  onFinishedCallback = callback;
  auto model = std::ranges::find_if(boxPrefabs, [&](const auto& each) { return each.resourcePath.Contains(boxId); });
  if (model == boxPrefabs.end() || !model->Value()) {
    Log::Error("Unable to find the box " + boxId);
    return Finish();
  }
  MenuBoxAnimator* box = Clone(model->Value(), shadow->GetTransform()->Parent());
  box->Init(this);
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
  if (doorAnimation) doorAnimation->Rewind();
  for (const Ref<SkinnedMeshRenderer>& renderer : renderers) renderer->SetEnabled(true);
}

Routine MenuBoxAnimator::DropCoroutine() {
  ResetValues();
  Scene->Light->SetStudioColor(backgroundColor);
  co_await Fall(&dropSwishSFX, &dropBounceSFX);
  co_await ReleaseCoroutine();
}

Routine MenuBoxAnimator::ReleaseCoroutine() {
  while (!Studio::WasTapped()) co_await NextFrame();
  squashSfx->Play();
  co_await Squeeze(0.18f, 0, -1);
  UIVibration::Vibrate(HapticPreset::Success);
  if (doorAnimation) doorAnimation->Restart();
  co_await Squeeze(0.25f, -1, 1, [this](float t) { Scene->Light->SetLightValue(Evaluate(Ease::InCirc, t)); });
  Silence();
  unlockSfx.Play();
  co_await NextFrame();
  Vanish();
  Scene->Finish();
}

}  // namespace game
