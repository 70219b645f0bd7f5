#pragma once

#include "engine/world/Resources.h"
#include "foundation/prefs/SecurePlayerPrefs.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/players/ServerInputManager.h"
#include "match/players/Teams.h"
#include "match/rules/GameMode.h"
#include "match/rules/GameplayManager.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/SceneData.h"
#include "match/session/GameNetworkManager.h"
#include "models/ShippedData.h"
#include "net/Connection.h"
#include "net/NetworkClient.h"
#include "net/NetworkIdentity.h"
#include "online/LocalPlayerInfo.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"
#include "support/net/TestMatch.h"

namespace game {

// A match on the roof that players join by their ids; "" is a dedicated host.
//   struct JoiningTest : RoofMatch {};
//   Peer &host = Host("ann"), &client = Join("bob");
//   Run(0.5);
struct RoofMatch : net::TestMatch {
  RoofMatch();

  // The host's rules. Most tests look at records only, or put heroes where they want them: no match begins.
  virtual void Adapt(GameModeSettings& rules);

  // For a peer in the arena whose test builds another stage, with a camera of its own.
  static void ClearRoof();

  Text arena = "Rooftop";
  Peer& Host(const Text& playerId) { return Start(AddPeer(arena), playerId); }
  Peer& Start(Peer& host, const Text& playerId);
  // A server that the fleet has chosen for a custom room.
  Peer& HostRoom(const std::string& groups, const List<Text>& users, const std::string& mode = "brawl");
  Peer& Join(const Text& playerId, const Text& heroId = "h_panda");
  static void Connect(Peer& client);

  // On the host, in front of the shaft. Without a player nobody steers it.
  static NetworkCharacter* SpawnHero(const Text& playerId = {}, Vector3 place = {0, 0.1f, -4});

  static PlayerData* Record(Peer& peer, const Text& playerId);  // the same record on a peer, once it is there
  static std::string Records(Peer& peer);                       // all, as they look on a peer
  void ExpectSameRecords();
};

}  // namespace game
