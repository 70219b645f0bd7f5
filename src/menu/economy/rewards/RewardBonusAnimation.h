/*
 * Declares the reward stage that puts bonus items on offer once the won ones have been gone
 * through. RewardManager drives it through Next like its other stages. Buying and watching an
 * advertisement both lead into ClaimBonus with a held price, while skipping goes straight to
 * Finish.
 */
#pragma once

#include "backend/client/modules/Price.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/motion/TweenAnimation.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/shared/items/UniversalTheoreticalItemVisualizer.h"
#include "models/Currency.h"
#include "ui/sound/SoundIdentityReference.h"

namespace game {

class UIPurchaseButton;
class UIWatchAdButton;

// Something more, unseen, for gems or an advertisement.
class RewardBonusAnimation : public MonoModuleBase<RewardManager>, public RewardManager::IRewardStage {
  DESCRIBED(RewardBonusAnimation, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
  FIELD(visualizerTemplate, Ref<UniversalTheoreticalItemVisualizer>);
  FIELD(purchaseButton, Ref<UIPurchaseButton>);
  FIELD(watchAdButton, Ref<UIWatchAdButton>);
  FIELD(skipButon, Ref<UIButton>);
  FIELD(offer, Ref<CanvasGroup>);    // both buttons that cost something
  FIELD(continueHint, Ref<Object>);  // once it is claimed
  FIELD(onClaimedTween, Ref<TweenAnimation>);
  FIELD(questionmarkSprite, Ref<Sprite>);
  FIELD(revealSfx, SoundIdentityReference);
  FIELD(bonusClaimedSfx, SoundIdentityReference);

  // Reached from a tap and from the stage before alike, in both cases after RewardManager has
  // checked its time lock.
  void Next() override;

 protected:
  void OnInitialize() override;

 private:
  void Offer();
  void ShowButtons(bool areShown);
  void TakeTaps();
  // The token tells ClaimBonus which of the two ways the player took.
  void OnPurchaseBonus(const tessel::HeldPrice& price) { ClaimBonus(Token::GE, price); }
  void OnWatchAd(const tessel::HeldPrice& price) { ClaimBonus(Token::AD, price); }
  void OnSkip() { Finish(); }
  void ClaimBonus(Token token, const tessel::HeldPrice& price);
  void OnRefused(RewardDescription& reward);
  void RevealItems();
  void ShowPictures();
  void Finish();
  void Later(double seconds, const Callback<>& step);  // in place of the one that was due

  // Empty after construction, so it has to be emplaced before its first use.
  std::optional<UniversalTheoreticalItemVisualizerPool> visualizerPool;
  int m_Steps = 0;
  double m_LastTap = 0;
};

}  // namespace game
