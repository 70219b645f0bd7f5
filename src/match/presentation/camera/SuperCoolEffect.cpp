#include "match/presentation/camera/SuperCoolEffect.h"

namespace game {

REGISTER(SuperCoolEffect);

void SuperCoolEffect::SetIsPlaying(bool value) {
  if (value == isPlaying) return;
  isPlaying = value;
  (value ? OnPlay : OnStop)->RaiseEach();
}

}  // namespace game
