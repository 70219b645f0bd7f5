#include "match/session/GameNetworkManager.h"

#include "match/players/NetworkPlayer.h"
#include "match/players/ServerInputManager.h"
#include "net/Connection.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkSettings.h"

namespace game {

REGISTER(GameNetworkManager);

namespace {

constexpr int kSecondsToJoin = 30;

bool HasJoined(const net::Connection& connection) {
  Ref<NetworkPlayer> player = connection.identity ? connection.identity->Get<NetworkPlayer>() : nullptr;
  return player && !player->PlayerID().IsEmpty();
}

}  // namespace

void GameNetworkManager::OnCreate() {
  NetworkManager::OnCreate();
  OnServerConnected->Add(this, &GameNetworkManager::OnConnected);
}

void GameNetworkManager::InitializeSingleton() {
  NetworkManager::InitializeSingleton();
  if (!IsEnding()) *Inst = dynamic_cast<GameNetworkManager*>(Singleton->Get());
}

void GameNetworkManager::OnStartServer() { ServerInputManager::Init(); }

void GameNetworkManager::OnConnected(net::Connection* connection) {
  bool hasPlayers = sett->autoCreatePlayer && !sett->playerPrefab.path.IsEmpty();
  if (hasPlayers && !connection->IsLocalClient()) Start(AwaitPlayer(connection));
}

// Second by second: a frame in which the host stood still counts as one at most.
Routine GameNetworkManager::AwaitPlayer(Ref<net::Connection> connection) {
  for (int second = 0; second < kSecondsToJoin; ++second) {
    co_await RealSeconds(1);
    if (!connection || HasJoined(*connection)) co_return;
  }
  connection->Expel("It has not joined.");
}

}  // namespace game
