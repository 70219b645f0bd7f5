#pragma once

#include "foundation/core/Engine.h"
#include "net/NetworkManager.h"

namespace game {

class GameNetworkManager : public net::NetworkManager {
  DESCRIBED(GameNetworkManager, net::NetworkManager)

 public:
  static inline PerWorld<Ref<GameNetworkManager>> Inst;

  FIELD(admitsDevelopers, bool) = false;  // they get the server's log and figures; for test servers

  void InitializeSingleton() override;
  void OnStartServer() override;
};

}  // namespace game
