#pragma once

#include "ui/core/UIElementBase.h"

namespace game {

class UIButtonBase;

// Shows again whichever of its elements was shown last: a menu comes back as it was left.
class UIElementSwitch : public Component {
  DESCRIBED(UIElementSwitch, Component)

 public:
  FIELD(elements, List<Ref<UIElementBase>>);
  FIELD(showButtons, List<Ref<UIButtonBase>>);
  FIELD(selectedIdx, int) = 0;

  CALLABLE(Show) void Show();

  void OnCreate() override;
};

}  // namespace game
