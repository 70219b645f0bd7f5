/*
 * Declares the present scene, its canvas and the looks that set rarities apart. The scene holds
 * box, hero and canvas, which Init finds among its children; box and hero find the scene among
 * their parents and steer the shared light, camera and canvas through it.
 */
#pragma once

#include "engine/canvas/Image.h"
#include "engine/graphics/Particles.h"
#include "menu/economy/rewards/studio/Studio.h"
#include "models/ItemProperties.h"
#include "ui/sound/SoundIdentityReference.h"

namespace game {

class LocalizedTextMesh;
class PresentBoxAnimator;
class PresentBoxHero;
class UIAutonomeElement;
class UIButton;

// The labels, buttons and tap hint over the scene. It decides nothing itself: the scene resets it,
// the box and the hero switch the hint, and the hero fills in name and buttons.
class PresentBoxCanvas : public Component {
  DESCRIBED(PresentBoxCanvas, Component)

 public:
  FIELD(tapTapIcon, Ref<TweenAnimation>);
  FIELD(tapFastLabel, Ref<Object>);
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
  // The label for fast tapping has its own switch, so a call with false alone hides both it and
  // the icon.
  void ShowTapHint(bool isShown, bool isFast = false) {
    tapFastLabel->SetActive(isFast);
    tapTapIcon->GetObject()->SetActive(isShown);
  }
};

// How great the arrival of a hero of one rarity is.
struct PresentLook {
  DESCRIBED(PresentLook)
  FIELD(studio, Color);
  // Its alpha scales how strongly the shafts show; it does not replace the alpha of each.
  FIELD(shafts, Color);
  // Pieces in all, divided among the scene's confetti systems.
  FIELD(confettiCount, int) = 0;
  FIELD(arrivalSfx, SoundIdentityReference);
};

// A new hero comes out of a present.
//   PresentBoxScene::Reward("h_panda", {this, &Guide::OnRevealed});
class PresentBoxScene : public StudioScene<PresentBoxScene> {
  DESCRIBED(PresentBoxScene, MonoSingleton<PresentBoxScene>)

 public:
  // Indexed by the number of the rarity, so the order matters.
  FIELD(looks, List<PresentLook>);  // from common to legendary
  FIELD(confetti, List<Ref<ParticleSystem>>);

  Ref<PresentBoxAnimator> Box;
  Ref<PresentBoxHero> Hero;
  Ref<PresentBoxCanvas> Canvas;
  Text rewardId;

  static void Reward(const Text& heroId, const Callback<>& onFinishedCallback);  // in place of one that shows

  // Called by the box once it is fully stretched, just before the lid flies.
  void OnBoxCoverOpened();
  // Called by the hero at the tap that ends his silhouette.
  void OnColored();

 private:
  void Init();
  const PresentLook& Look() const;
};

}  // namespace game
