#pragma once

#include <memory>

#include "engine/world/ChildProcess.h"

namespace game::tessel {

// How the backend comes by match servers.
class ServerLauncher {
 public:
  class Server {
   public:
    virtual ~Server() = default;  // ends it
    virtual bool IsRunning() = 0;
    virtual bool HasDied() { return false; }  // neither by its own will nor by `Kill`
    virtual void Kill() = 0;
  };

  virtual ~ServerLauncher() = default;
  virtual int MostServers() const = 0;
  virtual bool IsFree(uint16_t port) const = 0;
  virtual std::unique_ptr<Server> Launch(uint16_t port, engine::ProcessPlan plan) = 0;  // may throw
};

}  // namespace game::tessel
