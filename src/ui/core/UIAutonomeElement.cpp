#include "ui/core/UIAutonomeElement.h"

#include "ui/core/UIAutonomeElementGroup.h"

namespace game {

REGISTER(UIAutonomeElement);

void UIAutonomeElement::Initialize() {
  UIElementBase::Initialize();
  if (elementGroup) elementGroup->Register(this);
}

void UIAutonomeElement::OnDestroying() {
  UIElementBase::OnDestroying();
  if (elementGroup) elementGroup->Unregister(this);
}

void UIAutonomeElement::Show() {
  if (elementGroup) Initialize();  // hidden from the start, it has had no hook to join its group in
  if (!elementGroup)
    OnShow();
  else if (!IsVisible())
    elementGroup->SetState(this, ElementAction::Show);
}

void UIAutonomeElement::Hide() {
  if (!elementGroup)
    OnHide();
  else if (IsVisible())
    elementGroup->SetState(this, ElementAction::Hide);
}

}  // namespace game
