/*
 * Reads the touches each frame and turns them into gestures. The swipe module measures movement,
 * the tap module pairs each finger's press with its release, and both hand their result to
 * RaiseOnGestureEvent(). That tells the registered listeners first, then the notice for the
 * gesture's type, then OnAnyEvent.
 */
#include "ui/core/UIGestureManager.h"

#include "engine/world/Clock.h"
#include "ui/core/UIGestureListener.h"

namespace game {

REGISTER(UIGestureManager);

void UIGestureManager::OnCreate() {
  HasInstanceCheck();
  swipeModule.SetUp(this);
  swipeModule.SetParams(detectSwipesOnlyOnRelease, swipeMinThreshold);
  gestureModule.SetUp(this);
}

void UIGestureManager::OnEachFrame() {
  swipeModule.Update();
  gestureModule.Update();
}

void UIGestureManager::OnDestroying() {
  MonoSingleton::OnDestroying();
  Listeners->Clear();
}

void UIGestureManager::RegisterListener(UIGestureListener* listener) { Listeners->Add(listener); }
void UIGestureManager::UnregisterListener(UIGestureListener* listener) { Listeners->Remove(listener); }

void UIGestureManager::RaiseOnGestureEvent(const GestureEvent& gesture) {
  // A copy, since a listener may register or unregister others while it answers; one destroyed
  // meanwhile is skipped by the null check.
  List<Ref<UIGestureListener>> listeners = *Listeners;
  for (int i = listeners.Count() - 1; i >= 0; --i)
    if (listeners[i]) Guard(listeners[i]->Name(), [&] { listeners[i]->OnGestureEvent(gesture); });

  static constexpr std::pair<GestureType, const GestureNotice*> kNotices[] = {
      {GestureType::OnTap, &OnTap},
      {GestureType::OnLongTap, &OnLongTap},
      {GestureType::OnBackButtonPressed, &OnBackButtonPressed},
      {GestureType::OnSwipeUp, &OnSwipeUp},
      {GestureType::OnSwipeDown, &OnSwipeDown},
      {GestureType::OnSwipeLeft, &OnSwipeLeft},
      {GestureType::OnSwipeRight, &OnSwipeRight},
  };
  Guard("a gesture", [&] {
    for (auto [type, notice] : kNotices)
      if (type == gesture.type) (*notice)->Raise(gesture);
    OnAnyEvent->Raise(gesture);
  });
}

// ---- Taps

void GestureDetectorModule::Update() {
  for (const Touch& touch : Input::Touches()) {
    if (touch.phase == TouchPhase::Began) m_Presses.push_back({touch.id, Clock::Now(), touch.position});
    if (touch.phase >= TouchPhase::Ended || touch.isUp) End(touch);  // with the click, however long a frame takes
  }
  if (Input::WentBack()) UIGestureManager::RaiseOnGestureEvent({.type = GestureType::OnBackButtonPressed});
}

void GestureDetectorModule::End(const Touch& touch) {
  auto found = std::ranges::find(m_Presses, touch.id, &Press::pointer);
  // A release can be seen twice, by isUp and later by its phase. The first removes the press, so
  // the second ends here and no tap is doubled.
  if (found == m_Presses.end()) return;
  // Copied because erasing invalidates the iterator.
  const Press press = *found;
  m_Presses.erase(found);
  // A finger that ended too far from where it began was not tapping.
  if (touch.phase == TouchPhase::Canceled || Distance(touch.position, press.place) > Input::TapReach()) return;
  // Judged on release: 0.3 seconds make a tap, 0.4 or more a long tap, and holding alone raises
  // nothing.
  const bool isShort = Clock::Now() - press.time < 0.4;
  UIGestureManager::RaiseOnGestureEvent({.Position = touch.position,
                                         .StartPosition = press.place,
                                         .EndPosition = touch.position,
                                         .type = isShort ? GestureType::OnTap : GestureType::OnLongTap});
}

// ---- Swipes

void SwipeDetectorModule::SetParams(bool detectOnlyOnRelease, float minDistanceToDetect) {
  detectSwipeOnlyAfterRelease = detectOnlyOnRelease;
  minDistanceForSwipe = minDistanceToDetect;
}

void SwipeDetectorModule::Update() {
  for (const Touch& touch : Input::Touches()) {
    bool isMoving = touch.phase == TouchPhase::Moved && !detectSwipeOnlyAfterRelease;
    if (touch.phase == TouchPhase::Began) fingerUpPosition = fingerDownPosition = touch.position;
    // While detection waits for the release, movement is passed over and only the end is measured.
    // A canceled touch makes no swipe.
    if (!isMoving && touch.phase != TouchPhase::Ended) continue;
    fingerDownPosition = touch.position;
    Detect();
  }
}

bool SwipeDetectorModule::SwipeDistanceCheckMet() const {
  // Takes the longer axis, not the diagonal: with a threshold of 20, a move of 15 by 15 is no
  // swipe, though about 21 long.
  return std::max(VerticalMovementDistance(), HorizontalMovementDistance()) > minDistanceForSwipe;
}

void SwipeDetectorModule::Detect() {
  if (!SwipeDistanceCheckMet()) return;
  // A way of (30, -50) is mostly vertical and points down, so OnSwipeDown. Equal distances count
  // as horizontal.
  GestureType type = IsVerticalSwipe() ? (Way().y > 0 ? GestureType::OnSwipeUp : GestureType::OnSwipeDown)
                                       : (Way().x > 0 ? GestureType::OnSwipeRight : GestureType::OnSwipeLeft);
  GestureEvent swipe{.StartPosition = fingerDownPosition, .EndPosition = fingerUpPosition, .type = type};
  // The next swipe is measured from here, so a long drag can raise several. With a threshold of 20
  // and steps of 10, a drag of 60 raises one at 30 and one at 60.
  fingerUpPosition = fingerDownPosition;
  UIGestureManager::RaiseOnGestureEvent(swipe);
}

}  // namespace game
