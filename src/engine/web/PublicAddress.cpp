#include "engine/web/PublicAddress.h"

#include <arpa/inet.h>

#include <algorithm>
#include <array>
#include <cstring>

namespace engine {
namespace {

struct Block {
  uint32_t first;
  int bits;
};
constexpr Block kOwn[] = {
    {0x00'00'00'00, 8},   // this host
    {0x0A'00'00'00, 8},   // private: 10.0.0.0
    {0x64'40'00'00, 10},  // behind a provider's translation: 100.64.0.0
    {0x7F'00'00'00, 8},   // loopback
    {0xA9'FE'00'00, 16},  // link-local: 169.254.0.0
    {0xAC'10'00'00, 12},  // private: 172.16.0.0
    {0xC0'00'00'00, 24},  // of protocols: 192.0.0.0
    {0xC0'A8'00'00, 16},  // private: 192.168.0.0
    {0xC6'12'00'00, 15},  // of measurements: 198.18.0.0
    {0xE0'00'00'00, 3},   // groups, broadcast, and what is not in use
};

bool IsPublic4(const uint8_t* bytes) {
  uint32_t address;
  std::memcpy(&address, bytes, 4);
  address = ntohl(address);
  return std::ranges::none_of(kOwn, [&](const Block& own) { return (address ^ own.first) >> (32 - own.bits) == 0; });
}

bool IsPublic6(const std::array<uint8_t, 16>& bytes) {
  auto startsWith = [&](std::initializer_list<uint8_t> start) {
    return std::ranges::equal(start, std::span(bytes).first(start.size()));
  };
  // Those that stand for an IPv4 address: mapped, translated (as phone networks do), and 6to4.
  if (startsWith({0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF})) return IsPublic4(&bytes[12]);
  if (startsWith({0, 0x64, 0xFF, 0x9B, 0, 0, 0, 0, 0, 0, 0, 0})) return IsPublic4(&bytes[12]);
  if (startsWith({0x20, 0x02})) return IsPublic4(&bytes[2]);
  if (startsWith({0x20, 0x01, 0, 0})) return false;  // a tunnel to a host that it hides
  return bytes[0] >> 5 == 1;                         // 2000::/3 is all that is handed out
}

}  // namespace

bool IsPublicAddress(const Text& address) {
  std::array<uint8_t, 16> bytes{};
  if (inet_pton(AF_INET, address.c_str(), bytes.data()) == 1) return IsPublic4(bytes.data());
  return inet_pton(AF_INET6, address.c_str(), bytes.data()) == 1 && IsPublic6(bytes);
}

}  // namespace engine
