#pragma once

#include <cstdint>
#include <functional>
#include <iterator>
#include <memory>

#include "engine/base/Log.h"
#include "foundation/fastio/ArrayPool.h"

namespace game {

// A growable list in a pooled array. Whoever holds it last calls `Destroy`, and must not use it afterwards: it may
// already be somebody else's.
//   RentedArray<uint8_t>* payload = RentedArray<uint8_t>::RentArray(64);
template <class T>
class RentedArray {
  static_assert(std::is_trivially_copyable_v<T>, "Arrays are never cleared: what they hold must own nothing.");

 public:
  class Enumerator;
  struct Destroyer {
    void operator()(RentedArray* array) const { array->Destroy(); }
  };
  using Holder = std::unique_ptr<RentedArray, Destroyer>;  // destroys it at the end of a scope

  static constexpr int IN_POOL_PASSWORD = -0x1D1E;  // of those that nobody holds; no holder locks with it

  // Both pools are process-wide, for any thread, and never end: threads may outlive `main`.
  static ArrayPool<T>& Default() {
    static ArrayPool<T>& pool = *new SharedArrayPool<T>();
    return pool;
  }

  static RentedArray* RentArray(int minimumCapacity) {
    return RentArray(Default().Rent(minimumCapacity), &Default(), 0);
  }
  // The array goes back to `pool`; without one it stays the caller's and can't grow.
  static RentedArray* RentArray(std::span<T> buffer, ArrayPool<T>* pool, int count) {
    RentedArray* idle = WrapperPool().Pop();
    Holder rented(idle ? idle : new RentedArray());
    rented->UnlockDisposal(IN_POOL_PASSWORD);
    rented->m_Buffer = buffer;
    rented->m_Pool = pool;
    rented->SetCount(count);
    return rented.release();
  }

  void Destroy() { Dispose(0); }
  // Does nothing while another pass locks it, nor a second time.
  virtual void Dispose(int pass) {
    if (m_DisposePassword == IN_POOL_PASSWORD || (m_DisposePassword != 0 && m_DisposePassword != pass)) return;
    m_DisposePassword = IN_POOL_PASSWORD;
    if (m_Pool) m_Pool->Return(m_Buffer);
    m_Pool = nullptr;
    m_Buffer = {};
    m_Count = 0;
    WrapperPool().Push(this);  // however many wait: a former holder may still ask for the password
  }
  virtual void LockDisposal(int pass) {
    if (m_DisposePassword == IN_POOL_PASSWORD)
      engine::Log::Error("Disposed, can't Lock!");
    else
      m_DisposePassword = pass;
  }
  virtual void UnlockDisposal(int pass) {
    if (m_DisposePassword == pass) m_DisposePassword = 0;
  }
  virtual bool ComparePassword(int pass) const { return m_DisposePassword == pass; }

  std::span<T> Buffer() const { return m_Buffer; }  // the whole array, beyond `Count` too
  std::span<T> ToSegment() const { return m_Buffer.first(size_t(m_Count)); }
  operator std::span<const T>() const { return ToSegment(); }
  std::vector<T> ToArray() const { return {ToSegment().begin(), ToSegment().end()}; }

  bool IsEmpty() const { return m_Count == 0; }
  int Count() const { return m_Count; }
  void SetCount(int count) {  // what is new holds whatever the array held
    if (count < 0) throw engine::ArgumentFault("Count must have a non negative value");
    if (count < m_Count) return RemoveRange(count, m_Count - count);
    EnsureCapacity(count);
    m_Count = count;
  }

  int Capacity() const { return int(m_Buffer.size()); }
  void SetCapacity(int capacity) {
    if (capacity < m_Count) throw engine::ArgumentFault("Capacity can't be set lower than Count");
    if (capacity == Capacity()) return;
    if (!m_Pool) throw engine::InvalidOperation("An array without a pool can't grow.");
    std::span<T> array = m_Pool->Rent(capacity);
    std::ranges::copy(ToSegment(), array.begin());
    m_Pool->Return(std::exchange(m_Buffer, array));
  }
  void EnsureCapacity(int min) {
    if (Capacity() >= min) return;
    int64_t doubled = m_Buffer.empty() ? 4 : 2 * int64_t(Capacity());
    SetCapacity(int(std::clamp<int64_t>(doubled, min, INT32_MAX)));
  }
  void TrimExcess() {
    if (m_Count < int64_t(Capacity()) * 9 / 10) SetCapacity(m_Count);
  }

  const T& operator[](int index) const {  // up to the capacity
    if (index < 0 || index >= Capacity()) engine::ThrowIndexFault(index, Capacity());
    return m_Buffer[size_t(index)];
  }
  void Set(int index, T value) {
    if (index < 0 || index >= m_Count) throw engine::IndexFault("Index is out of range");
    m_Buffer[size_t(index)] = value;
    ++m_Version;
  }

  void Add(T item) { Insert(m_Count, item); }
  template <class Range>
  void AddRange(const Range& collection) {
    InsertRange(m_Count, collection);
  }
  void Insert(int index, T item) {
    if (index < 0 || index > m_Count)
      throw engine::ArgumentRangeFault("index", "Can't insert at Index that is higher than Count");
    Open(index, 1);
    m_Buffer[size_t(index)] = item;
    ++m_Version;
  }
  template <class Range>
  void InsertRange(int index, const Range& collection) {
    if (index < 0 || index > m_Count) throw engine::ArgumentRangeFault("index");
    if constexpr (std::is_convertible_v<const Range&, std::span<const T>>)
      InsertBlock(index, collection);
    else
      for (const T& item : collection) Insert(index++, item);
    ++m_Version;
  }

  bool Remove(T item) {
    int index = IndexOf(item);
    if (index >= 0) RemoveAt(index);
    return index >= 0;
  }
  void RemoveAt(int index) {
    if (index < 0 || index >= m_Count) throw engine::ArgumentRangeFault("index");
    RemoveRange(index, 1);
    m_Buffer[size_t(m_Count)] = T();
  }
  void RemoveRange(int index, int count) {
    CheckRange(index, count);
    if (count == 0) return;
    std::ranges::copy(ToSegment().subspan(size_t(index + count)), m_Buffer.begin() + index);
    m_Count -= count;
    ++m_Version;
  }
  void Clear() {
    m_Count = 0;
    ++m_Version;
  }

  bool Contains(T item) const { return IndexOf(item) != -1; }
  int IndexOf(T item) const { return IndexOf(item, 0, m_Count); }
  int IndexOf(T item, int index, int count) const {
    if (index < 0 || index > m_Count) throw engine::ArgumentRangeFault("Index");
    if (count < 0 || index > m_Count - count) throw engine::ArgumentRangeFault("Count");
    auto from = m_Buffer.begin() + index, found = std::find(from, from + count, item);
    return found == from + count ? -1 : int(found - m_Buffer.begin());
  }
  int LastIndexOf(T item) const { return LastIndexOf(item, m_Count - 1, m_Count); }
  int LastIndexOf(T item, int index, int count) const {  // the `count` elements that end at `index`
    if (m_Count == 0) return -1;
    if (index < 0) throw engine::ArgumentRangeFault("index", "NonNegNumException");
    if (count < 0) throw engine::ArgumentRangeFault("count", "NonNegNumException");
    if (index >= m_Count) throw engine::ArgumentRangeFault("index", "BiggerThanCollection");
    if (count > index + 1) throw engine::ArgumentRangeFault("count", "BiggerThanCollection");
    int at = index;
    while (at > index - count && m_Buffer[size_t(at)] != item) --at;
    return at > index - count ? at : -1;
  }

  void CopyTo(std::span<T> array, int arrayIndex = 0) const { CopyTo(0, array, arrayIndex, m_Count); }
  void CopyTo(int index, std::span<T> array, int arrayIndex, int count) const {
    CheckRange(index, count);
    if (arrayIndex < 0 || int64_t(array.size()) - arrayIndex < count) throw engine::ArgumentRangeFault("arrayIndex");
    std::ranges::copy(m_Buffer.subspan(size_t(index), size_t(count)), array.begin() + arrayIndex);
  }

  Enumerator GetEnumerator() const { return Enumerator(*this); }
  Enumerator begin() const {
    Enumerator first(*this);
    return ++first;
  }
  std::default_sentinel_t end() const { return {}; }

 protected:
  RentedArray() = default;
  RentedArray(const RentedArray&) = delete;
  ~RentedArray() = default;

 private:
  static IdleStack<RentedArray>& WrapperPool() {
    static IdleStack<RentedArray>& pool = *new IdleStack<RentedArray>();
    return pool;
  }

  void CheckRange(int index, int count) const {
    if (index < 0) throw engine::ArgumentRangeFault("index", "NeedNonNegNum");
    if (count < 0) throw engine::ArgumentRangeFault("count", "NeedNonNegNum");
    if (m_Count - index < count) throw engine::ArgumentFault("InvalidOffLen: index");
  }

  // Moves the tail up by `count`.
  void Open(int index, int64_t count) {
    if (count > INT32_MAX - m_Count) throw engine::OverflowFault("The array would be too long.");
    EnsureCapacity(m_Count + int(count));
    std::span<T> tail = ToSegment().subspan(size_t(index));
    std::ranges::copy_backward(tail, tail.end() + count);
    m_Count += int(count);
  }

  void InsertBlock(int index, std::span<const T> items) {
    std::less<const T*> before;
    if (!before(items.data(), m_Buffer.data()) && before(items.data(), m_Buffer.data() + m_Buffer.size())) {
      Holder copy(RentArray(int(items.size())));  // its own content, which is about to move
      copy->AddRange(items);
      return InsertBlock(index, *copy);
    }
    Open(index, std::ssize(items));
    std::ranges::copy(items, m_Buffer.begin() + index);
  }

  std::span<T> m_Buffer;
  ArrayPool<T>* m_Pool = nullptr;
  int m_Count = 0;
  int m_DisposePassword = 0;
  int m_Version = 0;  // tells enumerators that the list has changed
};

template <class T>
class RentedArray<T>::Enumerator {
 public:
  explicit Enumerator(const RentedArray& list) : m_List(&list), m_Version(list.m_Version) {}

  bool MoveNext() {
    CheckVersion();
    bool found = m_Index < m_List->m_Count;
    m_Current = found ? m_List->m_Buffer[size_t(m_Index)] : T();
    m_Index = found ? m_Index + 1 : m_List->m_Count + 1;
    return found;
  }
  const T& Current() const {
    if (m_Index == 0 || *this == std::default_sentinel) throw engine::InvalidOperation("Enum operation can't happen");
    return m_Current;
  }
  void Reset() {
    CheckVersion();
    m_Index = 0;
    m_Current = T();
  }

  const T& operator*() const { return m_Current; }
  Enumerator& operator++() {
    MoveNext();
    return *this;
  }
  bool operator==(std::default_sentinel_t) const { return m_Index == m_List->m_Count + 1; }

 private:
  void CheckVersion() const {
    if (m_Version != m_List->m_Version) throw engine::InvalidOperation("Enum failed version");
  }

  const RentedArray* m_List;
  int m_Index = 0;
  int m_Version;
  T m_Current{};
};

// The shared payload of length 0. Nobody can destroy it, nor add to it: it has no pool.
template <class T>
class EmptyRentedArray : public RentedArray<T> {
 public:
  static EmptyRentedArray& Instance() {
    static EmptyRentedArray instance;
    return instance;
  }

  void Dispose(int) override {}
  void LockDisposal(int) override {}
  void UnlockDisposal(int) override {}
  bool ComparePassword(int) const override { return true; }

 private:
  EmptyRentedArray() = default;
};

extern template class RentedArray<uint8_t>;  // what nearly all use, compiled once

}  // namespace game
