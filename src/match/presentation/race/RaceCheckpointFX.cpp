/*
 * Plays the particles of the checkpoint on its own object when a player reaches it, and the sounds
 * too if that player is local.
 */
#include "match/presentation/race/RaceCheckpointFX.h"

#include "engine/graphics/Particles.h"
#include "match/players/Players.h"
#include "match/rules/modes/race/RaceCheckpoint.h"
#include "match/rules/modes/race/RaceModeEvents.h"

namespace game {

REGISTER(RaceCheckpointFX);

void RaceCheckpointFX::OnCreate() {
  RaceModeEvents::OnPlayerReachedCheckpoint->Add(this, &RaceCheckpointFX::OnPlayerReachedCheckpoint);
}

void RaceCheckpointFX::OnPlayerReachedCheckpoint(Ref<PlayerData> player, Ref<RaceCheckpoint> checkpoint, int) {
  // The event is shared by all checkpoints, so each instance answers only for its own.
  if (checkpoint != Get<RaceCheckpoint>() || net::NetworkServer::IsHeadless()) return;
  for (const Ref<ParticleSystem>& effect : effects) effect->Play();
  if (IsLocal(player))
    for (const SoundIdentityReference& sound : localPlayerSfx) sound.Play();
}

}  // namespace game
