#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/core/UIButtonBase.h"
#include "ui/core/UIElementBase.h"
#include "ui/core/UIExtendedSlider.h"

namespace game {

// A bar that drains while a bonus is offered, and hides the offer when it is empty.
class UIClaimBonusTimer : public Component {
  DESCRIBED(UIClaimBonusTimer, Component)

 public:
  FIELD(uiElement, Ref<UIElementBase>);  // the offer; the nearest above, unless content names one
  FIELD(timeSlider, Ref<UIExtendedSlider>);
  FIELD(cancelButtons, List<Ref<UIButtonBase>>);
  FIELD(duration, float) = 6;  // the title data's, where there is a session

  void OnShow();
  void OnHide();
  void OnMinValueReached();
  void Cancel();  // the offer stays

  void OnFirstFrame() override;
};

}  // namespace game
