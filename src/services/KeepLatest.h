#pragma once

#include <vector>

namespace services {

// Adds to what a stand-in remembers. A game may run for days: when that is full, its older half goes.
template <class T>
void KeepLatest(std::vector<T>& entries, std::type_identity_t<T> entry) {
  constexpr int kMost = 4096;
  if (entries.size() >= kMost) entries.erase(entries.begin(), entries.begin() + kMost / 2);
  entries.push_back(std::move(entry));
}

}  // namespace services
