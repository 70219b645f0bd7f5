#pragma once

#include "ui/core/AnimationList.h"
#include "ui/core/Clickable.h"
#include "ui/sound/SoundClipAction.h"

namespace game {

enum class WaitForSingleAnimation { None = 0, WaitForAnimation = 2 };
ENUM_NAMES(WaitForSingleAnimation, None, WaitForAnimation)

// A button. What its click leads to comes at once, or when its click animations have ended.
class UIButtonBase : public Clickable {
  DESCRIBED(UIButtonBase, Clickable)

 public:
  FIELD(onEnableAnimations, AnimationList);
  FIELD(onClickAnimations, AnimationList);
  FIELD(soundWaitForAnimations, WaitForSingleAnimation) = WaitForSingleAnimation::None;
  FIELD(onClickSounds, List<SoundClipAction>);
  FIELD(kadraEventsWaitForAnimations, WaitForSingleAnimation) = WaitForSingleAnimation::WaitForAnimation;
  FIELD(onClickKadraEvent, WiredEvent);

  void Press() override;

  void OnCreate() override;  // overrides call it first, and OnEnabled as well
  void OnEnabled() override;

 protected:
  virtual void OnClickAnimationsCompleted();
  // Whether what waits so is due at the press, or at the end of the animations. Without any that never comes.
  bool IsDue(WaitForSingleAnimation wait, bool isAtEnd) const {
    return (wait == WaitForSingleAnimation::WaitForAnimation && !onClickAnimations.IsEmpty()) == isAtEnd;
  }

 private:
  void OnAnyClickAnimationCompleted();
  void RunClick(bool isAtEnd);
};

}  // namespace game
