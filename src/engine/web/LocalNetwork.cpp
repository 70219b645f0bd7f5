/*
 * Finds the IPv4 address under which other devices of the local network can probably reach this
 * machine, and answers small questions about ports and addresses. FirstAddress lists the adapters
 * that are up, asks the system for its way outside and applies rules from the strictest to the
 * loosest, so that VPNs and the bridges of virtual machines come last. The port and ownership
 * checks simply try to bind a UDP socket and close it again. No state is kept between calls, so
 * each answer holds for that moment only.
 */
#include "engine/web/LocalNetwork.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>

namespace engine {
namespace {

const std::filesystem::path kDevices = "/sys/class/net";

struct Adapter {
  std::string name;
  in_addr address, mask;
  unsigned flags;
  bool isOfIpsec = false;  // a VPN without a device of its own

  bool Has(const char* file) const {
    std::error_code none;
    return std::filesystem::exists(kDevices / name / file, none);
  }
  bool IsLone() const { return mask.s_addr == INADDR_NONE; }
  bool IsPlugged() const { return flags & IFF_RUNNING; }
  // Point-to-point devices have no broadcast, while a TAP device has it but shows tun_flags in its
  // folder.
  bool IsTunnel() const { return !(flags & IFF_BROADCAST) || Has("tun_flags") || isOfIpsec; }
  bool IsInnerBridge() const;
};

template <class IsWanted>
bool HasEntry(const std::filesystem::path& folder, IsWanted isWanted) {
  std::error_code fault;  // adapters come and go
  // Uses the forms that report through the error code: a folder that is missing or vanishes on the
  // way ends the search with false instead of an exception.
  for (std::filesystem::directory_iterator entry(folder, fault), end; !fault && entry != end; entry.increment(fault))
    if (isWanted(entry->path().filename().string())) return true;
  return false;
}

// Of containers or virtual machines: no port is a card, or stands on one as a VLAN does.
bool Adapter::IsInnerBridge() const {
  auto leadsOut = [](const std::string& port) {
    return HasEntry(kDevices / port,
                    [](const std::string& entry) { return entry == "device" || entry.starts_with("lower_"); });
  };
  // A bridge without ports counts as an inner one too, since then nothing leads out.
  return Has("bridge") && !HasEntry(kDevices / name / "brif", leadsOut);
}

std::vector<Adapter> Adapters() {
  std::vector<Adapter> adapters;
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return adapters;
  auto ip = [](const sockaddr* bare) { return reinterpret_cast<const sockaddr_in*>(bare)->sin_addr; };
  for (const ifaddrs* way = all; way; way = way->ifa_next) {
    bool isUsable = (way->ifa_flags & IFF_UP) && !(way->ifa_flags & IFF_LOOPBACK);
    if (isUsable && way->ifa_addr && way->ifa_addr->sa_family == AF_INET)
      adapters.push_back({way->ifa_name, ip(way->ifa_addr), ip(way->ifa_netmask), way->ifa_flags});
  }
  freeifaddrs(all);
  // Needs the full list, hence a second pass: if one adapter has an address with a 24-bit mask and
  // another with a 32-bit one, the latter is taken for IPsec's. An adapter with only the latter is
  // left unmarked.
  for (Adapter& one : adapters)
    one.isOfIpsec = one.IsLone() && std::ranges::any_of(adapters, [&](const Adapter& other) {
                      return other.name == one.name && !other.IsLone();
                    });
  return adapters;
}

// The own address by which the system goes outside, or none. Nothing is sent: it only chooses the way to one that
// nobody has.
in_addr_t FindWayOut() {
  int probe = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(9)};
  inet_pton(AF_INET, "192.0.2.1", &address.sin_addr);
  socklen_t size = sizeof address;
  auto bare = reinterpret_cast<sockaddr*>(&address);
  // Connecting a UDP socket makes the system choose a route and an own address; getsockname then
  // overwrites the target with that address.
  bool isFound = connect(probe, bare, size) == 0 && getsockname(probe, bare, &size) == 0;
  if (probe >= 0) close(probe);
  return isFound ? address.sin_addr.s_addr : INADDR_ANY;
}

// The names of those that lead to a router, the one that the system prefers first.
std::vector<std::string> AdaptersWithRouter() {
  std::vector<std::string> names;
  std::ifstream routes("/proc/net/route");
  for (std::string line, name, target, router; std::getline(routes, line);)
    if (std::istringstream(line) >> name >> target >> router && router != "00000000") names.push_back(name);
  return names;
}

}  // namespace

Text LocalNetwork::FirstAddress() {
  const std::vector<Adapter> adapters = Adapters();
  const in_addr_t wayOut = FindWayOut();
  const Adapter* best = nullptr;
  // A rule counts only as long as none before it has found an adapter, so the order of the calls
  // is the order of preference.
  auto orElse = [&](auto isGood) {
    if (best) return;
    if (auto found = std::ranges::find_if(adapters, isGood); found != adapters.end()) best = &*found;
  };
  orElse([&](const Adapter& one) { return one.address.s_addr == wayOut && !one.IsTunnel(); });
  // A VPN takes the way outside while it is on, and leads nobody here.
  for (const std::string& name : AdaptersWithRouter())
    orElse([&](const Adapter& one) { return one.name == name && !one.IsTunnel(); });
  orElse([](const Adapter& one) { return one.IsPlugged() && !one.IsTunnel() && !one.IsInnerBridge(); });
  // From here on a tunnel is better than nothing, and in the end so is an adapter that isn't
  // plugged in. With no match at all the loopback address stays.
  orElse([&](const Adapter& one) { return one.address.s_addr == wayOut; });
  orElse([](const Adapter& one) { return !one.IsInnerBridge(); });
  char digits[INET_ADDRSTRLEN] = "127.0.0.1";
  if (best) inet_ntop(AF_INET, &best->address, digits, sizeof digits);
  return digits;
}

bool LocalNetwork::IsUdpPortFree(uint16_t port) {
  int probe = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port)};
  // The address is left at zero, so the port is tried on all adapters together. A socket that
  // couldn't be made counts as not free.
  bool isFree = bind(probe, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
  if (probe >= 0) close(probe);
  return isFree;
}

bool LocalNetwork::IsNear(const Text& address) {
  in_addr bare{};
  if (inet_pton(AF_INET, address.Str().c_str(), &bare) != 1) return false;
  // In host order the net's bits are the highest ones, which the shift below relies on.
  const uint32_t number = ntohl(bare.s_addr);
  constexpr std::pair<uint32_t, int> kNear[] = {// with the bits that count
                                                {0x7F000001, 32},
                                                {0x0A000000, 8},
                                                {0xAC100000, 12},
                                                {0xC0A80000, 16},
                                                {0xA9FE0000, 16}};
  // The XOR leaves the bits that differ, and the shift drops those that don't count. For
  // 0xAC140101 and the 12-bit net it leaves 0x40101, which shifted by 20 is 0: near. 0xAC200001
  // leaves 3: not near.
  return std::ranges::any_of(kNear, [&](const auto& net) { return (number ^ net.first) >> (32 - net.second) == 0; });
}

bool LocalNetwork::IsThisMachine(uint32_t address) {
  int probe = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  sockaddr_in own{.sin_family = AF_INET};
  own.sin_addr.s_addr = address;
  // The system binds only to addresses of its own, and port 0 lets it pick a free one. The zero
  // address stands for all adapters and would always bind, so it is ruled out first. `address` is
  // in network byte order.
  bool isOwn = address != INADDR_ANY && bind(probe, reinterpret_cast<sockaddr*>(&own), sizeof own) == 0;
  if (probe >= 0) close(probe);
  return isOwn;
}

}  // namespace engine
