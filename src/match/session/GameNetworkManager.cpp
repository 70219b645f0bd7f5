/*
 * Gives remote connections a deadline for joining: OnConnected starts AwaitPlayer, which asks
 * HasJoined after each second and expels whoever still has no player with an id after 30. It also
 * publishes the world's manager in Inst.
 */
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

}  // namespace

void GameNetworkManager::OnCreate() {
  NetworkManager::OnCreate();
  OnServerConnected->Add(this, &GameNetworkManager::OnConnected);
}

void GameNetworkManager::InitializeSingleton() {
  NetworkManager::InitializeSingleton();
  // A manager that is ending after the base call leaves Inst as it was.
  if (!IsEnding()) *Inst = dynamic_cast<GameNetworkManager*>(Singleton->Get());
}

void GameNetworkManager::OnStartServer() { ServerInputManager::Init(); }

bool GameNetworkManager::HasJoined(const net::Connection& connection) const {
  // Counting everyone as joined here keeps AwaitPlayer from expelling them all.
  if (!sett->autoCreatePlayer || sett->playerPrefab.path.IsEmpty()) return true;  // nobody can
  Ref<NetworkPlayer> player = connection.identity ? connection.identity->Get<NetworkPlayer>() : nullptr;
  return player && !player->PlayerID().IsEmpty();
}

void GameNetworkManager::OnConnected(net::Connection* connection) {
  if (!connection->IsLocalClient()) Start(AwaitPlayer(connection));
}

// Second by second: a frame in which the host stood still counts as one at most.
Routine GameNetworkManager::AwaitPlayer(Ref<net::Connection> connection) {
  for (int second = 0; second < kSecondsToJoin; ++second) {
    co_await RealSeconds(1);
    // Tested after each wait, as the connection may have gone meanwhile.
    if (!connection || HasJoined(*connection)) co_return;
  }
  connection->Expel("It has not joined.");
}

}  // namespace game
