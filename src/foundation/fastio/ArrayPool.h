#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <mutex>
#include <span>
#include <vector>

#include "engine/base/Fault.h"

#if __has_feature(address_sanitizer)
#include <sanitizer/asan_interface.h>
#else  // whoever only plays has no such header
#define ASAN_POISON_MEMORY_REGION(start, size)
#define ASAN_UNPOISON_MEMORY_REGION(start, size)
#endif

namespace game {

// Lends arrays, which may be longer than asked for, and takes them back. They are never cleared.
template <class T>
class ArrayPool {
 public:
  virtual ~ArrayPool() = default;
  virtual std::span<T> Rent(int minimumLength) = 0;
  virtual void Return(std::span<T> array) = 0;
};

// Things that wait for their next use. Any thread.
template <class T>
class IdleStack {
 public:
  T* Pop() {  // null when there is none
    std::lock_guard lock(m_Lock);
    if (m_Items.empty()) return nullptr;
    T* item = m_Items.back();
    m_Items.pop_back();
    return item;
  }
  bool Push(T* item, size_t limit = SIZE_MAX) {  // false when full
    std::lock_guard lock(m_Lock);
    if (m_Items.size() >= limit) return false;
    m_Items.push_back(item);
    return true;
  }

 private:
  std::mutex m_Lock;
  std::vector<T*> m_Items;
};

// The process-wide pool, for any thread. Lengths are powers of two; the few arrays beyond the largest are not kept.
template <class T>
class SharedArrayPool : public ArrayPool<T> {
 public:
  std::span<T> Rent(int minimumLength) override {
    if (minimumLength < 0) throw engine::ArgumentRangeFault("minimumLength");
    if (minimumLength == 0) return {};
    size_t shelf = ShelfOf(size_t(minimumLength));
    if (shelf >= kShelves) return {new T[size_t(minimumLength)](), size_t(minimumLength)};
    size_t length = kShortest << shelf;
    T* array = m_Shelves[shelf].Pop();
    if (!array) return {new T[length](), length};
    ASAN_UNPOISON_MEMORY_REGION(array, length * sizeof(T));
    return {array, length};
  }

  void Return(std::span<T> array) override {
    if (array.empty()) return;
    size_t shelf = ShelfOf(array.size());
    if (shelf < kShelves) {
      if (array.size() != kShortest << shelf) throw engine::ArgumentFault("The array is not from this pool.");
      ASAN_POISON_MEMORY_REGION(array.data(), array.size_bytes());  // tests then catch who still uses it
      if (m_Shelves[shelf].Push(array.data(), std::max<size_t>(kShelfBytes / array.size_bytes(), 4))) return;
      ASAN_UNPOISON_MEMORY_REGION(array.data(), array.size_bytes());
    }
    delete[] array.data();
  }

 private:
  static constexpr size_t kShortest = 16;
  static constexpr size_t kShelves = 17;  // the last one holds arrays of 1 Mi elements
  static constexpr size_t kShelfBytes = 1 << 20;

  static size_t ShelfOf(size_t length) { return size_t(std::bit_width((length - 1) / kShortest)); }

  std::array<IdleStack<T>, kShelves> m_Shelves;
};

}  // namespace game
