#include "engine/web/LocalNetwork.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <unistd.h>

#include <filesystem>

namespace engine {
namespace {

// Nothing is sent: the system only chooses the way to an address that nobody has.
bool FindWayOut(char (&digits)[INET_ADDRSTRLEN]) {
  int probe = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(9)};
  inet_pton(AF_INET, "192.0.2.1", &address.sin_addr);
  socklen_t size = sizeof address;
  auto bare = reinterpret_cast<sockaddr*>(&address);
  bool isFound = connect(probe, bare, size) == 0 && getsockname(probe, bare, &size) == 0;
  if (probe >= 0) close(probe);
  return isFound && inet_ntop(AF_INET, &address.sin_addr, digits, sizeof digits);
}

// Containers and virtual machines hang on bridges, which may be older than the adapter whose cable leads to the others.
bool HasNeighbours(const ifaddrs& way) {
  constexpr unsigned kPlugged = IFF_RUNNING | IFF_BROADCAST;  // a tunnel has no broadcast
  std::error_code none;
  return (way.ifa_flags & kPlugged) == kPlugged &&
         !std::filesystem::exists(std::string("/sys/class/net/") + way.ifa_name + "/bridge", none);
}

}  // namespace

Text LocalNetwork::FirstAddress() {
  char digits[INET_ADDRSTRLEN] = "127.0.0.1";
  if (FindWayOut(digits)) return digits;
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return digits;
  const ifaddrs* best = nullptr;
  for (const ifaddrs* way = all; way; way = way->ifa_next) {
    bool isUsable = (way->ifa_flags & IFF_UP) && !(way->ifa_flags & IFF_LOOPBACK);
    if (!isUsable || !way->ifa_addr || way->ifa_addr->sa_family != AF_INET) continue;
    if (!best || (!HasNeighbours(*best) && HasNeighbours(*way))) best = way;
  }
  if (best) inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(best->ifa_addr)->sin_addr, digits, sizeof digits);
  freeifaddrs(all);
  return digits;
}

bool LocalNetwork::IsUdpPortFree(uint16_t port) {
  int probe = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port)};
  bool isFree = bind(probe, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
  if (probe >= 0) close(probe);
  return isFree;
}

bool LocalNetwork::IsNear(const Text& address) {
  in_addr bare{};
  if (inet_pton(AF_INET, address.Str().c_str(), &bare) != 1) return false;
  const uint32_t number = ntohl(bare.s_addr);
  constexpr std::pair<uint32_t, int> kNear[] = {// with the bits that count
                                                {0x7F000001, 32},
                                                {0x0A000000, 8},
                                                {0xAC100000, 12},
                                                {0xC0A80000, 16},
                                                {0xA9FE0000, 16}};
  return std::ranges::any_of(kNear, [&](const auto& net) { return (number ^ net.first) >> (32 - net.second) == 0; });
}

bool LocalNetwork::IsThisMachine(uint32_t address) {
  int probe = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  sockaddr_in own{.sin_family = AF_INET};
  own.sin_addr.s_addr = address;
  bool isOwn = address != INADDR_ANY && bind(probe, reinterpret_cast<sockaddr*>(&own), sizeof own) == 0;
  if (probe >= 0) close(probe);
  return isOwn;
}

}  // namespace engine
