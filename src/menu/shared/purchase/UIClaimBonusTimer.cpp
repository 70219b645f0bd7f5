/*
 * Fills the slider to the full duration and lets it drain to zero in that time, and reaching zero
 * hides the offer. Each showing starts it afresh, while a cancel button stops the drain and leaves
 * the offer open.
 */
#include "menu/shared/purchase/UIClaimBonusTimer.h"

#include "engine/canvas/Slider.h"
#include "engine/world/Object.h"
#include "models/TitleSettings.h"
#include "online/TesselManager.h"
#include "online/data/Title.h"

namespace game {

REGISTER(UIClaimBonusTimer);

void UIClaimBonusTimer::OnFirstFrame() {
  if (!uiElement) uiElement = GetInParents<UIElementBase>();
  uiElement->onShowKadraEvents.Add(this, &UIClaimBonusTimer::OnShow);
  timeSlider->onMinValueReached.Add(this, &UIClaimBonusTimer::OnMinValueReached);
  for (const Ref<UIButtonBase>& button : cancelButtons) button->onClickKadraEvent.Add(this, &UIClaimBonusTimer::Cancel);
  // The offer may have been shown before the listener was added, so its state is checked once
  // here.
  uiElement->IsVisible() ? OnShow() : OnHide();
}

void UIClaimBonusTimer::OnShow() {
  constexpr float kLongest = 1000;
  if (TesselManager::HasInstanceCheck()) duration = Title::Settings->Ads.Value->claimBonusRewardTimer;
  // A duration below 0 or above 1000 switches the timer off, and the offer then stays without a
  // bar. Exactly 0 and 1000 still run.
  if (duration < 0 || duration > kLongest) return Cancel();
  Slider& slider = *(timeSlider->slider ? timeSlider->slider : timeSlider->Get<Slider>());
  slider.SetMin(0);
  slider.SetMax(duration);
  slider.SetValue(duration);
  timeSlider->tweenDuration = duration;
  timeSlider->GetObject()->SetActive(true);
  timeSlider->Tween(0);
}

void UIClaimBonusTimer::OnHide() { timeSlider->GetObject()->SetActive(false); }
void UIClaimBonusTimer::OnMinValueReached() { uiElement->Hide(); }

void UIClaimBonusTimer::Cancel() {
  // Without the pause the hidden bar could still reach zero and hide the offer.
  Tween(timeSlider->Tweener()).Pause();
  OnHide();
}

}  // namespace game
