#pragma once

#include <span>
#include <tuple>

#include "engine/base/Fault.h"
#include "foundation/fastio/FixedWidth.h"

namespace game {

// Writes values into arrays. What runs past the end is cut off there and throws.
class FastConverter {
 public:
  // An array of the value's width, which the next value of that width overwrites.
  template <FixedWidth T>
  auto& GetTemporarry(T value) {
    return Keep(ToBytes(value));
  }
  auto& GetTemporarry2(float x, float y) { return Keep(ToBytes(x, y)); }
  auto& GetTemporarry3(float x, float y, float z) { return Keep(ToBytes(x, y, z)); }
  auto& GetTemporarry4(float x, float y, float z, float w) { return Keep(ToBytes(x, y, z, w)); }

  // At `position`, which moves behind the value.
  template <FixedWidth T>
  std::span<uint8_t> Write(T value, std::span<uint8_t> buffer, int& position) {
    int at = position;
    for (uint8_t byte : ToBytes(value)) {
      if (at < 0 || at >= std::ssize(buffer)) engine::ThrowIndexFault(at, std::ssize(buffer));
      buffer[size_t(at++)] = byte;
    }
    position = at;
    return buffer;
  }
  std::span<uint8_t> Write2(float x, float y, std::span<uint8_t> buffer, int& position) {
    return Write(y, Write(x, buffer, position), position);
  }
  std::span<uint8_t> Write3(float x, float y, float z, std::span<uint8_t> buffer, int& position) {
    return Write(z, Write2(x, y, buffer, position), position);
  }
  std::span<uint8_t> Write4(float x, float y, float z, float w, std::span<uint8_t> buffer, int& position) {
    return Write(w, Write3(x, y, z, buffer, position), position);
  }

  // At the start.
  template <FixedWidth T>
  std::span<uint8_t> Write(T value, std::span<uint8_t> buffer) {
    int position = 0;
    return Write(value, buffer, position);
  }
  std::span<uint8_t> Write2(float x, float y, std::span<uint8_t> buffer) {
    int position = 0;
    return Write2(x, y, buffer, position);
  }
  std::span<uint8_t> Write3(float x, float y, float z, std::span<uint8_t> buffer) {
    int position = 0;
    return Write3(x, y, z, buffer, position);
  }
  std::span<uint8_t> Write4(float x, float y, float z, float w, std::span<uint8_t> buffer) {
    int position = 0;
    return Write4(x, y, z, w, buffer, position);
  }

 private:
  template <size_t Width>
  using Array = std::array<uint8_t, Width>;

  template <size_t Width>
  Array<Width>& Keep(const Array<Width>& bytes) {
    return std::get<Array<Width>>(m_Temporary) = bytes;
  }

  std::tuple<Array<2>, Array<4>, Array<8>, Array<12>, Array<16>> m_Temporary{};
};

}  // namespace game
