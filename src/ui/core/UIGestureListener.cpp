/*
 * Answers each gesture that its entries' flags include, first with navigation and then with
 * events.
 */
#include "ui/core/UIGestureListener.h"

#include "ui/core/UIElement.h"

namespace game {

REGISTER(NavigationGesture);
REGISTER(KadraEventGesture);
REGISTER(UIGestureListener);

void UIGestureListener::OnCreate() {
  uiElement = Get<UIElement>();
  UIGestureManager::RegisterListener(this);
}

void UIGestureListener::OnGestureEvent(const GestureEvent& gesture) {
  // An element halfway through a show or hide doesn't count as shown. Without an element, an
  // active hierarchy is enough.
  bool isShown = GetObject()->IsActiveInHierarchy() && (!uiElement || uiElement->State() == ElementState::Visiable);
  if (triggerOnlyWhenObjectIsActive && !isShown) return;
  for (const NavigationGesture& entry : List(navigation))
    if (IsFlagSet(entry.when, gesture.type)) entry.navigationEvent.Invoke();
  for (const KadraEventGesture& entry : kadraEvents)
    if (IsFlagSet(entry.when, gesture.type)) entry.kadraEvent.RaiseGuarded();
}

}  // namespace game
