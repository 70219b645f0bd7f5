#pragma once

#include "ui/core/NavigatioEvent.h"
#include "ui/core/UIAutonomeElement.h"
#include "ui/core/UIItemGroup.h"

namespace game {

// Elements that show one at a time.
class UIAutonomeElementGroup : public UIItemGroup<UIAutonomeElement, ElementAction> {
  DESCRIBED(UIAutonomeElementGroup, UIItemGroupBase)

 public:
  void SetState(UIAutonomeElement* element, ElementAction newState) override;  // Toggle changes nothing

 protected:
  bool IsOn(const UIAutonomeElement& element) const override { return element.IsVisible(); }
  bool Turn(UIAutonomeElement& element, bool on) override;
};

}  // namespace game
