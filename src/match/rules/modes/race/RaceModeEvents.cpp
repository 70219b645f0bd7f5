/*
 * Carries the host's news of a reached checkpoint to the peers, where it comes out as the local
 * event OnPlayerReachedCheckpoint. Only ids travel, and Reached turns them back into objects.
 */
#include "match/rules/modes/race/RaceModeEvents.h"

#include "engine/world/Scenes.h"
#include "match/players/PlayerData.h"
#include "match/rules/modes/race/RaceCheckpoint.h"
#include "net/NetworkClient.h"

namespace game {

REGISTER(RaceModeEvents);

bool RaceModeEvents::HasInstance() { return bool(Scenes::Find<RaceModeEvents>()); }

Ref<RaceModeEvents> RaceModeEvents::Instance() {
  Ref<RaceModeEvents> hub = Scenes::Find<RaceModeEvents>();
  if (!hub) Log::Error("RaceModeEvents instance is not found");
  return hub;
}

// A host who plays hears the call himself.
void RaceModeEvents::RaisePlayerReachedCheckpoint(PlayerData* player, RaceCheckpoint* checkpoint, int16_t scoreReward) {
  if (!net::NetworkServer::IsActive()) return net::Log::Error("Only the host tells who has reached a checkpoint");
  // Raised directly only where no client runs; otherwise listeners here would hear it twice.
  if (!net::NetworkClient::IsActive()) OnPlayerReachedCheckpoint->RaiseGuarded(player, checkpoint, scoreReward);
  // HasInstance is asked first because Instance logs an error when there is none.
  if (HasInstance()) Instance()->RpcPlayerReachedCheckpoint(checkpoint->checkpointId, scoreReward, player->NetId());
}

void RaceModeEvents::Reached(uint8_t checkpointId, int16_t scoreReward, uint32_t playerNetId) {
  // An id unknown here still raises the event, so listeners must check both references.
  OnPlayerReachedCheckpoint->RaiseGuarded(PlayerData::Find(playerNetId), RaceCheckpoint::FindById(checkpointId),
                                          scoreReward);
}

}  // namespace game
