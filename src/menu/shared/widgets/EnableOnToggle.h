#pragma once

#include "ui/core/UIToggle.h"

namespace game {

// The canvas group beside it shows while a toggle is on.
class EnableOnToggle : public Component {
  DESCRIBED(EnableOnToggle, Component)

 public:
  FIELD(toggle, Ref<UIToggle>);  // the nearest above, unless content names one
  FIELD(reversed, bool) = false;

  void Refresh(ToggleState state);
  void OnCreate() override;
};

}  // namespace game
