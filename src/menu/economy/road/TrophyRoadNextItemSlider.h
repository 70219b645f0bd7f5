/*
 * Declares the bar towards the road's next reward, its look for each rank, and the particles that
 * drive several such bars at once. A bar normally shows the user's own total, but the particles
 * can give it another one while they fly.
 */
#pragma once

#include "engine/canvas/Image.h"
#include "foundation/scene/SceneCallbacks.h"
#include "menu/shared/widgets/UICollectItemsParticleFX.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {

struct TrophyRoadSliderCustomization {
  DESCRIBED(TrophyRoadSliderCustomization)
  FIELD(rankSprite, Ref<Sprite>);
  FIELD(sliderColor, Color) = Color::White();
  FIELD(sliderShadow, Color) = Color::White();
};

// The way to the road's next step, in the look of the player's rank.
class TrophyRoadNextItemSlider : public Component, public ISceneStartListener {
  DESCRIBED(TrophyRoadNextItemSlider, Component)

 public:
  FIELD(fillSliderImage, Ref<Image>);
  FIELD(sliderShadow, Ref<Image>);
  FIELD(rankImage, Ref<Image>);
  FIELD(nextItemImage, Ref<Image>);
  FIELD(nextItemFlippedImage, Ref<Image>);  // for heroes and clothes, which look at the bar
  FIELD(displayValue, Ref<LocalizedText>);
  FIELD(rankValue, Ref<LocalizedText>);
  FIELD(enableOnReadyToClaim, List<Ref<UiRect>>);
  FIELD(spriteContainer, Ref<SpriteContainer>);
  // Its length also limits the rank that is shown, so with fewer entries than ranks the last look
  // serves for the rest.
  FIELD(rankCustomization, List<TrophyRoadSliderCustomization>);  // by rank
  FIELD(prependTrophyIcon, bool) = false;
  FIELD(nextItemDisabled, bool) = false;

  void Refresh();
  // Takes the count from the caller, while the claimed steps still come from the user's data.
  void Refresh(int totalTrophies);

  void OnSceneStart() override;
  void OnEnabled() override;

 private:
  void ShowNextItem(const Text& id);
  // The third argument switches the parts listed in enableOnReadyToClaim.
  void ShowBar(float fill, const Text& value, bool isReady);
  void ShowRank(int rank, int stepsToRankUp);
};

// Trophies that fly into such bars.
class TrophyRoadTrophyParticles : public UICollectIntoSlidersFX {
  DESCRIBED(TrophyRoadTrophyParticles, UICollectIntoSlidersFX)

 public:
  FIELD(sliders, List<Ref<TrophyRoadNextItemSlider>>);

  void UpdateSliders(int delta) override;

 protected:
  // The first bar speaks for all of them; without bars it counts as full.
  float FirstFill() const override { return sliders.IsEmpty() ? 1 : sliders.First()->fillSliderImage->fillAmount; }
};

}  // namespace game
