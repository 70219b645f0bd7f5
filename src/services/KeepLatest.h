#pragma once

#include <vector>

#include "engine/base/Text.h"

namespace services {

// Adds to what a stand-in remembers. A game may run for days: when that is full, its older half goes, and of a long
// text only the beginning is remembered.
template <class T>
void KeepLatest(std::vector<T>& entries, std::type_identity_t<T> entry) {
  constexpr int kMost = 4096, kLongest = 4'000;
  if constexpr (std::is_same_v<T, engine::Text>) entry = entry.Cut(kLongest);
  if (entries.size() >= kMost) entries.erase(entries.begin(), entries.begin() + kMost / 2);
  entries.push_back(std::move(entry));
}

}  // namespace services
