#pragma once

#include <cstdint>
#include <string_view>

namespace net {

// Names travel as 16 bits: of messages, streams and the backend's classes. They are plain ASCII.
constexpr uint16_t WireId(std::string_view name) {
  uint32_t hash = 23;
  for (char c : name) hash = hash * 31 + uint8_t(c);
  return uint16_t(hash);
}

}  // namespace net
