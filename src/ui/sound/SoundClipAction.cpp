/*
 * Runs a configured sound action, either at once or through TaskMaster with a delay, repeats and
 * an automatic stop. Invoke calls the virtual Play, Pause or Stop, so the enhanced type adds its
 * timing there. Each of the enhanced operations first cancels the tasks whose numbers are still
 * kept.
 */
#include "ui/sound/SoundClipAction.h"

#include "foundation/time/TaskMaster.h"

namespace game {

REGISTER(SoundClipAction);
REGISTER(SoundClipEnhancedAction);

void SoundClipAction::Play() const {
  Play(overrideVolume ? volume : kOwnVolume, overridePitch ? pitch : kOwnPitch,
       overrideLoop ? std::optional(loop) : std::nullopt,
       overrideWorldPosition ? std::optional(worldPosition) : std::nullopt);
}

void SoundClipAction::Invoke() const {
  switch (action) {
    case ClipAction::Play:
      return Play();
    case ClipAction::Pause:
      return Pause();
    case ClipAction::Stop:
      return Stop();
    case ClipAction::None:
      return;
  }
}

namespace {

// A copy without its timing: it outlives its owner, and running it cancels nothing.
Callback<> Plain(const SoundClipAction& action, void (SoundClipAction::*operation)() const) {
  // The copy is cut down to a plain SoundClipAction, so the virtual call through the pointer ends
  // in the base version. On the enhanced object it would come back to the timed one and schedule
  // again.
  return [action = SoundClipAction(action), operation] { (action.*operation)(); };
}

}  // namespace

void SoundClipEnhancedAction::Play() const {
  CancelPending();
  if (repeats <= 1 && !IsDelayed())
    SoundClipAction::Play();
  else
    assignedTask =
        TaskMaster::Inst()->Actions.AddRepeating(Plain(*this, &SoundClipAction::Play), delay, repeats, delay, true);
  // The time counts from this call, not from the delayed start: with a delay of 0.5 and
  // stopAfterDelay 1 the stop is due at 1 s.
  if (autoStop) assignedAutoStopTask = TaskMaster::AddDelayed(Plain(*this, &SoundClipAction::Stop), stopAfterDelay);
}

void SoundClipEnhancedAction::Pause() const { RunOnce(&SoundClipAction::Pause); }
void SoundClipEnhancedAction::Stop() const { RunOnce(&SoundClipAction::Stop); }

void SoundClipEnhancedAction::RunOnce(void (SoundClipAction::*operation)() const) const {
  CancelPending();
  if (IsDelayed())
    assignedTask = TaskMaster::AddDelayed(Plain(*this, operation), delay);
  else
    Plain(*this, operation)();
}

void SoundClipEnhancedAction::CancelPending() const {
  for (int* task : {&assignedTask, &assignedAutoStopTask})
    if (*task) *task = TaskMaster::Inst()->Actions.Remove(*task);
}

}  // namespace game
