/*
 * Makes the active network manager available as Inst and readies the input manager when a server
 * starts.
 */
#include "match/net/session/GameNetworkManager.h"

#include "match/net/ServerInputManager.h"
#include "net/NetworkSettings.h"

namespace game {

REGISTER(GameNetworkManager);

void GameNetworkManager::InitializeSingleton() {
  NetworkManager::InitializeSingleton();
  // One that is ending must not take the place of the manager in use.
  if (!IsEnding()) *Inst = dynamic_cast<GameNetworkManager*>(Singleton->Get());
}

void GameNetworkManager::OnStartServer() { ServerInputManager::Init(); }

}  // namespace game
