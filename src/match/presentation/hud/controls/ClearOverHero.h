#pragma once

#include "engine/canvas/UiRect.h"
#include "foundation/core/Engine.h"

namespace game {

// Lets the player see his hero through a control that lies over him. It fades its object's CanvasGroup.
class ClearOverHero : public Component {
  DESCRIBED(ClearOverHero, Component)

 public:
  FIELD(shape, Ref<UiRect>);  // what is seen of the control, if that is smaller than its own
  FIELD(isRound, bool) = true;
  FIELD(clearAlpha, float) = 0.33f;
  FIELD(fadeDuration, float) = 0.15f;  // seconds

  void OnLateFrame() override;

 private:
  bool IsOver(const Rect& hero) const;  // on the screen
};

}  // namespace game
