#include "backend/local/sessions/Doorman.h"

#include "backend/client/messaging/NetworkKeepAlive.h"
#include "backend/client/messaging/TcpTransportServer.h"
#include "backend/local/Limits.h"
#include "backend/protocol/InternalMessages.h"
#include "engine/web/LocalNetwork.h"

namespace game::tessel {
namespace {

constexpr double kDeepestDebt = 1'200;  // more than the largest answer costs
constexpr double kRefusal = 10, kWelcome = 20;
constexpr double kLongestPause = 1;  // s

constexpr size_t kMostAddresses = 1'000;  // that are remembered, besides those that still count

// Several classes of a school may begin in the same minute.
constexpr Allowance::Rate kNewAccounts{100, 10};
constexpr Allowance::Rate kMatches{10, 6};  // each costs a process, also if nobody comes
constexpr Allowance::Rate kVisits{100, 10};
constexpr Allowance::Rate kComplaints{1, 1};

}  // namespace

// A game's start costs about 200, and it hangs up itself when it is answered more than 50 times a second. A whole
// school may share an address, and begin at once.
const Doorman::Income Doorman::kConnection{2'000, 400}, Doorman::kAddress{20'000, 4'000};

Doorman::Doorman(TcpTransportServer& server) : m_Server(server) {
  server.KeepAlive->MaxMessageCountPerPeriod = std::numeric_limits<int>::max();  // it would act a period late
  server.OnConnected.Add(this, [this](NetworkConnection* connection) { Welcome(connection->ConnectionId); });
  server.OnBytesReceived.Add(this, &Doorman::ChargeBytes);

  MessageHandler<int>& messages = server.Messages;
  messages.MostEntries = limits::kRequestEntries;
  messages.IsHeard = [this](int connection) { return IsHeard(connection); };
  messages.OnFault = [this](int connection, const Text& line) { Complain(connection, line); };
  messages.OnMessageReceived.Add(this, [this](int connection) { Charge(connection, 1); });
  // No game that means to stay sends these.
  messages.OnUnreadableMessageReceived.Add(this, &Doorman::End);
  messages.OnDefectedMessageReceived.Add(this, &Doorman::End);
  messages.AddListener<ErrorMessage>(this, [this](int connection, const ErrorMessage&) { End(connection); });
  messages.AddListener<ErrorResponse>(this, [this](int connection, const ErrorResponse&) { End(connection); });
}

void Doorman::Welcome(int connection) {
  const Text address = m_Server.GetClientAddress(connection);
  // Whoever calls this machine by its public address comes from that, too.
  bool isOwn = LocalNetwork::IsNear(address) || Text(m_Server.Line(connection).near).StartsWith(address + ":");
  m_Visitors[connection] = {isOwn ? Text() : address, {kConnection.most, Time::time()}};
  Charge(connection, kWelcome);
}

void Doorman::Forget(int connection) { m_Visitors.erase(connection); }

bool Doorman::IsHeard(int connection) const {
  auto found = m_Visitors.find(connection);
  return found != m_Visitors.end() && found->second.isHeard;
}

double Doorman::Purse::Left(const Income& income) const {
  return std::min(left + Time::ElapsedSince(time) * income.eachSecond, income.most);
}

void Doorman::Purse::Pay(double cost, const Income& income) {
  left = Left(income) - cost;
  time = Time::time();
}

void Doorman::ChargeAddress(int connection, const Text& stranger, double cost) {
  if (m_Strangers.size() >= kMostAddresses)
    std::erase_if(m_Strangers, [](auto& entry) { return entry.second.Left(kAddress) >= kAddress.most; });
  Purse& purse = m_Strangers.try_emplace(stranger, kAddress.most, Time::time()).first->second;
  purse.Pay(cost, kAddress);
  purse.left = std::max(purse.left, -kLongestPause * kAddress.eachSecond);
  if (purse.left < 0) m_Server.Pause(connection, -purse.left / kAddress.eachSecond);
}

void Doorman::Charge(int connection, double cost) {
  if (!IsHeard(connection)) return;
  Visitor& visitor = m_Visitors.at(connection);
  if (!visitor.stranger.IsEmpty()) ChargeAddress(connection, visitor.stranger, cost);
  visitor.purse.Pay(cost, kConnection);
  if (visitor.purse.left > -kDeepestDebt) return;
  Complain(connection, Format("Connection {0} asks too much, and is ended.", connection));
  End(connection);
}

bool Doorman::Admit(int connection) {
  if (IsHeard(connection) && m_Visitors.at(connection).purse.Left(kConnection) > 0) return true;
  Charge(connection, kRefusal);
  return false;
}

void Doorman::End(int connection) {
  if (auto found = m_Visitors.find(connection); found != m_Visitors.end()) found->second.isHeard = false;
  m_Server.TransportDisconnect(connection);
}

// ---- What counts for a whole address

Text Doorman::StrangerAt(int connection) const {
  auto found = m_Visitors.find(connection);
  return found == m_Visitors.end() ? Text() : found->second.stranger;
}

bool Doorman::MayCreateAccount(int connection) {
  const Text stranger = StrangerAt(connection);
  return stranger.IsEmpty() || Of(m_NewAccounts, stranger, kNewAccounts).Take(kNewAccounts);
}

bool Doorman::MayBeAnnounced(int connection) {
  return Of(m_Visits, m_Server.GetClientAddress(connection), kVisits).Take(kVisits);
}

bool Doorman::MayStartMatch(const Text& stranger) {
  return stranger.IsEmpty() || Of(m_Matches, stranger, kMatches).Has(kMatches);
}

void Doorman::OnMatchStarted(const Text& stranger, double part) {
  if (!stranger.IsEmpty()) Of(m_Matches, stranger, kMatches).Spend(kMatches, part);
}

// On one line: a further one of a stranger's could look like the host's own advice.
void Doorman::Complain(int connection, const Text& line) {
  const Text address = m_Server.GetClientAddress(connection);
  if (Of(m_Complaints, address, kComplaints).Take(kComplaints))
    Logger::WarningFormat("From {0}: {1}", address, line.Replace("\n", " "));
}

Allowance& Doorman::Of(ByAddress& taken, const Text& address, Allowance::Rate rate) {
  if (taken.size() >= kMostAddresses) std::erase_if(taken, [&](auto& entry) { return entry.second.Left(rate) <= 0; });
  return taken[address];
}

}  // namespace game::tessel
