/*
 * Sends one ICMP echo and waits up to ten seconds for the reply, on a worker, since the wait
 * blocks. Measure does the work and returns milliseconds; the Ping object starts it and shares a
 * number with the job's callback, which fills it in.
 */
#include "engine/web/Ping.h"

#include <arpa/inet.h>
#include <netinet/ip_icmp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>

namespace engine {
namespace {

// Through the kind of socket that needs no rights; the system fills in checksum and id, and sorts the answers by them.
int Measure(const std::string& address) {
  constexpr int kLongestMs = 10'000;
  using Clock = std::chrono::steady_clock;
  sockaddr_in target{};
  target.sin_family = AF_INET;
  if (inet_pton(AF_INET, address.c_str(), &target.sin_addr) != 1) return 0;
  int socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, IPPROTO_ICMP);
  if (socket < 0) return 0;

  icmphdr echo{};
  echo.type = ICMP_ECHO;
  echo.un.echo.sequence = htons(1);
  auto start = Clock::now();
  auto elapsed = [&] {
    return int(std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count());
  };
  // Zero also means that no echo has come yet, which keeps the loop going.
  int milliseconds = 0;
  if (sendto(socket, &echo, sizeof(echo), 0, reinterpret_cast<sockaddr*>(&target), sizeof(target)) == sizeof(echo)) {
    pollfd ready{.fd = socket, .events = POLLIN};
    // Waits for what is left: after an unrelated answer at 4000 ms, 6000 more. Below zero, poll
    // would wait forever.
    while (!milliseconds && poll(&ready, 1, std::max(kLongestMs - elapsed(), 0)) > 0) {
      icmphdr answer{};
      if (recv(socket, &answer, sizeof(answer), MSG_DONTWAIT) < 0) break;
      // An echo within the first millisecond counts as 1, as 0 means none.
      if (answer.type == ICMP_ECHOREPLY) milliseconds = std::max(elapsed(), 1);
    }
  }
  close(socket);
  return milliseconds;
}

}  // namespace

Ping::Ping(const Text& address)
    : m_Job(Workers::RunBlocking(
          nullptr, [address = address.Str()] { return Measure(address); },
          [to = m_Milliseconds](const std::optional<int>& result) { *to = result.value_or(0); })) {}

}  // namespace engine
