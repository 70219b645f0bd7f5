#pragma once

#include "ui/core/NavigatioEvent.h"
#include "ui/core/UIElementBase.h"

namespace game {

// An element that the canvas knows: others open it by its name, and it leads on to others.
class UIElement : public UIElementBase {
  DESCRIBED(UIElement, UIElementBase)

 public:
  static constexpr int kUnassigned = INT_MIN;

  FIELD(mID, ElementID) = kUnassigned;  // its object's name, unless content says another; once in a scene
  FIELD(group, ElementID);
  FIELD(navWaitForAnimations, WaitForAnimations) = WaitForAnimations::OnHide;
  FIELD(onShowNavEvents, List<NavigatioEvent>);
  FIELD(onHideNavEvents, List<NavigatioEvent>);
  FIELD(onBackButtonNavEvents, List<NavigatioEvent>);
  FIELD(onBackButtonKadraEvents, WiredEvent);

  ElementID GetID() const { return mID == kUnassigned ? ElementID(Name()) : mID; }

  void Show() override;
  void Hide() override;
  void OnShow() override;
  void OnBackButtonPressed();

  void OnDestroying() override;

 protected:
  void InvokeNavigation(WaitForAnimations moment, bool isAtEnd) override;
};

}  // namespace game
