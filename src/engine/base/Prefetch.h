#pragma once

#include <cstddef>

namespace engine {

// Brings an object into the processor's cache while other work goes on. It pays where many are visited that were not
// touched since the last frame.
template <class T>
void Prefetch(const T& item) {
  constexpr size_t kLine = 64;
  for (size_t at = 0; at < sizeof(T); at += kLine) __builtin_prefetch(reinterpret_cast<const char*>(&item) + at);
}

}  // namespace engine
