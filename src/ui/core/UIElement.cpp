/*
 * Sends shows and hides through the canvas by id, and sets off the navigation lists at the start
 * or end of a transition.
 */
#include "ui/core/UIElement.h"

#include "ui/core/UICanvas.h"

namespace game {

REGISTER(UIElement);

void UIElement::Show() {
  if (!IsVisible()) UICanvas::ShowElement(GetID(), true);
}
void UIElement::Hide() {
  if (IsVisible()) UICanvas::ShowElement(GetID(), false);
}

void UIElement::OnShow() {
  // Comes before the base's visibility check, so the parent is asked to show even when this
  // element already counts as visible.
  if (IsFlagSet(hierarchyActions, HierarchyActions::ShowParent) && ParentElement()) ParentElement()->Show();
  UIElementBase::OnShow();
}

void UIElement::InvokeNavigation(WaitForAnimations moment, bool isAtEnd) {
  // With the default flag, OnHide, show navigation goes out at the start and hide navigation at
  // the end.
  if (IsFlagSet(navWaitForAnimations, moment) == isAtEnd)
    InvokeAll(moment == WaitForAnimations::OnShow ? onShowNavEvents : onHideNavEvents);
}

void UIElement::OnBackButtonPressed() {
  if (!IsVisible()) return;
  InvokeAll(onBackButtonNavEvents);
  onBackButtonKadraEvents.RaiseGuarded();
}

void UIElement::OnDestroying() {
  UIElementBase::OnDestroying();
  if (UICanvas::HasInstance()) UICanvas::RemoveUIElement(this);
}

}  // namespace game
