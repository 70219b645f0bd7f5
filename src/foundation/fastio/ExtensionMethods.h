#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <ranges>

// A namespace, since the rooms add to it.
namespace game::ExtensionMethods {

// What is no number stays so.
constexpr double Clamp(double val, double min, double max) { return val < min ? min : val > max ? max : val; }
constexpr double Clamp01(double val) { return Clamp(val, 0, 1); }
constexpr double Lerp(double a, double b, double t) { return (b - a) * Clamp01(t) + a; }

// Moves the elements up, or down for negative `places`. What moves in from outside is the default value, or what stood
// there before.
template <std::ranges::random_access_range Array>
void Shift(Array&& array, int places, bool assignDefaultValues) {
  auto from = std::ranges::begin(array), to = std::ranges::end(array);
  auto distance = std::min<int64_t>(std::abs(int64_t(places)), to - from);
  auto free = places > 0 ? from : to - distance;
  if (places > 0)
    std::copy_backward(from, to - distance, to);
  else
    std::copy(from + distance, to, from);
  if (assignDefaultValues) std::fill_n(free, distance, std::ranges::range_value_t<Array>());
}

}  // namespace game::ExtensionMethods
