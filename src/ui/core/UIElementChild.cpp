/*
 * Registers with its element when created, and turns that element's notices into events of its
 * own.
 */
#include "ui/core/UIElementChild.h"

namespace game {

REGISTER(UIElementChild);

void UIElementChild::OnCreate() {
  if (!parentElement) parentElement = GetInParents<UIElementBase>();
  if (parentElement) parentElement->AddChild(this);
}

void UIElementChild::OnDestroying() {
  if (parentElement) parentElement->RemoveChild(this);
}

void UIElementChild::Raise(WaitForAnimations moment, bool isAtEnd) const {
  // By default show events go out at the start, hide events at the end.
  if (IsFlagSet(kadraEventsWaitForAnimations, moment) != isAtEnd) return;
  (moment == WaitForAnimations::OnShow ? onShowKadraEvents : onHideKadraEvents).RaiseGuarded();
}

}  // namespace game
