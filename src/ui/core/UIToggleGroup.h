#pragma once

#include "ui/core/UIItemGroup.h"
#include "ui/core/UIToggle.h"

namespace game {

// Toggles of which one is on: tabs, filters, choices.
class UIToggleGroup : public UIItemGroup<UIToggle, ToggleState> {
  DESCRIBED(UIToggleGroup, UIItemGroupBase)

 public:
  void SetState(UIToggle* toggle, ToggleState newState) override;

 protected:
  bool IsOn(const UIToggle& toggle) const override { return toggle.IsOn(); }
  bool Turn(UIToggle& toggle, bool on) override;
};

}  // namespace game
