#include "backend/local/sessions/Doorman.h"

#include "backend/client/messaging/NetworkKeepAlive.h"
#include "backend/client/messaging/TcpTransportServer.h"
#include "backend/protocol/InternalMessages.h"

namespace game::tessel {
namespace {

// A game's start costs about 200, and it hangs up itself when it is answered more than 50 times a second.
constexpr double kAllowance = 2'000, kRefill = 400;  // each second
constexpr double kDeepestDebt = 1'200;               // more than the largest answer costs
constexpr double kRefusal = 10;

}  // namespace

Doorman::Doorman(TcpTransportServer& server) : m_Server(server) {
  server.KeepAlive->MaxMessageCountPerPeriod = std::numeric_limits<int>::max();  // it would act a period late
  server.OnConnected.Add(this, [this](NetworkConnection* connection) {
    m_Allowances[connection->ConnectionId] = {kAllowance, Time::time()};
  });
  server.OnDisconnected.Add(this,
                            [this](NetworkConnection* connection) { m_Allowances.erase(connection->ConnectionId); });
  server.OnFrameReceived.Add(this, &Doorman::ChargeBytes);

  MessageHandler<int>& messages = server.Messages;
  messages.IsHeard = [this](int connection) { return IsHeard(connection); };
  messages.OnMessageReceived.Add(this, [this](int connection) { Charge(connection, 1); });
  // Each of these has had its line in the log, and no game that means to stay sends them.
  messages.OnUnreadableMessageReceived.Add(this, &Doorman::End);
  messages.OnDefectedMessageReceived.Add(this, &Doorman::End);
  messages.AddListener<ErrorMessage>(this, [this](int connection, const ErrorMessage&) { End(connection); });
  messages.AddListener<ErrorResponse>(this, [this](int connection, const ErrorResponse&) { End(connection); });
}

void Doorman::Charge(int connection, double cost) {
  if (!IsHeard(connection)) return;
  auto& [left, time] = m_Allowances.at(connection);
  left = std::min(left + Time::ElapsedSince(time) * kRefill, kAllowance) - cost;
  time = Time::time();
  if (left > -kDeepestDebt) return;
  Logger::WarningFormat("Connection {0} from {1} asks too much, and is ended.", connection,
                        m_Server.GetClientAddress(connection));
  End(connection);
}

bool Doorman::Admit(int connection) {
  if (IsHeard(connection) && m_Allowances.at(connection).left > 0) return true;
  Charge(connection, kRefusal);
  return false;
}

void Doorman::End(int connection) {
  m_Allowances.erase(connection);
  m_Server.TransportDisconnect(connection);
}

}  // namespace game::tessel
