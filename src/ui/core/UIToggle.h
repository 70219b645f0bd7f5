#pragma once

#include "foundation/core/Flags.h"
#include "ui/core/AnimationList.h"
#include "ui/core/Clickable.h"
#include "ui/core/NavigatioEvent.h"
#include "ui/sound/SoundClipAction.h"

namespace game {

class UIToggleGroup;

enum class ToggleState { Off, On };
ENUM_NAMES(ToggleState, Off, On)

enum class WaitForSelectAnimation { None = 0, OnSelect = 2, OnDeselect = 4 };
ENUM_NAMES(WaitForSelectAnimation, None, OnSelect, OnDeselect)

// A switch. What it leads to comes at once, or when the animations of that side have ended. It shows its first state,
// with all that belongs to that and at once, in its first frame.
class UIToggle : public Clickable {
  DESCRIBED(UIToggle, Clickable)

 public:
  FIELD(onEnableAnimations, AnimationList);
  FIELD(onSelectAnimations, AnimationList);
  FIELD(onDeselectAnimations, AnimationList);
  FIELD(soundWaitForAnimations, WaitForSelectAnimation) = WaitForSelectAnimation::None;
  FIELD(onSelectedSounds, List<SoundClipAction>);
  FIELD(onDeselectSounds, List<SoundClipAction>);
  FIELD(navWaitForAnimations, WaitForSelectAnimation) = WaitForSelectAnimation::OnSelect;
  FIELD(onSelectedNavigation, List<NavigatioEvent>);
  FIELD(onDeselectNavigation, List<NavigatioEvent>);
  FIELD(kadraEventsWaitForAnimations, WaitForSelectAnimation) = WaitForSelectAnimation::OnSelect;
  FIELD(onSelectedKadraEvent, WiredEvent);
  FIELD(onDeselectKadraEvent, WiredEvent);
  FIELD(toggleGroup, Ref<UIToggleGroup>);
  Event<ToggleState> onStateChanged;

  ToggleState State() const { return state; }
  bool IsOn() const { return state == ToggleState::On; }
  void SetState(ToggleState newState);  // as far as its group allows
  CALLABLE(SetState, bool) void SetState(bool isOn) { SetState(isOn ? ToggleState::On : ToggleState::Off); }
  void SwitchState() { SetState(!IsOn()); }
  void Press() override { SwitchState(); }
  bool ApplyState(ToggleState newState, bool skipValidation);  // whatever the group says; false when nothing changed

  double LastClickTime() const override;  // the group's last switch, if it has one

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEnabled() override;
  void OnDestroying() override;

 private:
  void OnAnySelectedAnimationCompleted();
  void OnAnyDeselectAnimationCompleted();
  void RunEffects(bool isSelected, bool isAtEnd);
  const AnimationList& AnimationsOf(bool isSelected) const {
    return isSelected ? onSelectAnimations : onDeselectAnimations;
  }

  FIELD(state, ToggleState) = ToggleState::Off;
};

}  // namespace game
