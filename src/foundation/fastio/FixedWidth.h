#pragma once

#include <array>
#include <bit>
#include <concepts>
#include <cstdint>
#include <type_traits>

namespace game {

// A number of up to 96 bits with a decimal point. Equal only if the point is at the same place, too.
struct Decimal {
  uint32_t low = 0, middle = 0, high = 0;
  uint32_t flags = 0;  // bits 16 to 23: places behind the point, bit 31: negative

  friend bool operator==(const Decimal&, const Decimal&) = default;
};

// What travels as little-endian bytes of its full width. Characters don't.
template <class T>
concept FixedWidth = std::same_as<T, Decimal> ||
    (std::is_arithmetic_v<T> && sizeof(T) <= 8 && !std::same_as<T, wchar_t> && !std::same_as<T, char8_t> &&
     !std::same_as<T, char16_t> && !std::same_as<T, char32_t>);

static_assert(std::endian::native == std::endian::little);

template <FixedWidth T, std::same_as<T>... More>
constexpr auto ToBytes(T value, More... more) {
  return std::bit_cast<std::array<uint8_t, sizeof(T) * (1 + sizeof...(more))>>(std::array{value, more...});
}

}  // namespace game
