/*
 * Offers the bonus items of an opened reward for gems or an ad, hidden behind question marks until
 * paid. Next enters the stage and is also the way on from it: it makes the offer, skips a reward
 * without bonus items, or finishes once the bonus is claimed. ClaimBonus reveals the items without
 * waiting for the backend, and OnRefused undoes that. Delayed steps go through Later, which lets
 * just the newest one run, so a change of course drops what was still pending.
 */
#include "menu/economy/rewards/RewardBonusAnimation.h"

#include "backend/client/modules/UserInventory.h"
#include "engine/world/Clock.h"
#include "foundation/time/TaskMaster.h"
#include "menu/economy/rewards/RewardStages.h"
#include "menu/shared/purchase/UIPurchaseButton.h"
#include "menu/shared/purchase/UIWatchAdButton.h"
#include "models/TitleSettings.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(RewardBonusAnimation);

namespace {

constexpr double kUntilSkip = 0.8, kAfterAd = 0.5, kUntilPictures = 0.2;  // s
constexpr double kRest = 0.4;  // s; whoever still taps his way through the rewards wants to buy nothing

}  // namespace

void RewardBonusAnimation::OnInitialize() {
  visualizerPool.emplace(visualizerTemplate);
  visualizerTemplate->GetObject()->SetActive(false);
  purchaseButton->SetCurrency(Currency::GE).SetCallback({this, &RewardBonusAnimation::OnPurchaseBonus});
  watchAdButton->SetCallback({this, &RewardBonusAnimation::OnWatchAd});
  skipButon->onClickKadraEvent.Add(this, &RewardBonusAnimation::OnSkip);
}

void RewardBonusAnimation::Next() {
  const RewardDescription& reward = *Manager()->Current;
  if (reward.bonusClaimed) return Finish();
  if (reward.bonusItems.IsEmpty()) return Manager()->NextStage();
  // A call during the offer changes nothing but this time, which TakeTaps uses to put off the
  // moment when the offer accepts touches.
  m_LastTap = Clock::Now();
  if (visualizerPool->Spawned.IsEmpty()) Offer();
}

void RewardBonusAnimation::Offer() {
  Manager()->item->Clean();
  Manager()->background->ShowFinal();
  uiElement->Show();
  // After a refusal the views of the first offer are still out, and they would double without
  // this.
  visualizerPool->ReturnAll();
  auto unknown = Shared<TheoreticalItem>::Make(GD::ToTheoretical(Currency::CO, 0));  // its plate tells no rarity
  for (int left = Manager()->Current->bonusItems.Count(); left > 0; --left) {
    UniversalTheoreticalItemVisualizer& view = *visualizerPool->Pop();
    view.GetTransform()->MoveToLast();
    view.SetTarget(unknown);
    view.SetPicture(questionmarkSprite);
    view.countText->GetObject()->SetActive(false);
  }
  ShowButtons(true);
  continueHint->SetActive(false);
  purchaseButton->SetPrice(float(Title::Settings->Ads.Value->adToGemsRate));
  // Touches pass the offer by until TakeTaps allows them, so hurried tapping can't buy the bonus.
  offer->blocksTouches = false;
  Later(kUntilSkip, {this, &RewardBonusAnimation::TakeTaps});
  onClaimedTween->Restart();
  revealSfx.Play();
}

void RewardBonusAnimation::TakeTaps() {
  skipButon->GetObject()->SetActive(true);
  // With the last tap at 10.0 s and this check at 10.1 s, 0.3 s remain. It then checks again, as
  // more taps may have moved the time on.
  double tooEarly = m_LastTap + kRest - Clock::Now();
  if (tooEarly > 0) return Later(tooEarly, {this, &RewardBonusAnimation::TakeTaps});
  offer->blocksTouches = true;
}

void RewardBonusAnimation::ShowButtons(bool areShown) {
  purchaseButton->GetObject()->SetActive(areShown);
  watchAdButton->GetObject()->SetActive(areShown);
  skipButon->GetObject()->SetActive(false);
}

void RewardBonusAnimation::ClaimBonus(Token token, const tessel::HeldPrice& price) {
  if (Manager()->Stage != this) return;
  // Holds the reward itself, since the manager may have moved on to another one when the answer
  // comes.
  std::shared_ptr<RewardDescription> reward = Manager()->Current;
  ShowButtons(false);
  // Both branches pass through Later, which also drops a pending TakeTaps; that would bring the
  // skip button back.
  token == Token::GE ? RevealItems() : Later(kAfterAd, {this, &RewardBonusAnimation::RevealItems});
  TesselManager& session = *TesselManager::Inst();
  // Bound to the session, so the claimed items are held even if this screen is gone by then.
  auto onClaimed = [&session, reward](const tessel::ClaimBonusResponse& response) {
    reward->heldBonus = session.Inventory->Hold(response.claimedItems);
  };
  auto onRefused = [this, reward](const tessel::ErrorResponse&) { OnRefused(*reward); };
  session.Client->Inventory->ClaimBonus.Execute({.token = token, .bonusItems = reward->bonusItems},
                                                {&session, onClaimed}, {this, onRefused}, price);
  GameEvents::OnChestBonusClaimed->RaiseGuarded(token, reward->chestId);
}

void RewardBonusAnimation::OnRefused(RewardDescription& reward) {
  reward.bonusClaimed = false;
  // With another reward on display, clearing the flag is enough. The address is a sound test
  // because the callback keeps the refused reward alive.
  if (Manager()->Current.get() != &reward) return;
  // Still in this stage, the offer is made again, and its new step cancels a reveal that is due.
  // Past it, the summary drops its bonus row.
  Manager()->Stage == this ? Offer() : Manager()->summary->ShowBonusRow(false);
}

void RewardBonusAnimation::RevealItems() {
  // From here on, Next finishes the stage instead of offering again.
  Manager()->Current->bonusClaimed = true;
  bonusClaimedSfx.Play();
  Later(kUntilPictures, {this, &RewardBonusAnimation::ShowPictures});
  onClaimedTween->Restart();
}

void RewardBonusAnimation::ShowPictures() {
  // Relies on one spawned view for each bonus item, as Offer took them from the pool; the index
  // has no check of its own.
  for (int i = 0; const Ref<UniversalTheoreticalItemVisualizer>& view : visualizerPool->Spawned) {
    view->SetTarget(Manager()->Current->bonusItems[i++]);
    view->countText->GetObject()->SetActive(true);
  }
  continueHint->SetActive(true);
}

void RewardBonusAnimation::Finish() {
  // Makes the pending steps stale, or a delayed one could still act on a stage that has been left.
  ++m_Steps;
  visualizerPool->ReturnAll();
  uiElement->Hide();
  Manager()->NextStage();
}

void RewardBonusAnimation::Later(double seconds, const Callback<>& step) {
  // Each step remembers its number. If step 4 is waiting and step 5 is scheduled, 4 finds m_Steps
  // at 5 when its time comes and does nothing.
  auto ifStillDue = [this, step, number = ++m_Steps] {
    if (number == m_Steps) step();
  };
  TaskMaster::AddDelayed({this, ifStillDue}, seconds);
}

}  // namespace game
