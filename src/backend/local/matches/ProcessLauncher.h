#pragma once

#include "backend/local/matches/ServerLauncher.h"

namespace game::tessel {

// Starts this very program once for each match, with a data folder that lasts as long.
class ProcessLauncher : public ServerLauncher {
 public:
  int MostServers() const override;
  bool IsFree(uint16_t port) const override;
  std::unique_ptr<Server> Launch(uint16_t port, engine::ProcessPlan plan) override;
};

}  // namespace game::tessel
