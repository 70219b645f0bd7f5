#include "ui/core/UIButtonBase.h"

#include "ui/core/NavigatioEvent.h"

namespace game {

REGISTER(UIButtonBase);

void UIButtonBase::OnCreate() {
  onEnableAnimations.AssignParams(TweenIDs::onEnable, *this);
  onClickAnimations.AssignParams(TweenIDs::onClick, *this);
  onClickAnimations.OnAnyDone(this, &UIButtonBase::OnAnyClickAnimationCompleted);
}

void UIButtonBase::OnEnabled() { onEnableAnimations.Restart(); }

void UIButtonBase::Press() {
  RunClick(false);
  onClickAnimations.Restart();
}

void UIButtonBase::OnAnyClickAnimationCompleted() {
  if (!onClickAnimations.IsPlaying()) OnClickAnimationsCompleted();
}

void UIButtonBase::OnClickAnimationsCompleted() { RunClick(true); }

void UIButtonBase::RunClick(bool isAtEnd) {
  if (IsDue(soundWaitForAnimations, isAtEnd)) InvokeAll(onClickSounds);
  if (IsDue(kadraEventsWaitForAnimations, isAtEnd)) onClickKadraEvent.RaiseGuarded();
}

}  // namespace game
