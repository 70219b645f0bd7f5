/*
 * Tracks an offer's answer and the pause until it may come again. Init hooks the element's events,
 * and a hide leads to Processed, which in an offer with intervals counts the showing and stores
 * the next time before OnProcessed is raised. That order matters, since a listener may ask
 * IsAvaliable at once.
 */
#include "menu/economy/offers/OfferBase.h"

#include "foundation/time/Time.h"
#include "ui/core/UIElement.h"
#include "ui/windows/Attention.h"

namespace game {

REGISTER(OfferBase);
REGISTER(OfferWithIntervals);

bool OfferBase::IsVisable() const { return uiElement && uiElement->IsVisible(); }
void OfferBase::Show() { uiElement->Show(); }

void OfferBase::Init() {
  // A second call must not add the handlers again, or one hide would count as two answers.
  if (std::exchange(inited, true)) return;
  Attention::Enter(this, Attention::Offer, [this] { return IsVisable(); });
  uiElement->onShowKadraEvents.Add(this, &OfferBase::OnShow);
  uiElement->onHideKadraEvents.Add(this, &OfferBase::OnHide);
}

bool OfferWithIntervals::IsAvaliable() const {
  return !IntervalsInMinutes().IsEmpty() && Time::UtcNow() >= UnavailableUntil();
}

void OfferWithIntervals::Init() {
  OfferBase::Init();
  // An offer that has never been shown waits out its first interval too.
  if (!IntervalsInMinutes().IsEmpty() && UnavailableUntil() == 0 && ShownCount() == 0) BeginPause();
}

void OfferWithIntervals::Processed(bool accepted) {
  ShownCount().SetValue(ShownCount() + 1);
  BeginPause();
  OfferBase::Processed(accepted);
}

void OfferWithIntervals::BeginPause() {
  List<int> intervals = IntervalsInMinutes();
  // With intervals 10, 60 and -1, a count of 0 gives 10 minutes, 1 gives 60, and from 2 on the
  // offer never returns.
  int64_t minutes = intervals.IsEmpty() ? -1 : intervals[std::clamp(ShownCount().Value(), 0, intervals.Count() - 1)];
  UnavailableUntil().SetValue(minutes < 0 ? INT64_MAX : Time::UtcNow() + minutes * 60'000);
}

}  // namespace game
