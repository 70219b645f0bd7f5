#pragma once

#include "engine/base/Event.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

class TcpTransportServer;

// Keeps one connection from taking the backend for itself. Each has an allowance, of which a message costs one, and so
// does each kilobyte in or out. Without any left its requests are refused, and if it goes on it is ended.
class Doorman : public Tracked {
 public:
  explicit Doorman(TcpTransportServer& server);

  void Charge(int connection, double cost);
  void ChargeBytes(int connection, size_t bytes) { Charge(connection, double(bytes) / 1'024); }
  bool Admit(int connection);  // a request; to be refused costs, too
  bool IsHeard(int connection) const { return m_Allowances.contains(connection); }
  void End(int connection);  // what else it has sent is not looked at

 private:
  struct Allowance {
    double left, time;
  };

  TcpTransportServer& m_Server;
  std::unordered_map<int, Allowance> m_Allowances;
};

}  // namespace game::tessel
