#pragma once

#include "backend/local/Allowance.h"
#include "engine/base/Event.h"

namespace game::tessel {

class TcpTransportServer;

// Keeps one connection, or one stranger with many, from taking the backend for itself. Each connection has an
// allowance, of which a message costs one, and so does each kilobyte in or out. Without any left its requests are
// refused, and if it goes on it is ended. So has each stranger's address: without any left it is read more slowly.
class Doorman : public Tracked {
 public:
  explicit Doorman(TcpTransportServer& server);

  void Charge(int connection, double cost);
  void ChargeBytes(int connection, size_t bytes) { Charge(connection, double(bytes) / 1'024); }
  bool Admit(int connection);  // a request; to be refused costs, too
  bool IsHeard(int connection) const;
  void Complain(int connection, const Text& line);  // to the host; seldom, or anybody would fill his console
  void End(int connection);                         // what else it has sent is not looked at
  void Forget(int connection);                      // it has ended, and all that it had sent is done

  // The address of a stranger, which he may share with a household or a school. Empty for whoever comes from the
  // host's own machine or network: nobody counts them.
  Text StrangerAt(int connection) const;
  bool MayCreateAccount(int connection);
  bool MayBeAnnounced(int connection);  // to the host: one more visit from this address
  bool MayStartMatch(const Text& stranger);
  void OnMatchStarted(const Text& stranger, double part);  // of it was his

 private:
  struct Income {
    double most, eachSecond;
  };
  struct Purse {
    double left, time;
    double Left(const Income& income) const;  // a debt is negative
    void Pay(double cost, const Income& income);
  };
  struct Visitor {
    Text stranger;
    Purse purse;
    bool isHeard = true;
  };
  static const Income kConnection, kAddress;
  using ByAddress = std::unordered_map<Text, Allowance>;

  void Welcome(int connection);
  void ChargeAddress(int connection, const Text& stranger, double cost);
  static Allowance& Of(ByAddress& taken, const Text& address, Allowance::Rate rate);

  TcpTransportServer& m_Server;
  std::unordered_map<int, Visitor> m_Visitors;
  std::unordered_map<Text, Purse> m_Strangers;  // by address
  ByAddress m_NewAccounts, m_Matches, m_Visits, m_Complaints;
};

}  // namespace game::tessel
