/*
 * Holds the state of the pass screen and the calls that other parts of the menu make on it.
 * Current describes the season and Progress the player's place in it: the cells are built from the
 * first and marked by the second. Changes of keys or player data reach Refresh through listeners,
 * which OnInitialize adds and Destroy removes. OnUpdated tells others that the marks have been
 * redrawn.
 */
#pragma once

#include "backend/client/modules/Price.h"
#include "engine/base/Color.h"
#include "engine/motion/Tween.h"
#include "engine/world/Routine.h"
#include "foundation/core/ModuleBase.h"
#include "models/Fresh.h"

namespace engine {
class Image;
class Slider;
class Sprite;
class UiRect;
}  // namespace engine

namespace game {

class BattlePassExtraItemsVisualizer;
class BattlePassItemVisualizer;
class LocalizedText;
class MenuManager;
class NetworkRawImage;
class ScrollRectTween;
class UIElement;
class UINumericalText;
class UIPurchaseButton;
class UIWatchAdButton;
struct BattlePass;
struct BattlePassPlayerProgress;
struct BattlePassRewardItem;
struct UserDataModel;

// The season's pass: tiers that keys reach, each with a free and a premium reward. Its cells are up to date while the
// screen is hidden, too.
class BattlePassManager : public MonoModuleBase<MenuManager> {
  DESCRIBED(BattlePassManager, Component)

 public:
  using Track = List<Ref<BattlePassItemVisualizer>>;  // by tier

  FIELD(uiElement, Ref<UIElement>);
  FIELD(premiumBackground, Ref<Image>);
  FIELD(freeBackground, Ref<Image>);
  FIELD(banner, Ref<NetworkRawImage>);
  // The four etalons are models for the cells. They are hidden at the start, and
  // SpawnItemVisualizer picks one by track and by whether there is a reward.
  FIELD(etalonItemPremium, Ref<BattlePassItemVisualizer>);
  FIELD(etalonItemPremiumEmpty, Ref<BattlePassItemVisualizer>);
  FIELD(etalonItemFree, Ref<BattlePassItemVisualizer>);
  FIELD(etalonItemFreeEmpty, Ref<BattlePassItemVisualizer>);
  FIELD(extraItemsVisualizer, Ref<BattlePassExtraItemsVisualizer>);
  FIELD(progressSlider, Ref<Slider>);
  FIELD(keyCountText, Ref<LocalizedText>);
  FIELD(battlePassExtraText, Ref<LocalizedText>);
  FIELD(sliderNumberEtalon, Ref<Image>);
  FIELD(sliderNumberYellow, Ref<Sprite>);  // reached
  FIELD(sliderNumberBlue, Ref<Sprite>);    // and claimed
  FIELD(sliderNumberGray, Ref<Sprite>);
  FIELD(activateButton, Ref<UIPurchaseButton>);
  FIELD(boostButton, Ref<UIWatchAdButton>);
  FIELD(seasonEndTimeText, Ref<UINumericalText>);
  FIELD(scrollToPosition, Ref<ScrollRectTween>);
  FIELD(purchaseButtons, List<Ref<UIPurchaseButton>>);
  FIELD(enableOnPremiumLocked, List<Ref<UiRect>>);
  FIELD(enableOnPremiumActive, List<Ref<UiRect>>);
  FIELD(seasonView, Ref<UiRect>);
  FIELD(noSeasonNote, Ref<UiRect>);  // in its place

  Shared<BattlePass> Current;  // absent without a season; else it has tiers
  Shared<BattlePassPlayerProgress> Progress;
  // Index i belongs to Current->tires[i], for both tracks.
  Track free, premium;
  // Also raised for each change of the slider, so a handler may run many times during one tween.
  Event<> OnUpdated;

  static int PlayerKeys();
  static bool InventoryContainNonConsumable(const Text& itemId);
  int GetNextTireIndex() const;
  // Measured in tier indexes: tier i is reached once the value is at least i.
  float GetProgressValue() const;
  int GetKeyCount() const;  // towards the next tier
  // Goes by the marks on the cells, so it is as fresh as the last ShowTrack.
  Track ReadyCells() const;

  void Refresh();
  void ClaimFreeItem(int idx);
  void ClaimPremiumItem(int idx);
  void ClaimBattlePassItem(bool isPremium, std::optional<int> tire = {});  // that track's next reward, if it is that

  void Destroy() override;

 protected:
  void OnInitialize() override;

 private:
  void OnShow();
  void OnInfoUpdated(Shared<UserDataModel> data);
  void OnKeysUpdated(int) { Refresh(); }
  void OnSliderUpdated(float);
  void OnBoostKeyTokensClicked(const tessel::HeldPrice& price);
  void OnActivateClicked(const tessel::HeldPrice& price);

  void Construct();
  void Destruct();
  Ref<BattlePassItemVisualizer> SpawnItemVisualizer(const BattlePassRewardItem* target, bool isPremium);
  void SpawnSpacers();
  void SpawnNumber();

  bool IsOver() const;
  Routine LetTimePass();
  void ShowPrice();
  void FindEnd();
  void ShowTime();
  void ShowSeason();
  void ShowProgress();
  void ShowTrack(const Track& cells, int claimedIdx);
  void ShowColors();
  int CountClaimable(const Track& cells, int claimedIdx) const;
  // Null leaves the row where it is.
  Ref<UiRect> ScrollTarget(bool isFirstShow) const;
  void Claim(bool isPremium, int idx);

  // Spacers and the extra tiers' place in the number row, kept so that Destruct can remove them.
  List<Ref<Object>> dummies;
  List<Ref<Image>> numbers;
  Tween sliderTween;
  // Used up by the first show that has a season.
  bool scrollToTarget = true;
  Color defaultPremiumBgColor, defaultFreeBgColor;
};

}  // namespace game
