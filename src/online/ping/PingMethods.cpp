#include "online/ping/PingMethods.h"

#include <arpa/inet.h>

#include <charconv>

#include "engine/web/Ping.h"
#include "engine/web/WebRequest.h"
#include "engine/world/Clock.h"

namespace game {

std::optional<SocketPingBase::Address> SocketPingBase::Parse(const Text& endpoint) {
  std::vector<Text> parts = endpoint.Split(':');
  if (in_addr ip; parts.size() >= 2 && inet_pton(AF_INET, parts[0].c_str(), &ip) == 1) {
    Address address{parts[0]};
    const char* end = parts[1].c_str() + parts[1].Size();
    auto [last, fault] = std::from_chars(parts[1].c_str(), end, address.port);
    if (fault == std::errc() && last == end) return address;
  }
  Log::Error("Unable to parse IP Endpoint : " + endpoint);
  return {};
}

Routine PingUDP::Ping() {
  std::optional<Address> address = Parse(Endpoint());
  if (!address) {
    attemptsLeft = 0;
    co_return;
  }
  double start = Clock::Real();
  bool isSent = m_Socket.Send(address->ip, address->port, packet);
  do {
    co_await NextFrame();
    if (isSent && m_Socket.Receive(0)) co_return OnPingSucsess(Clock::Real() - start);
  } while (isSent && Clock::Real() - start < Settings->timeoutInSeconds);
  OnPingTimeOut();
}

Routine PingHTTP::Ping() {
  Text url = Endpoint().StartsWith("http") ? Endpoint() : "http://" + Endpoint();
  double start = Clock::Real();
  WebRequest request = co_await WebRequest::Get(url, std::nearbyint(Settings->timeoutInSeconds));
  if (request.IsSuccess()) co_return OnPingSucsess(Clock::Real() - start);
  Log::Error(request.Error());
  OnPingTimeOut();
}

Routine PingKadra::Ping() {
  engine::Ping echo(Endpoint());
  double end = Clock::Real() + Settings->timeoutInSeconds;
  co_await Until([&] { return echo.IsDone() || Clock::Real() >= end; });
  echo.IsDone() && echo.Milliseconds() >= 1 ? OnPingSucsess(echo.Milliseconds()) : OnPingTimeOut();
}

}  // namespace game
