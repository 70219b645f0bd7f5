#pragma once

#include "ui/sound/SoundIdentityReference.h"

namespace game {

enum class ClipAction { Play, Pause, Stop, None };
ENUM_NAMES(ClipAction, Play, Pause, Stop, None)

// What happens to a sound at some moment: "Click", or { "sound": "Click", "action": "Stop" }.
struct SoundClipAction : SoundIdentityReference {
  DESCRIBED(SoundClipAction, SoundIdentityReference)
  FIELD(action, ClipAction) = ClipAction::Play;
  FIELD(overrideVolume, bool) = false;
  FIELD(volume, float) = 1;
  FIELD(overridePitch, bool) = false;
  FIELD(pitch, float) = 1;
  FIELD(overrideWorldPosition, bool) = false;
  FIELD(worldPosition, Vector3);
  FIELD(overrideLoop, bool) = false;
  FIELD(loop, bool) = false;

  using SoundIdentityReference::Play;
  void Play() const override;
  virtual void Invoke() const;

 protected:
  const ClassInfo& Info() const override { return ClassOf<SoundClipAction>(); }
};

// The same in time: it begins after a delay, repeats in that rhythm, and stops by itself. Each of its operations
// cancels what is pending from the one before; the end of its owner doesn't.
struct SoundClipEnhancedAction : SoundClipAction {
  DESCRIBED(SoundClipEnhancedAction, SoundClipAction)
  FIELD(autoStop, bool) = false;
  FIELD(stopAfterDelay, float) = 1;
  FIELD(delay, float) = 0;
  FIELD(repeats, int) = 1;

  using SoundClipAction::Play;
  void Play() const override;
  void Pause() const override;
  void Stop() const override;

 protected:
  const ClassInfo& Info() const override { return ClassOf<SoundClipEnhancedAction>(); }

 private:
  bool IsDelayed() const { return delay > 0.005f; }
  void RunOnce(void (SoundClipAction::*operation)() const) const;
  void CancelPending() const;

  mutable int assignedTask = 0;
  mutable int assignedAutoStopTask = 0;
};

}  // namespace game
