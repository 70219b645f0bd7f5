#pragma once

#include "engine/canvas/UiRect.h"
#include "engine/motion/TweenAnimation.h"
#include "ui/core/UIToggleGroup.h"

namespace game {

// A marker that goes to the toggle which is switched on.
class UIToggleGroupPointer : public Component {
  DESCRIBED(UIToggleGroupPointer, Component)
  NEEDS_TRANSFORM(UiRect)

 public:
  FIELD(group, Ref<UIToggleGroup>);
  FIELD(tweens, AnimationList);  // begin anew at each toggle
  FIELD(toggleShouldAdoptThisAsOwnChild, bool) = false;
  FIELD(preserveAnchoredPosition, bool) = false;  // below that toggle, it stands as it did at first

  void OnCreate() override;

 private:
  void OnItemStateChanged(UIToggle* toggle, ToggleState state);

  Ref<UIToggle> selectedToggle;
  Vector2 initialPos;
};

}  // namespace game
