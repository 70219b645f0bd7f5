#pragma once

#include "engine/input/Input.h"
#include "foundation/core/ModuleBase.h"
#include "foundation/core/MonoSingleton.h"

namespace game {

using engine::Touch;

class UIGestureListener;
class UIGestureManager;

enum class GestureType {
  None = 0,
  OnTap = 2,
  OnLongTap = 4,
  OnBackButtonPressed = 8,
  OnSwipeUp = 16,
  OnSwipeDown = 32,
  OnSwipeLeft = 64,
  OnSwipeRight = 128,
};
ENUM_NAMES(GestureType, None, OnTap, OnLongTap, OnBackButtonPressed, OnSwipeUp, OnSwipeDown, OnSwipeLeft, OnSwipeRight)

// In pixels. A swipe's start is where the finger is now, and its end where it began.
struct GestureEvent {
  Vector2 Position, StartPosition, EndPosition;
  GestureType type = GestureType::None;
};

// Taps of any finger, for another one may rest on the glass; and the back key.
class GestureDetectorModule : public ModuleBase<UIGestureManager> {
 public:
  void Update();

 private:
  struct Press {
    int pointer;
    double time;
    Vector2 place;
  };

  void End(const Touch& touch);

  std::vector<Press> m_Presses;
};

class SwipeDetectorModule : public ModuleBase<UIGestureManager> {
 public:
  void SetParams(bool detectOnlyOnRelease, float minDistanceToDetect);
  void Update();

  bool SwipeDistanceCheckMet() const;
  bool IsVerticalSwipe() const { return VerticalMovementDistance() > HorizontalMovementDistance(); }
  float VerticalMovementDistance() const { return std::abs(Way().y); }
  float HorizontalMovementDistance() const { return std::abs(Way().x); }

 private:
  Vector2 Way() const { return fingerDownPosition - fingerUpPosition; }
  void Detect();

  Vector2 fingerDownPosition;  // the latest
  Vector2 fingerUpPosition;    // where the present swipe began
  bool detectSwipeOnlyAfterRelease = true;
  float minDistanceForSwipe = 20;
};

// Makes gestures of what fingers do, and tells whoever listens.
//   UIGestureManager::OnTap->Add(this, &DropDown::Close);
class UIGestureManager : public MonoSingleton<UIGestureManager> {
  DESCRIBED(UIGestureManager, MonoSingleton<UIGestureManager>)

 public:
  FIELD(detectSwipesOnlyOnRelease, bool) = true;
  FIELD(swipeMinThreshold, float) = 20;  // pixels

  using GestureNotice = PerWorld<Event<GestureEvent>>;
  static inline GestureNotice OnAnyEvent, OnTap, OnLongTap, OnBackButtonPressed, OnSwipeUp, OnSwipeDown, OnSwipeLeft,
      OnSwipeRight;

  static void RegisterListener(UIGestureListener* listener);
  static void UnregisterListener(UIGestureListener* listener);
  static void RaiseOnGestureEvent(const GestureEvent& gesture);  // the last who registered hears it first

  void OnCreate() override;
  void OnEachFrame() override;
  void OnDestroying() override;

 private:
  static inline PerWorld<List<Ref<UIGestureListener>>> Listeners;
  GestureDetectorModule gestureModule;
  SwipeDetectorModule swipeModule;
};

}  // namespace game
