/*
 * Runs or stops a list of sound actions in its order, either all of them or those whose mask names
 * the moment.
 */
#include "ui/sound/SoundTrigger.h"

namespace game {

REGISTER(SoundClipActionExtended);
REGISTER(SoundTrigger);

void SoundTrigger::InvokeAll() {
  for (const SoundClipActionExtended& action : soundClipActions) action.Invoke();
}

void SoundTrigger::StopAll() {
  for (const SoundClipActionExtended& action : soundClipActions) action.Stop();
}

void SoundTrigger::InvokeOn(MonoEvents moment) {
  // One bit in common is enough, and None has none.
  for (const SoundClipActionExtended& action : soundClipActions)
    if (int(action.invokeOn) & int(moment)) action.Invoke();
}

}  // namespace game
