#include "ui/core/TweenPlayerTrigger.h"

namespace game {

REGISTER(TweenPlayerTrigger);
REGISTER(TweenPlayerArrayTrigger);

void TweenPlayerTrigger::Tell(const Ref<TweenPlayer>& player, Action action) {
  switch (action) {
    case Action::Play:
      return player->Play();
    case Action::Pause:
      return player->Pause();
    case Action::Restart:
      return player->Restart();
    case Action::None:
      return;
  }
}

}  // namespace game
