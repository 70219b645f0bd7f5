#pragma once

#include "engine/canvas/Image.h"
#include "menu/economy/rewards/studio/Studio.h"
#include "models/ItemProperties.h"

namespace game {

class LocalizedTextMesh;
class PresentBoxAnimator;
class PresentBoxHero;
class UIAutonomeElement;
class UIButton;

class PresentBoxCanvas : public Component {
  DESCRIBED(PresentBoxCanvas, Component)

 public:
  FIELD(tapTapIcon, Ref<TweenAnimation>);
  FIELD(topLeft, Ref<UIAutonomeElement>);  // the hero's name
  FIELD(topLeftTitle, Ref<LocalizedTextMesh>);
  FIELD(topLeftLabel, Ref<LocalizedTextMesh>);
  FIELD(topLeftGradeBackground, Ref<Image>);
  FIELD(commonGradeLabel, Ref<Sprite>);
  FIELD(rareGradeLabel, Ref<Sprite>);
  FIELD(epicGradeLabel, Ref<Sprite>);
  FIELD(legendaryGradeLabel, Ref<Sprite>);
  FIELD(bottomRightButton, Ref<UIButton>);
  FIELD(bottomMidButton, Ref<UIButton>);
  FIELD(bottomRightButtonLabel, Ref<LocalizedTextMesh>);
  FIELD(bottomMidButtonLabel, Ref<LocalizedTextMesh>);

  void RestoreDefaults();
  void SetRarity(Rarity rarity);
  void ShowTapHint(bool isShown) { tapTapIcon->GetObject()->SetActive(isShown); }
};

// A new hero comes out of a present.
//   PresentBoxScene::Reward("h_panda", {this, &Guide::OnRevealed});
class PresentBoxScene : public StudioScene<PresentBoxScene> {
  DESCRIBED(PresentBoxScene, MonoSingleton<PresentBoxScene>)

 public:
  Ref<PresentBoxAnimator> Box;
  Ref<PresentBoxHero> Hero;
  Ref<PresentBoxCanvas> Canvas;
  Text rewardId;

  static void Reward(const Text& heroId, const Callback<>& onFinishedCallback);  // in place of one that shows

  void OnBoxCoverOpened();

 private:
  void Init();
};

}  // namespace game
