/*
 * Times one round trip to an endpoint in three ways: by datagram, by web request and by the
 * engine's echo. Each Ping is a routine that makes one attempt and hands either a time or a
 * time-out to the base class, whose InLoop goes by the samples and the attempts left. The datagram
 * way first needs a host in digits, so it may spend a whole run on looking up the name.
 */
#include "online/ping/PingMethods.h"

#include <arpa/inet.h>

#include <charconv>

#include "engine/web/Ping.h"
#include "engine/web/WebRequest.h"
#include "engine/world/Clock.h"
#include "engine/world/Workers.h"
#include "foundation/download/DownloadManager.h"
#include "online/TesselAuth.h"

namespace game {

namespace {

void LogUnknown(const Text& endpoint) { Log::Error("Unable to parse IP Endpoint : " + endpoint); }

bool IsInDigits(const Text& host) {
  in_addr ip;
  return inet_pton(AF_INET, host.c_str(), &ip) == 1;
}

}  // namespace

std::optional<SocketPingBase::Address> SocketPingBase::Parse(const Text& endpoint) {
  std::vector<Text> parts = endpoint.Split(':');
  if (parts.size() >= 2 && !parts[0].IsEmpty()) {
    Address address{parts[0]};
    const char* end = parts[1].c_str() + parts[1].Size();
    // The number must fill the whole part and fit 16 bits: "7000x" stops early and "70000" is out
    // of range, so both are refused.
    auto [last, fault] = std::from_chars(parts[1].c_str(), end, address.port);
    if (fault == std::errc() && last == end) return address;
  }
  LogUnknown(endpoint);
  return {};
}

Routine PingUDP::Ping() {
  std::optional<Address> address = Parse(TesselAuth::WayTo(Endpoint()));
  if (!address) {
    // Without attempts left InLoop is false, so a malformed endpoint is not tried again.
    attemptsLeft = 0;
    co_return;
  }
  if (!IsInDigits(address->host)) {
    // A successful lookup reports neither a time nor a time-out; the next run finds the digits in
    // the map and sends.
    if (!m_Resolved.Contains(address->host)) co_return co_await Resolve(address->host);
    address->host = m_Resolved[address->host];
  }
  double start = Clock::Real();
  bool isSent = m_Socket.Send(address->host, address->port, packet);
  // Yields one frame even if sending failed, so a time-out is never reported in the frame of the
  // attempt.
  do {
    co_await NextFrame();
    // The time runs to the frame that sees the answer: at 60 frames a second, one that took 20 ms
    // is seen after about 33.
    if (isSent && m_Socket.Receive(0)) co_return OnPingSucsess(Clock::Real() - start);
  } while (isSent && Clock::Real() - start < Settings->timeoutInSeconds);
  OnPingTimeOut();
}

// Before its first round trip, which that would lengthen.
Routine PingUDP::Resolve(Text host) {
  // Shared with the callback, which may still run after a time-out has ended this routine and its
  // locals.
  auto digits = std::make_shared<Text>();
  Workers::Job search = Workers::RunBlocking(
      nullptr, [host = host.Str()] { return UdpSocket::Resolve(host); },
      [digits](const std::optional<Text>& answer) { *digits = answer.value_or(""); });
  double end = Clock::Real() + Settings->timeoutInSeconds;
  co_await Until([&] { return search.IsDone() || Clock::Real() >= end; });
  // A slow search is only a time-out and may be repeated, while one that ends without digits ends
  // the sequence below.
  if (!search.IsDone()) co_return OnPingTimeOut();
  if (digits->IsEmpty()) {
    LogUnknown(Endpoint());
    attemptsLeft = 0;
  } else {
    m_Resolved.Set(host, *digits);
  }
}

Routine PingHTTP::Ping() {
  Text url = Endpoint().StartsWith("http") ? Endpoint() : "http://" + Endpoint();
  double start = Clock::Real();
  constexpr int kMostBytes = 1 << 20;
  // The limit is rounded to whole seconds, halves to the even one: 2.5 becomes 2.
  WebRequest request = co_await WebRequest::Get(url, std::nearbyint(Settings->timeoutInSeconds), kMostBytes,
                                                *DownloadManager::AllowedHosts);
  if (request.IsSuccess()) co_return OnPingSucsess(Clock::Real() - start);
  Log::Error(request.Error());
  OnPingTimeOut();
}

Routine PingKadra::Ping() {
  engine::Ping echo(Endpoint());
  double end = Clock::Real() + Settings->timeoutInSeconds;
  co_await Until([&] { return echo.IsDone() || Clock::Real() >= end; });
  // An echo that is done but reports less than 1 ms counts as a time-out too.
  echo.IsDone() && echo.Milliseconds() >= 1 ? OnPingSucsess(echo.Milliseconds()) : OnPingTimeOut();
}

}  // namespace game
