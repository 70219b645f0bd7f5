/*
 * Ties sound actions to the start, switching on, switching off and destruction of an object. Each
 * hook passes its moment to InvokeOn, which picks the actions by their mask. Other code can run or
 * stop them by index or all together, and the mask plays no part in that.
 */
#pragma once

#include "engine/world/Component.h"
#include "ui/sound/SoundClipAction.h"

namespace game {

// Each moment has a bit of its own, so that they combine: OnEnabled|OnDisabled is 2 + 4 = 6.
enum class MonoEvents { None = 0, OnStart = 1, OnEnabled = 2, OnDisabled = 4, OnDestroying = 8 };
ENUM_NAMES(MonoEvents, None, OnStart, OnEnabled, OnDisabled, OnDestroying)

struct SoundClipActionExtended : SoundClipEnhancedAction {
  DESCRIBED(SoundClipActionExtended, SoundClipEnhancedAction)
  FIELD(invokeOn, MonoEvents) = MonoEvents::None;  // "OnEnabled|OnDisabled"

 protected:
  const ClassInfo& Info() const override { return ClassOf<SoundClipActionExtended>(); }
};

// Sounds at the moments of its object's life, or whenever something calls for them.
class SoundTrigger : public Component {
  DESCRIBED(SoundTrigger, Component)

 public:
  FIELD(soundClipActions, List<SoundClipActionExtended>);

  // The index must lie within soundClipActions.
  CALLABLE(Invoke, int) void Invoke(int index) { soundClipActions[index].Invoke(); }
  CALLABLE(InvokeAll) void InvokeAll();
  CALLABLE(Stop, int) void Stop(int index) { soundClipActions[index].Stop(); }
  CALLABLE(StopAll) void StopAll();

  void OnFirstFrame() override { InvokeOn(MonoEvents::OnStart); }
  void OnEnabled() override { InvokeOn(MonoEvents::OnEnabled); }
  void OnDisabled() override { InvokeOn(MonoEvents::OnDisabled); }
  void OnDestroying() override { InvokeOn(MonoEvents::OnDestroying); }

 private:
  void InvokeOn(MonoEvents moment);
};

}  // namespace game
