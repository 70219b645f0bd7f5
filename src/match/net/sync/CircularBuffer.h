/*
 * Keeps a fixed row of slots in a vector and uses it as a ring: m_Start is the slot of index 0,
 * and m_Size counts the items from there on. Place turns an index into a slot, and access, pushes
 * and pops all go through it. Slots without an item hold a default T, so the vector's size is the
 * capacity.
 */
#pragma once

#include <span>

#include "engine/base/Format.h"
#include "engine/base/List.h"
#include "foundation/core/Engine.h"

namespace game {

// The last so many items: when it is full, a push at one end overwrites the item at the other. Index 0 is the front.
template <class T>
class CircularBuffer {
 public:
  explicit CircularBuffer(int capacity, const List<T>& items = List<T>::Empty()) {
    if (items.IsAbsent()) throw ArgumentFault("items");
    Fill(capacity, items);
  }

  // Fill copies the items out before it replaces the slots, so the buffer can be its own source.
  // More items than the new capacity throw and leave the buffer as it was.
  void SetCapacity(int capacity) { Fill(capacity, *this); }  // keeps the items
  int Capacity() const { return int(m_Items.size()); }
  int Size() const { return m_Size; }
  bool IsFull() const { return m_Size == Capacity(); }
  bool IsEmpty() const { return m_Size == 0; }

  T& Front() { return m_Items[Place(CheckedEnd(0))]; }
  T& Back() { return m_Items[Place(CheckedEnd(m_Size - 1))]; }
  const T& Front() const { return const_cast<CircularBuffer*>(this)->Front(); }
  const T& Back() const { return const_cast<CircularBuffer*>(this)->Back(); }

  T& operator[](int index) {
    if (IsEmpty()) throw IndexFault(Format("Cannot access index {0}. Buffer is empty", index).Str());
    if (index < 0 || index >= m_Size)
      throw IndexFault(Format("Cannot access index {0}. Buffer size is {1}", index, m_Size).Str());
    return m_Items[Place(index)];
  }
  const T& operator[](int index) const { return const_cast<CircularBuffer&>(*this)[index]; }

  void PushBack(T item) {
    // In a full buffer this slot is the front: with capacity 3 and start 1 it is (1 + 3) % 3 = 1.
    // The front item is overwritten, and the start moves on to 2.
    m_Items[Place(m_Size)] = std::move(item);
    if (IsFull())
      m_Start = Place(1);
    else
      ++m_Size;
  }
  void PushFront(T item) {
    // Adding capacity - 1 goes one slot back without a negative index: with capacity 4, start 0
    // becomes 3.
    m_Start = Place(Capacity() - 1);
    m_Items[m_Start] = std::move(item);
    if (!IsFull()) ++m_Size;
  }
  void PopBack() {
    Back() = T();
    --m_Size;
  }
  void PopFront() {
    // Has to come before the start moves, while the slot is still the front. The reset lets go of
    // what the item held; an empty buffer throws here, before anything changes.
    Front() = T();
    m_Start = Place(1);
    --m_Size;
  }

  // The items as they lie in memory, in order.
  std::pair<std::span<const T>, std::span<const T>> ToArraySegments() const {
    std::span<const T> items(m_Items);
    // The first part ends at the vector's end at the latest, the rest begins at slot 0. With
    // capacity 5, start 3 and size 4 the parts have 2 and 2 items.
    size_t size = size_t(m_Size), first = std::min(size, items.size() - m_Start);
    return {items.subspan(m_Start, first), items.first(size - first)};
  }
  List<T> ToArray() const { return List<T>(begin(), end()); }

  class Iterator {
   public:
    Iterator(const CircularBuffer& buffer, int index) : m_Buffer(&buffer), m_Index(index) {}
    const T& operator*() const { return (*m_Buffer)[m_Index]; }
    Iterator& operator++() {
      ++m_Index;
      return *this;
    }
    bool operator==(const Iterator&) const = default;

   private:
    const CircularBuffer* m_Buffer;
    int m_Index;
  };
  Iterator begin() const { return {*this, 0}; }
  Iterator end() const { return {*this, m_Size}; }

 private:
  template <class Items>
  void Fill(int capacity, const Items& items) {
    if (capacity < 1) throw ArgumentRangeFault("capacity", "Circular buffer cannot have negative or zero capacity.");
    std::vector<T> all;
    for (const T& item : items) all.push_back(item);
    if (int(all.size()) > capacity) throw ArgumentFault("Too many items to fit circular buffer");
    m_Size = int(all.size());
    m_Start = 0;
    all.resize(size_t(capacity));
    m_Items = std::move(all);
  }

  size_t Place(int index) const { return (m_Start + size_t(index)) % m_Items.size(); }
  int CheckedEnd(int index) const {
    // Back passes -1 for an empty buffer; the throw keeps that from reaching Place.
    if (IsEmpty()) throw InvalidOperation("Cannot access an empty buffer.");
    return index;
  }

  std::vector<T> m_Items;
  size_t m_Start = 0;
  int m_Size = 0;
};

}  // namespace game
