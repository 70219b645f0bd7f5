/*
 * Stages the arrival of a new hero. Reward creates the scene if there is none, resets canvas,
 * light and camera, prepares the hero out of sight and starts the box. From there the parts call
 * back: the box reports its open lid, which colours the studio and reveals the hero, and the hero
 * reports the tap that colours him, which sets off shake, confetti and sound.
 */
#include "menu/economy/rewards/present/PresentBoxScene.h"

#include "foundation/core/Prefabs.h"
#include "menu/economy/rewards/present/PresentBoxAnimator.h"
#include "menu/economy/rewards/present/PresentBoxHero.h"
#include "models/SharedCatalog.h"
#include "ui/core/UIAutonomeElement.h"
#include "ui/core/UIButton.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(PresentBoxCanvas);
REGISTER(PresentLook);
REGISTER(PresentBoxScene);

// Buttons stay hidden and without action until the hero's routine offers them.
void PresentBoxCanvas::RestoreDefaults() {
  topLeft->Hide();
  for (const Ref<UIButton>& button : {bottomRightButton, bottomMidButton}) {
    button->onClickKadraEvent.Clear();
    button->GetObject()->SetActive(false);
  }
  ShowTapHint(false);
}

void PresentBoxCanvas::SetRarity(Rarity rarity) {
  topLeftGradeBackground->sprite = rarity == Rarity::Legendary ? legendaryGradeLabel
                                   : rarity == Rarity::Epic    ? epicGradeLabel
                                   : rarity == Rarity::Rare    ? rareGradeLabel
                                                               : commonGradeLabel;
}

// ---- The scene

void PresentBoxScene::Reward(const Text& heroId, const Callback<>& onFinishedCallback) {
  // Finish destroys the scene, so this makes a new one each time unless a presentation is still
  // showing.
  if (!HasInstanceCheck()) Clone(Prefabs::Need<PresentBoxScene>("Prefabs/MenuScenes/PresentBoxScene"))->Init();
  PresentBoxScene& scene = *Inst();
  scene.onFinishedCallback = onFinishedCallback;
  // Look reads the id later, when the lid opens and when the hero is coloured.
  scene.rewardId = heroId;
  scene.Canvas->RestoreDefaults();
  scene.Camera->RestoreDefaults();
  scene.Light->RestoreDefaults();
  scene.SetVisibility(true);
  // The hero must exist before the box starts, because the open lid reveals him.
  scene.Hero->Prepeare(heroId);
  scene.Box->Animate();
}

void PresentBoxScene::Init() {
  InitStudio();
  Box = GetInChildren<PresentBoxAnimator>();
  Hero = GetInChildren<PresentBoxHero>();
  Canvas = GetInChildren<PresentBoxCanvas>();
  Box->Init();
  Hero->Init();
  for (const Ref<LocalizedText>& label : GetAllInChildren<LocalizedText>()) label->Refresh();
}

const PresentLook& PresentBoxScene::Look() const {
  // A rarity beyond the end of the list gets the last look: with three looks, number 3 uses index
  // 2.
  return looks[std::clamp(int(SharedCatalog::GetRarity(rewardId)), 0, looks.Count() - 1)];
}

void PresentBoxScene::OnBoxCoverOpened() {
  // The light value is still 0 here, as SetStudioColor needs; the lid's flight then brightens the
  // studio from this colour.
  Light->SetStudioColor(Look().studio);
  Light->SetLightSpritesColor(Look().shafts);
  Hero->Reveal();
}

void PresentBoxScene::OnColored() {
  Camera->CameraShake->Restart();
  // Whole-number division: 100 pieces over 3 systems make 33 from each. An empty list never
  // reaches the division.
  for (const Ref<ParticleSystem>& each : confetti) each->Emit(Look().confettiCount / confetti.Count());
  Look().arrivalSfx.Play();
}

}  // namespace game
