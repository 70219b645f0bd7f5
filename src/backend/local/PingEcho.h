#pragma once

#include <cstdint>

namespace game::tessel {

// Sends pings back, so that players can measure the way to this region.
class PingEcho {
 public:
  PingEcho() = default;
  PingEcho(const PingEcho&) = delete;
  ~PingEcho();

  void Start(uint16_t port, bool isShared);
  void Update();

 private:
  int m_Socket = -1;
};

}  // namespace game::tessel
