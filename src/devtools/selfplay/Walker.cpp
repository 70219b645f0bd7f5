/*
 * Finds a way through the menu with taps and drags. Press and GoHome are loops: each turn first
 * lets AnswerInterruption deal with whatever has come up, then tries for its own goal, then waits
 * kGlance. The answers are tried in a fixed order, and the first that succeeds ends the turn.
 * Patience bounds both loops: it is renewed by each interruption, and after 15 s without one they
 * give up with an error line.
 */
#include "devtools/selfplay/Walker.h"

#include "devtools/selfplay/Finger.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Graphic.h"
#include "engine/canvas/ScrollView.h"
#include "engine/graphics/Screen.h"
#include "engine/world/Clock.h"
#include "menu/economy/offers/OfferBase.h"
#include "menu/economy/result/RateMatchResultUI.h"
#include "menu/economy/rewards/RewardBonusAnimation.h"
#include "menu/economy/rewards/chest/MenuBoxScene.h"
#include "menu/economy/rewards/present/PresentBoxScene.h"
#include "menu/shell/MenuManager.h"
#include "menu/shell/start/LogInDialog.h"
#include "services/LocalAdScreen.h"
#include "telemetry/consent/PrivacyConsentForm.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"
#include "ui/widgets/UIBackKey.h"
#include "ui/windows/UILoadingWindow.h"
#include "ui/windows/UIPopup.h"

namespace game::Walker {
namespace {

constexpr double kPatience = 15;  // s; longer than the menu waits for the backend
constexpr float kInView = 0.3f;   // of a scroll view's size, from its middle

// True means that a tap was sent. The callers chain these results and stop at the first true, so
// one call taps one thing at most.
bool TryTap(const Ref<Component>& button) {
  if (!Finger::Reaches(button) || Finger::IsTooEarly(*button->Get<UiRect>())) return false;
  Finger::Tap(*button);
  return true;
}

template <class T>
bool TapAny(const List<Ref<T>>& buttons) {
  return std::ranges::any_of(buttons, [](const Ref<T>& button) { return TryTap(button); });
}

// ---- What interrupts

bool SignIn() {
  Ref<LogInDialog> dialog = Scenes::Find<LogInDialog>();
  return dialog && TryTap(dialog->guestButton);
}

bool ClosePopUp(const Ref<Component>& wanted) {
  for (const Ref<UIPopupWindow>& popUp : Scenes::FindAll<UIPopupWindow>()) {
    // The pop-up that holds the wanted button is left open, or Press would close the very window
    // it needs.
    if (!popUp->IsOpen() || (wanted && wanted->GetInParents<UIPopupWindow>() == popUp)) continue;
    // Close buttons go first; the pop-up's other buttons are tried when none of those can be
    // tapped.
    if (TapAny(popUp->closeButtons) || TapAny(popUp->GetAllInChildren<UIPopupButtonBase>(ActiveOnly))) return true;
  }
  return false;
}

bool Consent() {
  Ref<PrivacyConsentForm> form = Scenes::Find<PrivacyConsentForm>();
  return form && (TryTap(form->okButton) || TryTap(form->acceptButton));
}

bool DeclineOffer() {
  return std::ranges::any_of(Scenes::FindAll<OfferBase>(), [](const Ref<OfferBase>& offer) {
    return TapAny(offer->GetAllInChildren<UIBackKey>(ActiveOnly));
  });
}

bool OpenBox() {
  Ref<PresentBoxScene> present = Scenes::Find<PresentBoxScene>();
  if (!present && !Scenes::Find<MenuBoxScene>()) return false;
  // A present's own button is preferred. If it can't be tapped, or the box is of the other kind,
  // the middle of the screen is tapped, so the answer is true as long as such a scene exists.
  if (!present || !TryTap(present->Canvas->bottomRightButton)) Finger::Tap(Screen::Size() / 2);
  return true;
}

bool TakeReward() {
  if (!MenuManager::HasInstanceCheck()) return false;
  const RewardManager& rewards = *MenuManager::Inst()->rewardManager;
  return TryTap(rewards.bonus->skipButon) || TryTap(rewards.nextButton);
}

bool RateMatch() {
  Ref<RateMatchResultUI> question = Scenes::Find<RateMatchResultUI>();
  return question && !question->IsRated && TryTap(question->rateButton1);
}

// Taps nothing, yet counts as an interruption, so that a long advertisement or loading doesn't use
// up the patience.
bool MustWait() {
  return Scenes::Find<services::LocalAdScreen>() ||
         (UILoadingWindow::HasInstanceCheck() && UILoadingWindow::Inst()->IsVisible());
}

// ---- The way to a button

// Of the first scroll view above it that has it out of sight: from where to where a finger must go.
std::optional<std::pair<Vector2, Vector2>> DragTowards(const UiRect& rect) {
  if (!rect.GetObject()->IsActiveInHierarchy()) return {};
  for (const Ref<ScrollView>& view : rect.GetAllInParents<ScrollView>()) {
    auto corners = view->Get<UiRect>()->WorldCorners();
    Vector2 middle = Finger::Middle(*view->Get<UiRect>()), offset = Finger::Middle(rect) - middle;
    Vector2 reach = Vector2(corners[2] - corners[0]) * kInView;
    auto along = [](bool scrolls, float way, float most) {
      return scrolls && std::abs(way) > most ? std::copysign(most, way) : 0;
    };
    // The drag is twice `half`, so the button lands on the other side of the middle. In a view
    // 1000 high the reach is 300: a button 500 off is dragged by 600 and ends at -100, if the
    // content follows the finger. One that is 301 off ends at -299, still in view.
    Vector2 half(along(view->horizontal, offset.x, reach.x), along(view->vertical, offset.y, reach.y));
    // A view that already shows the button gives no drag, and the next one further out is looked
    // at.
    if (Length(half) > 0) return std::pair(middle + half, middle - half);
  }
  return {};
}

Text PathOf(const Transform& place) {
  return place.Parent() ? PathOf(*place.Parent()) + "/" + place.Name() : place.Name();
}

Text WhatLiesAt(Vector2 point) {
  Ref<Graphic> top = Canvas::GraphicAt(point);
  return top ? PathOf(*top->GetTransform()) : Text("nothing");
}

// Runs out only while nothing interrupts.
class Patience {
 public:
  bool IsOver() const { return Clock::Real() > m_End; }
  void Renew() { m_End = Clock::Real() + kPatience; }

 private:
  double m_End = Clock::Real() + kPatience;
};

}  // namespace

bool AnswerInterruption(const Ref<Component>& wanted) {
  // MustWait stands before the answers that follow it, so none of those taps while an
  // advertisement or the loading window is up.
  return SignIn() || ClosePopUp(wanted) || MustWait() || Consent() || OpenBox() || DeclineOffer() || TakeReward() ||
         RateMatch();
}

Routine Press(Ref<Component> button, std::function<bool()> isWanted) {
  // Asked again after each wait, since the button may be destroyed or lose its purpose in the
  // meantime.
  for (Patience patience; button && (!isWanted || isWanted());) {
    Ref<UiRect> rect = button->Get<UiRect>();
    if (AnswerInterruption(button)) {
      patience.Renew();
    } else if (TryTap(button)) {
      co_await NextFrame();  // in which it is heard
      // One tap ends the routine; what came of it is for the caller to find out.
      co_return;
    } else if (patience.IsOver()) {
      // Asked before the drag, or a button that can be dragged towards again and again would keep
      // the loop going for ever.
      co_return Log::Error(Format("The button {0} {1}. In its place lies {2}.", PathOf(*rect), Finger::Hindrance(*rect),
                                  WhatLiesAt(Finger::Middle(*rect))));
    } else if (auto drag = DragTowards(*rect)) {
      co_await Finger::Drag(drag->first, drag->second);
    }
    co_await RealSeconds(kGlance);
  }
}

Routine GoHome() {
  Ref<UIElement> home = MenuManager::Inst()->navigationManager.arenaElement;
  for (Patience patience; !home->IsVisible();) {
    if (AnswerInterruption())
      patience.Renew();
    else if (patience.IsOver())
      co_return Log::Error("No way leads home. In the middle lies " + WhatLiesAt(Screen::Size() / 2) + ".");
    else if (TapAny(Scenes::FindAll<UIBackKey>()))
      co_await RealSeconds(kGlance);  // until its motion has ended
    // After a back button this wait adds to the one above, 0.4 s in all.
    co_await RealSeconds(kGlance);
  }
}

}  // namespace game::Walker
