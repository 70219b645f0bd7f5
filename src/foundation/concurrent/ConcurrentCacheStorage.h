#pragma once

#include <chrono>
#include <mutex>
#include <optional>
#include <unordered_map>

namespace game {

// Remembers values for a while, on any thread. A world's clock is for its main thread only, so real time counts here.
template <class TKey, class TValue>
class ConcurrentCacheStorage {
 public:
  explicit ConcurrentCacheStorage(int64_t maxAge) : MaxAge(maxAge) {}

  const int64_t MaxAge;  // in milliseconds

  void Store(const TKey& key, TValue value) {
    std::lock_guard lock(m_Lock);
    m_Entries.insert_or_assign(key, Entry{std::move(value), Clock::now()});
  }
  std::optional<TValue> TryGet(const TKey& key) {
    std::lock_guard lock(m_Lock);
    auto found = m_Entries.find(key);
    if (found == m_Entries.end()) return {};
    if (!IsOld(found->second)) return found->second.value;
    m_Entries.erase(found);
    return {};
  }
  void RemoveExpired() {
    std::lock_guard lock(m_Lock);
    std::erase_if(m_Entries, [this](const auto& entry) { return IsOld(entry.second); });
  }

 private:
  using Clock = std::chrono::steady_clock;
  struct Entry {
    TValue value;
    Clock::time_point stored;
  };
  bool IsOld(const Entry& entry) const { return Clock::now() - entry.stored > std::chrono::milliseconds(MaxAge); }

  std::mutex m_Lock;
  std::unordered_map<TKey, Entry> m_Entries;
};

}  // namespace game
