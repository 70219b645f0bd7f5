#pragma once

#include "ui/core/NavigatioEvent.h"
#include "ui/core/UIButtonBase.h"

namespace game {

// A button that leads to other elements.
class UIButton : public UIButtonBase {
  DESCRIBED(UIButton, UIButtonBase)

 public:
  FIELD(navWaitForAnimations, WaitForSingleAnimation) = WaitForSingleAnimation::WaitForAnimation;
  FIELD(onClickNavigation, List<NavigatioEvent>);

  void Press() override;

 protected:
  void OnClickAnimationsCompleted() override;
};

// One that doesn't, as on a pop-up.
class UIAutonomeButton : public UIButtonBase {
  DESCRIBED(UIAutonomeButton, UIButtonBase)
};

}  // namespace game
