/*
 * Shows the outcome and the reward of a match and offers to double that reward for an ad or for
 * gems. OnResult fills in the hero and the outcome while the players' records still exist;
 * OnShowPanel later draws the rest from FinalResultUI::lastReward. Both ways to pay end in
 * DoubleTheReward, an ad by way of m_Ad and a short delay. The answer either adds the granted
 * items to lastReward and redraws, or opens the offer again. UpdateOffer reads bonusClaimed and
 * m_Ad, so these must change before it is called.
 */
#include "menu/economy/result/RewardResultUI.h"

#include "backend/client/modules/UserInventory.h"
#include "foundation/time/TaskMaster.h"
#include "match/players/PlayerData.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "menu/economy/result/RateMatchResultUI.h"
#include "menu/economy/result/RewardVisualizerUI.h"
#include "menu/shared/purchase/UIClaimBonusTimer.h"
#include "menu/shared/purchase/UIPurchaseButton.h"
#include "menu/shared/purchase/UIWatchAdButton.h"
#include "missions/MissionManager.h"
#include "missions/cards/MatchMissionsUI.h"
#include "models/BonusLimit.h"
#include "models/TitleSettings.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "telemetry/ads/AdManager.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(RewardResultUI);

namespace {

constexpr double kUntilExit = 0.3, kUntilInterstitial = 1.2, kAfterAd = 2;  // s

// A copy, and a blank reward if the match left none, so callers need no check of their own.
PlayerReward Earned() { return FinalResultUI::lastReward->value_or(PlayerReward()); }

// Builds new items on each call, so a caller may change them without touching the reward. Trophies
// and bonus keys are left out, and an empty list means that there is nothing to offer.
List<Shared<TheoreticalItem>> WhatDoubles(const PlayerReward& reward) {
  auto items = List<Shared<TheoreticalItem>>::Empty();
  for (auto [currency, amount] :
       {std::pair(Currency::CO, reward.coins), {Currency::GE, reward.gems}, {Currency::KE, reward.keys}})
    if (amount > 0) items.Add(Shared<TheoreticalItem>::Make(GD::ToTheoretical(currency, amount)));
  return items;
}

bool AreKeyTokensSpent() {
  if (!TesselManager::HasInstanceCheck()) return false;
  const Shared<UserDataModel>& user = TesselManager::Inst()->User->Data.Value;
  return user && user->playerInfo->keyTokens <= 0;
}

void ScheduleInterstitial(Component& screen) {
  if (!AdManager::HasInstanceCheck()) return;
  // Players with few finished matches are spared the interstitial.
  if (MatchEventsHistory::MatchesFinished < Title::Settings->Ads.Value->minMatchCountForInterstitials) return;
  AdServiceBase& ads = *AdManager::Inst()->Service;
  ads.Interstitial().CheckIsAvalable();
  if (!ads.Interstitial().IsAvailable) return;
  // The count of rewarded ads is copied now and compared when the delay is over; a difference
  // means that one was shown in between. Availability is asked again, as it may have changed by
  // then.
  auto show = [&ads, shown = ads.Rewarded().ShownCount] {
    bool hasChosenOne = ads.Rewarded().ShownCount != shown;  // to double his reward: one is enough
    if (!hasChosenOne && ads.Interstitial().IsAvailable) ads.Interstitial().Show("match_end");
  };
  TaskMaster::AddDelayed({&screen, show}, kUntilInterstitial);
}

}  // namespace

void RewardResultUI::OnCreate() { SetUp(GetInParents<GameUI>().Get()); }

void RewardResultUI::OnInitialize() {
  uiElement->onShowKadraEvents.Add(this, &RewardResultUI::OnShowPanel);
  uiElement->onHideKadraEvents.Add(this, &RewardResultUI::OnHidePanel);
  exitButton->onClickKadraEvent.Add(this, &RewardResultUI::Exit);
  FinalResultUI::OnMatchResultReceived->Add(this, &RewardResultUI::OnResult);
  adButton->SetCallback({this, &RewardResultUI::OnAdPaid});
  gemsButton->SetCurrency(Currency::GE).SetPrice(float(Title::Settings->Ads.Value->adToGemsRate));
  gemsButton->SetCallback({this, [this](const tessel::HeldPrice& price) { DoubleTheReward(Token::GE, price); }});
  // Must exist before the panel first shows or hides, since both handlers use the pool.
  etalonBonusPool.emplace(etalonBonus);
  rateMatch->Init();
  missions->Capture();
}

// The players' records are gone by the time that the screen shows.
void RewardResultUI::OnResult(const MatchResultMessage* result) {
  Ref<PlayerData> own = GameplayUtility::FindLocalRecord(*result);
  heroImage->SetEnabled(bool(own));
  if (!own) return;
  const LocalizedKey& outcome = FinalResultUI::OutcomeKey(*result, *own);
  // Compares addresses, not texts: this works because OutcomeKey returns a reference and outcome
  // stays one. A copy would never match, and winners would not be used.
  heroImage->sprite = (&outcome == &FinalResultUI::victoryKey ? winners : sprites)->GetSprite(own->HeroId());
  resultText->SetKey(outcome);
}

// ---- The screen

void RewardResultUI::OnShowPanel() {
  // This mark also serves as the record that the doubling was claimed, so it is reset before
  // UpdateUI reads it.
  bonusClaimed->GetObject()->SetActive(false);
  etalonBonusPool->ReturnAll();
  exitButton->GetObject()->SetActive(false);
  UpdateUI();
  missions->UpdateMissionsUI();
  TaskMaster::AddDelayed({this, [this] { exitButton->GetObject()->SetActive(true); }}, kUntilExit);
  ScheduleInterstitial(*this);
  // A chance of 0.25 asks after about one match in four, and 0 never asks.
  if (Random::Float(0, 1) < Title::Settings->Other.Value->askToRateTheMatchChance) rateMatch->Show();
  if (MissionManager::HasInstanceCheck()) MissionManager::Inst()->SaveModified();
}

void RewardResultUI::UpdateUI() {
  const PlayerReward reward = Earned(), &bonus = FinalResultUI::lastResult->mvpBonus;
  // The first test keeps a blank reward from matching a bonus that has no player either.
  bool isBest = !reward.playerId.IsEmpty() && bonus.playerId == reward.playerId;
  mvpRewardVisualizer->GetObject()->SetActive(isBest);
  if (isBest) mvpRewardVisualizer->Clear().Visualize(bonus);
  playerRewardVisualizer->Clear().Visualize(reward);
  // Having no keys is not enough, as a match may earn none while tokens are left.
  tokensExhaustedLabel->GetObject()->SetActive(reward.keys + reward.bonusKeys <= 0 && AreKeyTokensSpent());
  UpdateOffer();
  // UpdateUI runs again after a doubling. By then the reward contains the bonus, and a second
  // preview would add views with the raised amounts.
  if (TesselManager::HasInstanceCheck() && etalonBonusPool->Spawned.IsEmpty()) PreviewBonus();
}

void RewardResultUI::UpdateOffer() {
  const ProgressSettings& settings = *Title::Settings->Progress.Value;
  // Claimed covers two spans: the wait after an ad, when m_Ad is held, and the time from the
  // request on, when the mark is active. A refusal ends the second.
  bool isClaimed = bonusClaimed->GetObject()->IsActive() || m_Ad;
  bool isOpen = !isClaimed && TesselManager::HasInstanceCheck() && !WhatDoubles(Earned()).IsEmpty();
  bool byAd = isOpen && settings.watchADToDoubleMatchReward, byGems = isOpen && settings.payGemsToDoubleMatchReward;
  adButton->GetObject()->SetActive(byAd);
  gemsButton->GetObject()->SetActive(byGems);
  // Stays visible once claimed, although both buttons are gone by then.
  isClaimed || byAd || byGems ? getBonusElement->uiElement->Show() : getBonusElement->uiElement->Hide();
  if (isClaimed) bonusClaimed->MoveToLast();
}

void RewardResultUI::PreviewBonus() {
  for (const Shared<TheoreticalItem>& item : WhatDoubles(Earned())) {
    // The clamp writes into the item itself, so the view below shows the limited amount: 50 coins
    // with a limit of 30 preview as 30. Items limited to nothing get no view.
    if (ClampMaxBonusValue(*item).amount <= 0) continue;
    UniversalTheoreticalItemVisualizer& view = *etalonBonusPool->Pop();
    view.GetTransform()->MoveToLast();
    view.SetTarget(item);
  }
}

TheoreticalItem& RewardResultUI::ClampMaxBonusValue(TheoreticalItem& item) {
  item.amount = std::min(item.amount, BonusLimitOf(item, Title::Settings->Progress.Value->bonusLimits));
  return item;
}

void RewardResultUI::Exit() {
  // Leaving within the 2 seconds after an ad must not lose the doubling, so the held ad is turned
  // into a request here, before the room is left.
  CashAd();
  if (rateMatch->IsRated)
    GameEvents::OnMatchRated->RaiseGuarded(&*FinalResultUI::lastResult, RateMatchResultUI::LastMatchRating.Value());
  Manager()->ExitRoom();
}

// ---- Doubling

void RewardResultUI::OnAdPaid(const tessel::HeldPrice& ad) {
  // Held until CashAd takes it. UpdateOffer hides both buttons meanwhile, so the reward can't be
  // paid for a second time.
  m_Ad = ad;
  UpdateOffer();
  TaskMaster::AddDelayed({this, &RewardResultUI::CashAd}, kAfterAd);
}

void RewardResultUI::CashAd() {
  // The exchange empties m_Ad, so whichever of Exit and the delayed call comes second finds
  // nothing and sends no second request.
  if (auto ad = std::exchange(m_Ad, nullptr)) DoubleTheReward(Token::AD, ad);
}

// The answer counts whatever the player looks at by then.
void RewardResultUI::DoubleTheReward(Token token, const tessel::HeldPrice& price) {
  // Marked before the answer is known, which closes the offer at once; OnRefused takes it back.
  bonusClaimed->GetObject()->SetActive(true);
  UpdateOffer();
  if (!TesselManager::HasInstanceCheck()) return;
  TesselManager& session = *TesselManager::Inst();
  // Bound to the session, as the screen may be gone when the answer comes. The reference is
  // therefore tested before the screen is used, while the event is raised in either case. A
  // refusal concerns just the screen's views and is bound to the screen.
  auto take = [screen = Ref(this), token](const tessel::DoubleMatchRewardResponse& response) {
    if (screen) screen->OnDoubled(response.reward);
    GameEvents::OnDoubleTheMatchReward->RaiseGuarded(token);
  };
  session.Client->Inventory->DoubleMatchReward.Execute(
      {.token = token, .reward = WhatDoubles(Earned())}, {&session, take},
      {this, [this](const tessel::ErrorResponse&) { OnRefused(); }}, price);
}

void RewardResultUI::OnDoubled(const List<Shared<TheoreticalItem>>& granted) {
  PlayerReward reward = Earned();
  // Adds what the backend granted rather than doubling locally: 40 coins with 30 granted become
  // 70. Empty entries and other items are passed over.
  for (const Shared<TheoreticalItem>& item : granted) {
    if (!item) continue;
    if (item->id == GD::Currency::CO) reward.coins += item->amount;
    if (item->id == GD::Currency::GE) reward.gems += item->amount;
    if (item->id == GD::Currency::KE) reward.keys += item->amount;
  }
  *FinalResultUI::lastReward = reward;
  UpdateUI();
}

void RewardResultUI::OnRefused() {
  // The mark goes first, or UpdateOffer would still take the doubling for claimed. The ad is not
  // held any more either, so the buttons can return.
  bonusClaimed->GetObject()->SetActive(false);
  UpdateOffer();
}

}  // namespace game
