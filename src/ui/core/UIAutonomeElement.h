#pragma once

#include "ui/core/UIElementBase.h"

namespace game {

class UIAutonomeElementGroup;

// An element outside the canvas's registry, for what code shows or what is made again and again. Its group, if it has
// one, decides.
class UIAutonomeElement : public UIElementBase {
  DESCRIBED(UIAutonomeElement, UIElementBase)

 public:
  FIELD(elementGroup, Ref<UIAutonomeElementGroup>);

  void Show() override;
  void Hide() override;

  void Initialize() override;
  void OnDestroying() override;
};

}  // namespace game
