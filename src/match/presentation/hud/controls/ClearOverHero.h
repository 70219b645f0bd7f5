#pragma once

#include "engine/canvas/UiRect.h"
#include "foundation/core/Engine.h"

namespace game {

class Hero;

// Lets the player see his hero, or any, through what lies over him. It fades its object's CanvasGroup.
class ClearOverHero : public Component {
  DESCRIBED(ClearOverHero, Component)

 public:
  FIELD(shape, Ref<UiRect>);  // what is seen of the control, if that is smaller than its own
  FIELD(isRound, bool) = true;
  FIELD(isForAll, bool) = false;  // heroes, not only his
  FIELD(clearAlpha, float) = 0.33f;
  FIELD(fadeDuration, float) = 0.15f;  // seconds

  void OnLateFrame() override;

 private:
  bool IsOverAny() const;
  bool IsOver(Hero& hero) const;
};

}  // namespace game
