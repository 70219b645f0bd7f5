/*
 * Pairs sets of gesture types with a navigation step or a wired event. A listener joins the
 * manager's list when created and leaves it when destroyed; in between the manager hands it each
 * gesture.
 */
#pragma once

#include "engine/world/WiredEvent.h"
#include "ui/core/NavigatioEvent.h"
#include "ui/core/UIGestureManager.h"

namespace game {

class UIElement;

struct NavigationGesture {
  DESCRIBED(NavigationGesture)
  FIELD(when, GestureType) = GestureType::None;  // "OnSwipeLeft|OnBackButtonPressed"
  FIELD(navigationEvent, NavigatioEvent);
};

struct KadraEventGesture {
  DESCRIBED(KadraEventGesture)
  FIELD(when, GestureType) = GestureType::None;
  FIELD(kadraEvent, WiredEvent);
};

// Leads on when the player swipes or taps anywhere.
class UIGestureListener : public Component {
  DESCRIBED(UIGestureListener, Component)

 public:
  FIELD(navigation, List<NavigationGesture>);
  FIELD(kadraEvents, List<KadraEventGesture>);
  FIELD(triggerOnlyWhenObjectIsActive, bool) = true;  // and its element has fully appeared

  // Tests all entries, so one gesture can set off several.
  void OnGestureEvent(const GestureEvent& gesture);

  void OnCreate() override;
  void OnDestroying() override { UIGestureManager::UnregisterListener(this); }

 private:
  // Looked up on its own object in OnCreate(); may be null.
  Ref<UIElement> uiElement;
};

}  // namespace game
