/*
 * Brings the trigger's particle system to a stop, then plays or pauses it if the action says so.
 */
#include "ui/core/UIParticleSystemTrigger.h"

namespace game {

REGISTER(UIParticleSystemTrigger);

void UIParticleSystemTrigger::Invoke() {
  Ref<ParticleSystem> effect = Player();
  // Done for each action, which is why Stop has no branch below.
  effect->Stop();
  if (action == Action::Play) effect->Play();
  if (action == Action::Pause) effect->Pause();
}

}  // namespace game
