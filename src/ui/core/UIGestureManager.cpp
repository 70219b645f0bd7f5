#include "ui/core/UIGestureManager.h"

#include "engine/input/Input.h"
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
  const Input::Pointer& pointer = Input::Primary();
  if (pointer.wentDown) {
    lastMouseButtonDownTime = Clock::Now();
    lastMouseDownStartPos = pointer.position;
  }
  if (pointer.wentUp && LengthSquared(pointer.position - lastMouseDownStartPos) < m_Manager->swipeMinThreshold) {
    bool isShort = Clock::Now() - lastMouseButtonDownTime < 0.4;
    UIGestureManager::RaiseOnGestureEvent({.Position = pointer.position,
                                           .StartPosition = lastMouseDownStartPos,
                                           .EndPosition = pointer.position,
                                           .type = isShort ? GestureType::OnTap : GestureType::OnLongTap});
  }
  if (Input::WentBack()) UIGestureManager::RaiseOnGestureEvent({.type = GestureType::OnBackButtonPressed});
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
    if (!isMoving && touch.phase != TouchPhase::Ended) continue;
    fingerDownPosition = touch.position;
    Detect();
  }
}

bool SwipeDetectorModule::SwipeDistanceCheckMet() const {
  return std::max(VerticalMovementDistance(), HorizontalMovementDistance()) > minDistanceForSwipe;
}

void SwipeDetectorModule::Detect() {
  if (!SwipeDistanceCheckMet()) return;
  GestureType type = IsVerticalSwipe() ? (Way().y > 0 ? GestureType::OnSwipeUp : GestureType::OnSwipeDown)
                                       : (Way().x > 0 ? GestureType::OnSwipeRight : GestureType::OnSwipeLeft);
  GestureEvent swipe{.StartPosition = fingerDownPosition, .EndPosition = fingerUpPosition, .type = type};
  fingerUpPosition = fingerDownPosition;
  UIGestureManager::RaiseOnGestureEvent(swipe);
}

}  // namespace game
