#pragma once

#include "ui/core/UIElementBase.h"

namespace game {

// Has events of its own at the shows and hides of an element above it.
class UIElementChild : public Component {
  DESCRIBED(UIElementChild, Component)

 public:
  FIELD(kadraEventsWaitForAnimations, WaitForAnimations) = WaitForAnimations::OnHide;
  FIELD(onShowKadraEvents, WiredEvent);
  FIELD(onHideKadraEvents, WiredEvent);
  FIELD(parentElement, Ref<UIElementBase>);  // the nearest one, unless content names it

  void OnShow() { Raise(WaitForAnimations::OnShow, false); }
  void OnHide() { Raise(WaitForAnimations::OnHide, false); }
  void OnVisiable() { Raise(WaitForAnimations::OnShow, true); }
  void OnInVisiable() { Raise(WaitForAnimations::OnHide, true); }

  void OnCreate() override;
  void OnDestroying() override;

 private:
  void Raise(WaitForAnimations moment, bool isAtEnd) const;
};

}  // namespace game
