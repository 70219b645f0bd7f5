/*
 * Declares the network manager of a match, which is reached through a per-world Inst and drops
 * remote clients that don't join in time.
 */
#pragma once

#include "foundation/core/Engine.h"
#include "net/NetworkManager.h"

namespace game {

class GameNetworkManager : public net::NetworkManager {
  DESCRIBED(GameNetworkManager, net::NetworkManager)

 public:
  // Set by InitializeSingleton, not by OnCreate, so it is null until that has run.
  static inline PerWorld<Ref<GameNetworkManager>> Inst;

  FIELD(admitsDevelopers, bool) = false;  // they get the server's log and figures; for test servers

  void OnCreate() override;
  void InitializeSingleton() override;
  void OnStartServer() override;
  bool HasJoined(const net::Connection& connection) const override;

 private:
  void OnConnected(net::Connection* connection);
  Routine AwaitPlayer(Ref<net::Connection> connection);
};

}  // namespace game
