#pragma once

#include <type_traits>

namespace game {

template <class Flags>
requires std::is_enum_v<Flags>
constexpr bool IsFlagSet(Flags target, Flags flag) {  // they share a bit
  return (int(target) & int(flag)) != 0;
}

}  // namespace game
