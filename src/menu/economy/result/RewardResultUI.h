/*
 * Declares the result screen, which keeps little state of its own: the reward lives in
 * FinalResultUI, and the state of the offer lies in m_Ad and in whether bonusClaimed is active.
 * Views are redrawn from these through UpdateUI and UpdateOffer.
 */
#pragma once

#include "backend/client/modules/Price.h"
#include "match/presentation/hud/UIModule.h"
#include "menu/shared/items/UniversalTheoreticalItemVisualizer.h"
#include "models/Currency.h"

namespace game {

class GameUI;
class MatchMissionsUI;
class RateMatchResultUI;
class RewardVisualizerUI;
class UIButton;
class UIClaimBonusTimer;
class UIElement;
class UIPurchaseButton;
class UIWatchAdButton;
struct MatchResultMessage;
namespace tessel {
struct Price;
}

// What the match has earned the player, with the offer to double it. The last screen before the menu.
class RewardResultUI : public UIModule<GameUI> {
  DESCRIBED(RewardResultUI, UIModule<GameUI>)

 public:
  FIELD(uiElement, Ref<UIElement>);
  FIELD(resultText, Ref<LocalizedText>);
  FIELD(heroImage, Ref<Image>);
  FIELD(sprites, Ref<SpriteContainer>);  // heroes by id
  FIELD(winners, Ref<SpriteContainer>);  // likewise
  FIELD(playerRewardVisualizer, Ref<RewardVisualizerUI>);
  FIELD(mvpRewardVisualizer, Ref<RewardVisualizerUI>);
  FIELD(rateMatch, Ref<RateMatchResultUI>);
  FIELD(adButton, Ref<UIWatchAdButton>);
  FIELD(gemsButton, Ref<UIPurchaseButton>);
  FIELD(exitButton, Ref<UIButton>);
  FIELD(etalonBonus, Ref<UniversalTheoreticalItemVisualizer>);
  // More than a picture: UpdateOffer takes its active object as the sign that the doubling was
  // claimed.
  FIELD(bonusClaimed, Ref<UiRect>);
  FIELD(getBonusElement, Ref<UIClaimBonusTimer>);
  FIELD(tokensExhaustedLabel, Ref<LocalizedText>);
  FIELD(missions, Ref<MatchMissionsUI>);

  void UpdateUI();
  // Gems come here straight from their button, an ad through CashAd. It closes the offer before
  // the backend answers.
  void DoubleTheReward(Token token, const tessel::HeldPrice& price);
  void Exit();
  // Changes the item that it is given and returns the same one, so pass a copy if the full amount
  // is still needed.
  static TheoreticalItem& ClampMaxBonusValue(TheoreticalItem& item);

  void OnCreate() override;

 protected:
  void OnInitialize() override;

 private:
  void OnResult(const MatchResultMessage* result);
  void OnShowPanel();
  void OnHidePanel() { etalonBonusPool->ReturnAll(); }
  void UpdateOffer();
  void PreviewBonus();
  void OnAdPaid(const tessel::HeldPrice& ad);
  void CashAd();
  void OnDoubled(const List<Shared<TheoreticalItem>>& granted);
  void OnRefused();

  // Optional because the pool needs etalonBonus as its template, which is not there at
  // construction. It is filled in OnInitialize and used without a check afterwards.
  std::optional<UniversalTheoreticalItemVisualizerPool> etalonBonusPool;
  tessel::HeldPrice m_Ad;  // watched, and not yet turned into a request
};

}  // namespace game
