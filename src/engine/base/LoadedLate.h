#pragma once

// A function of a library that is loaded at its first call. `find` gives its place by its name. For source files only.
#define LOADED_LATE(find, function)                                                    \
  inline constexpr auto function = [](auto... values) {                                \
    static const auto call = reinterpret_cast<decltype(&::function)>(find(#function)); \
    return call(values...);                                                            \
  };
