/*
 * Asks for a rating through three buttons, each of which stores the time until which the question
 * stays away. Yes stores the largest value there is, and the others add a constant to the present.
 * Accepted and the hiding of the element then carry the answer on to OfferBase.
 */
#include "menu/economy/offers/RateUsOffer.h"

#include "engine/world/Browser.h"
#include "engine/world/Device.h"
#include "foundation/time/Time.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(RateUsOffer);

namespace {

constexpr int kMatchesFirst = 3;
// Even kNever ends: after 30 days IsAvaliable can be true again.
constexpr int64_t kNever = 2'592'000'000, kLater = 259'200'000;  // ms: 30 days, and 3

}  // namespace

void RateUsOffer::OnSceneStart() {
  neverButton->onClickKadraEvent.Add(this, &RateUsOffer::OnShowNeverClicked);
  laterButton->onClickKadraEvent.Add(this, &RateUsOffer::OnShowLaterClicked);
  yesButton->onClickKadraEvent.Add(this, &RateUsOffer::OnYesClicked);
}

bool RateUsOffer::IsAvaliable() const {
  // Without an address the yes button would have nowhere to lead, so that is tested first.
  return !storePage.IsEmpty() && MatchEventsHistory::MatchesFinished >= kMatchesFirst &&
         RateUsDisabledUntil < Time::UtcNow();
}

void RateUsOffer::OnShowNeverClicked() { Answer(false, Time::UtcNow() + kNever); }
void RateUsOffer::OnShowLaterClicked() { Answer(false, Time::UtcNow() + kLater); }

void RateUsOffer::OnYesClicked() {
  // The answer is stored before the browser opens, so it holds even if the player doesn't come
  // back.
  Answer(true, INT64_MAX);
  Browser::Open(storePage + Device::Facts->identifier);
}

// It hides last: the manager looks for the next offer then, and must not find this one again.
void RateUsOffer::Answer(bool accepted, int64_t disabledUntil) {
  RateUsDisabledUntil.SetValue(disabledUntil);
  Accepted = accepted;
  uiElement->Hide();
}

}  // namespace game
