#include "ui/core/ActionTriggerBase.h"

#include "ui/core/UIButtonBase.h"
#include "ui/core/UIElementBase.h"
#include "ui/core/UIToggle.h"

namespace game {

REGISTER(ActionTriggerBase);

Ref<UIButtonBase> ActionTriggerBase::Button() const { return Get<UIButtonBase>(); }
Ref<UIToggle> ActionTriggerBase::Toggle() const { return Get<UIToggle>(); }
Ref<UIElementBase> ActionTriggerBase::Element() const { return GetInParents<UIElementBase>(); }

void ActionTriggerBase::OnCreate() {
  auto listen = [this](Trigger moment, auto source, auto event) {
    if (source && IsFlagSet(trigger, moment)) (source.Get()->*event).Add(this, &ActionTriggerBase::Invoke);
  };
  listen(Trigger::OnClicked, Button(), &UIButtonBase::onClickKadraEvent);
  listen(Trigger::OnSelected, Toggle(), &UIToggle::onSelectedKadraEvent);
  listen(Trigger::OnDeselected, Toggle(), &UIToggle::onDeselectKadraEvent);
  listen(Trigger::OnInteractable, Button(), &Clickable::onInteractable);
  listen(Trigger::OnInteractable, Toggle(), &Clickable::onInteractable);
  listen(Trigger::OnUninteractable, Button(), &Clickable::onUninteractable);
  listen(Trigger::OnUninteractable, Toggle(), &Clickable::onUninteractable);
  Ref<UIElementBase> element = Element();
  listen(Trigger::OnShow, element, &UIElementBase::onShowKadraEvents);
  // An element that is about to tell of its show does so in a moment: its objects wake before.
  if (element && IsFlagSet(trigger, Trigger::OnShow) && element->IsVisible() && !element->AreShowEventsDue()) Invoke();
  listen(Trigger::OnHide, element, &UIElementBase::onHideKadraEvents);
  InvokeOn(Trigger::OnCreate);
}

void ActionTriggerBase::InvokeOn(Trigger moment) {
  if (IsFlagSet(trigger, moment)) Invoke();
}

}  // namespace game
