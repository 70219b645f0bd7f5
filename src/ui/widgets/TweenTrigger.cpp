/*
 * Applies one action to each target in the order of the list. The hooks for start, enabling and
 * disabling end here, as do calls from outside.
 */
#include "ui/widgets/TweenTrigger.h"

namespace game {

REGISTER(TweenTrigger);

void TweenTrigger::DoAction(TweenAction action) {
  using enum TweenAction;
  // Every entry of the list must be set, since it is used without a check.
  for (const Ref<TweenAnimation>& target : targets) switch (action) {
      case None:
        break;
      case RecreateAndPlay:
        target->Rebuild();
        // The rebuilt animation still has to be started, so this goes on into Play.
        [[fallthrough]];
      case Play:
        target->Play();
        break;
      case Pause:
        target->Pause();
        break;
      case Restart:
        target->Restart();
        break;
      case Rewind:
        target->Rewind();
        break;
      case Kill:
        target->Kill();
        break;
      case Complete:
        target->Complete();
        break;
      case PlayBackwards:
        target->PlayBackwards();
        break;
      case PlayForward:
        target->PlayForward();
        break;
      case TogglePause:
        target->TogglePause();
        break;
    }
}

}  // namespace game
