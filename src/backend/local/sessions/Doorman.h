#pragma once

#include "backend/local/Allowance.h"
#include "engine/base/Event.h"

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
  bool IsHeard(int connection) const;
  void End(int connection);  // what else it has sent is not looked at

  // The address of a stranger, which he may share with a household or a school. Empty for whoever comes from the
  // host's own machine or network: nobody counts them.
  Text StrangerAt(int connection) const;
  bool MayCreateAccount(int connection);
  bool MayStartMatch(const Text& stranger);
  void OnMatchStarted(const Text& stranger, double part);  // of it was his

 private:
  struct Visitor {
    Text stranger;
    double left, time;  // of the allowance
    bool isHeard = true;
  };
  using ByAddress = std::unordered_map<Text, Allowance>;

  void Welcome(int connection);
  void Complain(int connection, const Text& line);  // or anybody would fill the log
  static Allowance& Of(ByAddress& taken, const Text& address, Allowance::Rate rate);

  TcpTransportServer& m_Server;
  std::unordered_map<int, Visitor> m_Visitors;
  ByAddress m_NewAccounts, m_Matches, m_Complaints;
};

}  // namespace game::tessel
