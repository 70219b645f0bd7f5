/*
 * A growable array over std::vector with a flag that tells an absent list from an empty one.
 * Adding, appending, inserting and resizing set the flag, even when no element comes of it;
 * clearing and removing leave it alone. Access by index goes through Check, while iteration works
 * on bare pointers, which are void once the vector moves its cells.
 */
#pragma once

#include <algorithm>
#include <initializer_list>
#include <vector>

#include "engine/base/Fault.h"

namespace engine {

// A sequence that can be absent. Absent reads as empty; the first addition makes it present.
template <class T>
class List {
  // std::vector<bool> has no bools to point at.
  struct Flag {
    // The only member, so that the cells can be read as a row of bools through the casts in
    // begin().
    bool value;
  };
  using Cell = std::conditional_t<std::is_same_v<T, bool>, Flag, T>;

 public:
  using value_type = T;

  List() = default;
  List(std::nullptr_t) {}
  List(std::initializer_list<T> items) : m_Present(true) { Append(items); }
  explicit List(std::vector<T> items) requires(!std::is_same_v<T, bool>) : m_Cells(std::move(items)), m_Present(true) {}
  template <class Iterator>
  List(Iterator from, Iterator to) : m_Present(true) {
    for (; from != to; ++from) Add(*from);
  }
  // The constructor from an initializer_list sets m_Present even without items.
  static List Empty() { return List(std::initializer_list<T>{}); }

  bool IsAbsent() const { return !m_Present; }
  bool IsEmpty() const { return m_Cells.empty(); }
  int Count() const { return int(m_Cells.size()); }

  T& operator[](int index) {
    Check(index);
    return begin()[index];
  }
  const T& operator[](int index) const {
    Check(index);
    return begin()[index];
  }
  // First and Last also go through Check: on an empty list they ask for index 0 and -1, and both
  // end in ThrowIndexFault.
  T& First() { return (*this)[0]; }
  const T& First() const { return (*this)[0]; }
  T& Last() { return (*this)[Count() - 1]; }
  const T& Last() const { return (*this)[Count() - 1]; }

  T* begin() { return reinterpret_cast<T*>(m_Cells.data()); }
  T* end() { return begin() + m_Cells.size(); }
  const T* begin() const { return reinterpret_cast<const T*>(m_Cells.data()); }
  const T* end() const { return begin() + m_Cells.size(); }

  // By value, so that an element of this same list can be added: it is copied before the vector
  // may move its cells.
  T& Add(T item) {
    m_Present = true;
    m_Cells.push_back(Cell{std::move(item)});
    return end()[-1];
  }
  template <class Range>
  void Append(const Range& items) {
    m_Present = true;
    // `items` must not be this list itself, as push_back can move the cells that the loop is
    // walking over.
    for (const auto& item : items) m_Cells.push_back(Cell{item});
  }
  void Insert(int index, T item) {
    // An index equal to Count() is allowed and puts the item last.
    if (index != Count()) Check(index);
    m_Present = true;
    m_Cells.insert(m_Cells.begin() + index, Cell{std::move(item)});
  }
  bool Remove(const T& item) {  // the first equal one
    int index = IndexOf(item);
    if (index >= 0) RemoveAt(index);
    return index >= 0;
  }
  void RemoveAt(int index) {
    Check(index);
    m_Cells.erase(m_Cells.begin() + index);
  }
  template <class Test>
  int RemoveIf(Test test) {  // returns how many
    return int(std::erase_if(m_Cells, [&](Cell& cell) { return test(reinterpret_cast<T&>(cell)); }));
  }
  void Clear() { m_Cells.clear(); }  // an absent one stays absent
  // Resize(0) turns an absent list into an empty one. New numbers and bools start as 0 and false.
  void Resize(int count) {
    m_Present = true;
    m_Cells.resize(size_t(count));
  }
  void Reserve(int count) { m_Cells.reserve(size_t(count)); }
  void SetAbsent() { *this = List(); }

  int IndexOf(const T& item) const {
    for (const T& own : *this)  // std::find takes six times the code
      if (own == item) return int(&own - begin());
    return -1;
  }
  bool Contains(const T& item) const { return IndexOf(item) >= 0; }
  template <class Test>
  T* Find(Test test) {
    for (T& item : *this)
      if (test(item)) return &item;
    return nullptr;
  }
  template <class Test>
  const T* Find(Test test) const {
    // The cast only shares the loop above; the result is const again.
    return const_cast<List*>(this)->Find(test);
  }

  // An absent list and an empty one are different here.
  friend bool operator==(const List& a, const List& b) {
    return a.m_Present == b.m_Present && std::equal(a.begin(), a.end(), b.begin(), b.end());
  }

 private:
  void Check(int index) const {
    if (index < 0 || index >= Count()) ThrowIndexFault(index, Count());
  }

  std::vector<Cell> m_Cells;
  // While this is false there are no cells, since whatever adds cells sets it.
  bool m_Present = false;
};

using Bytes = List<uint8_t>;

}  // namespace engine
