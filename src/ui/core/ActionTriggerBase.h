#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/core/Flags.h"

namespace game {

class UIButtonBase;
class UIElementBase;
class UIToggle;

// Does one thing whenever something happens to the button or toggle beside it, to the element around it, or to itself.
class ActionTriggerBase : public Component {
  DESCRIBED(ActionTriggerBase, Component)

 public:
  enum class Trigger {
    None = 0,
    OnShow = 2,
    OnHide = 4,
    OnClicked = 8,
    OnSelected = 16,
    OnDeselected = 32,
    OnInteractable = 64,
    OnUninteractable = 128,
    OnCreate = 256,
    OnFirstFrame = 512,
    OnEnabled = 1024,
    OnDisabled = 2048,
  };
  FIELD(trigger, Trigger) = Trigger::None;  // "OnShow|OnClicked"

  CALLABLE(Invoke) virtual void Invoke() = 0;

  Ref<UIButtonBase> Button() const;
  Ref<UIToggle> Toggle() const;
  Ref<UIElementBase> Element() const;

  void OnCreate() override;  // overrides call these first
  void OnFirstFrame() override { InvokeOn(Trigger::OnFirstFrame); }
  void OnEnabled() override { InvokeOn(Trigger::OnEnabled); }
  void OnDisabled() override { InvokeOn(Trigger::OnDisabled); }

 private:
  void InvokeOn(Trigger moment);
};
ENUM_NAMES(ActionTriggerBase::Trigger, None, OnShow, OnHide, OnClicked, OnSelected, OnDeselected, OnInteractable,
           OnUninteractable, OnCreate, OnFirstFrame, OnEnabled, OnDisabled)

}  // namespace game
