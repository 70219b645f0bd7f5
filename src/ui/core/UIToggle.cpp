/*
 * Switches a toggle on or off and sets off what belongs to the new side. A press goes through
 * SetState to the group, if there is one, which calls back ApplyState; without a group ApplyState
 * is called directly. ApplyState stores the state, tells listeners and restarts the animations,
 * while RunEffects is called once at the start and again when the animations have ended.
 */
#include "ui/core/UIToggle.h"

#include "ui/core/UIToggleGroup.h"

namespace game {

REGISTER(UIToggle);

void UIToggle::OnCreate() {
  // The group ignores toggles it doesn't contain, so until this is done SetState has no effect on
  // a grouped toggle.
  if (toggleGroup) toggleGroup->Register(this);
  onEnableAnimations.AssignParams(TweenIDs::onEnable, *this);
  onSelectAnimations.AssignParams(TweenIDs::onSelect, *this);
  onSelectAnimations.OnAnyDone(this, &UIToggle::OnAnySelectedAnimationCompleted);
  onDeselectAnimations.AssignParams(TweenIDs::onDeSelect, *this);
  onDeselectAnimations.OnAnyDone(this, &UIToggle::OnAnyDeselectAnimationCompleted);
}

void UIToggle::OnFirstFrame() {
  // The state is the one already stored, so onStateChanged isn't raised, but validation is skipped
  // and the effects of that side still run.
  ApplyState(state, true);
  AnimationsOf(IsOn()).Complete();  // nobody has just switched it
}
void UIToggle::OnEnabled() { onEnableAnimations.Restart(); }
void UIToggle::OnDestroying() {
  if (toggleGroup) toggleGroup->Unregister(this);
}

// In a group the toggles share one time: a switch of one counts as the last click of the others,
// too.
double UIToggle::LastClickTime() const {
  return toggleGroup ? toggleGroup->LastSwitchTime : Clickable::LastClickTime();
}

void UIToggle::SetState(ToggleState newState) {
  if (toggleGroup)
    toggleGroup->SetState(this, newState);
  else
    ApplyState(newState, false);
}

bool UIToggle::ApplyState(ToggleState newState, bool skipValidation) {
  // The new state is stored before anyone is told, so a listener that asks State() gets the new
  // one.
  bool isNew = std::exchange(state, newState) != newState;
  if (!isNew && !skipValidation) return false;
  if (isNew) onStateChanged.Raise(newState);
  bool isSelected = newState == ToggleState::On;
  RunEffects(isSelected, false);
  AnimationsOf(isSelected).Restart();
  return true;
}

void UIToggle::OnAnySelectedAnimationCompleted() {
  // Called as single animations end; what waits must run only when the last of the list has
  // stopped.
  if (!onSelectAnimations.IsPlaying()) RunEffects(true, true);
}
void UIToggle::OnAnyDeselectAnimationCompleted() {
  if (!onDeselectAnimations.IsPlaying()) RunEffects(false, true);
}

void UIToggle::RunEffects(bool isSelected, bool isAtEnd) {
  auto side = isSelected ? WaitForSelectAnimation::OnSelect : WaitForSelectAnimation::OnDeselect;
  bool canWait = !AnimationsOf(isSelected).IsEmpty();
  // Lets each kind of effect run in just one of the two calls. If it waits for OnSelect and there
  // are select animations, it is due when isAtEnd is true; with an empty list canWait is false, so
  // it is due at the start instead of never.
  auto isDue = [&](WaitForSelectAnimation wait) { return (canWait && IsFlagSet(wait, side)) == isAtEnd; };
  if (isDue(soundWaitForAnimations)) InvokeAll(isSelected ? onSelectedSounds : onDeselectSounds);
  if (isDue(navWaitForAnimations)) InvokeAll(isSelected ? onSelectedNavigation : onDeselectNavigation);
  if (isDue(kadraEventsWaitForAnimations)) (isSelected ? onSelectedKadraEvent : onDeselectKadraEvent).RaiseGuarded();
}

}  // namespace game
