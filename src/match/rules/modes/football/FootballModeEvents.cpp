/*
 * Passes football news on to whoever listens. Changes of goalkeeper and ball owner are raised on
 * the spot, with controller ids turned into player records. Shots, goals and the like start on the
 * host and reach the peers by a remote call, which carries a net id that Hear turns back into a
 * player.
 */
#include "match/rules/modes/football/FootballModeEvents.h"

#include "engine/world/Scenes.h"
#include "match/players/PlayerData.h"
#include "match/rules/modes/football/BallController.h"
#include "net/NetworkClient.h"

namespace game {

REGISTER(FootballModeEvents);

bool FootballModeEvents::HasInstance() { return bool(Scenes::Find<FootballModeEvents>()); }

Ref<FootballModeEvents> FootballModeEvents::Instance() {
  Ref<FootballModeEvents> hub = Scenes::Find<FootballModeEvents>();
  // Callers still have to test the result, as the error line doesn't stop them.
  if (!hub) Log::Error("FootballModeEvents instance is not found");
  return hub;
}

void FootballModeEvents::RaiseOnGoalkeeperChanged(int teamId, uint8_t previousId, uint8_t currentId) {
  OnGoalkeeperChanged->RaiseGuarded(teamId, PlayerData::FindByController(previousId),
                                    PlayerData::FindByController(currentId));
}

void FootballModeEvents::RaiseOnBallOwnerChanged(uint8_t previousId, uint8_t currentId) {
  OnBallOwnerChanged->RaiseGuarded(PlayerData::FindByController(previousId), PlayerData::FindByController(currentId));
}

// A host who plays hears the call himself.
void FootballModeEvents::RaiseOnFootballEvent(FootballEventType type, Ref<PlayerData> player) {
  if (!net::NetworkServer::IsActive()) return Log::Error("RaiseOnFootballEvent can be called on the server only");
  // With a client running too, raising it here would make the host's listeners hear it twice.
  if (!net::NetworkClient::IsActive()) OnFootbalEvent->RaiseGuarded(type, player);
  // Net id 0 says that no player is known.
  RpcOnFootballEvent(type, player ? player->NetId() : 0);
}

void FootballModeEvents::Hear(FootballEventType type, uint32_t playerNetId) {
  OnFootbalEvent->RaiseGuarded(type, PlayerData::Find(playerNetId));
}

}  // namespace game
