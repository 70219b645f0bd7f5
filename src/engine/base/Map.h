#pragma once

#include <cstdint>
#include <initializer_list>
#include <vector>

#include "engine/base/Fault.h"
#include "engine/base/Text.h"

namespace engine {

template <class K>
std::string KeyText(const K& key) {
  if constexpr (std::is_convertible_v<const K&, std::string_view>)
    return std::string(std::string_view(key));
  else if constexpr (std::is_arithmetic_v<K> || std::is_enum_v<K>)
    return std::to_string((long long)(key));
  else
    return "(key)";
}

// Where the keys of a large map are, by their hashes. One for all types, since nearly every file has some map.
class KeyPlaces {
 public:
  bool IsEmpty() const { return m_Cells.empty(); }
  void Clear() { m_Cells.clear(); }
  void Add(size_t hash, int place);
  void Remove(size_t hash, int place);
  // The next place whose key may have this hash, or -1. `cell` starts at 0.
  int Next(size_t hash, size_t& cell) const;

 private:
  struct Cell {
    size_t hash = 0;
    int place = -1;
  };
  std::vector<Cell> m_Cells;  // as many as a power of two
  size_t m_Used = 0;
};

// Keys in order of insertion with a value each; can be absent. A replaced value keeps its place, a key that is removed
// and added again comes last. Don't add or remove while you walk it.
template <class K, class V>
class Map {
 public:
  struct Entry {
    K key;
    V value;
  };

  Map() = default;
  Map(std::nullptr_t) {}
  Map(std::initializer_list<Entry> entries) : m_Present(true) {
    for (const Entry& entry : entries) Set(entry.key, entry.value);
  }
  static Map Empty() { return Map(std::initializer_list<Entry>{}); }

  bool IsAbsent() const { return !m_Present; }
  bool IsEmpty() const { return m_Entries.empty(); }
  int Count() const { return int(m_Entries.size()); }

  V* Find(const K& key) {
    int index = IndexOf(key);
    return index < 0 ? nullptr : &m_Entries[size_t(index)].value;
  }
  const V* Find(const K& key) const { return const_cast<Map*>(this)->Find(key); }
  bool Contains(const K& key) const { return IndexOf(key) >= 0; }
  V Get(const K& key, V fallback = V()) const {
    const V* found = Find(key);
    return found ? *found : fallback;
  }

  V& operator[](const K& key) {
    if (V* value = Find(key)) return *value;
    ThrowKeyNotFound(KeyText(key));
  }
  const V& operator[](const K& key) const { return const_cast<Map&>(*this)[key]; }

  V& Set(const K& key, V value) { return GetOrAdd(key) = std::move(value); }
  V& GetOrAdd(const K& key) {
    if (V* value = Find(key)) return *value;
    m_Present = true;
    m_Entries.push_back({key, V()});
    if (!m_Places.IsEmpty()) m_Places.Add(std::hash<K>()(key), Count() - 1);
    return m_Entries.back().value;
  }
  bool Add(const K& key, V value) {  // false when the key is there already
    if (Contains(key)) return false;
    GetOrAdd(key) = std::move(value);
    return true;
  }
  bool Remove(const K& key) {
    int index = IndexOf(key);
    if (index < 0) return false;
    RemoveAt(index);
    return true;
  }
  void RemoveAt(int index) {
    if (index < 0 || index >= Count()) ThrowIndexFault(index, Count());
    if (!m_Places.IsEmpty() && index == Count() - 1)
      m_Places.Remove(std::hash<K>()(m_Entries.back().key), index);
    else
      m_Places.Clear();
    m_Entries.erase(m_Entries.begin() + index);
  }
  void Clear() {  // an absent one stays absent
    m_Entries.clear();
    m_Places.Clear();
  }
  void SetAbsent() {
    Clear();
    m_Present = false;
  }
  void SetPresent() { m_Present = true; }
  void Reserve(int count) { m_Entries.reserve(size_t(count)); }

  Entry* begin() { return m_Entries.data(); }
  Entry* end() { return m_Entries.data() + m_Entries.size(); }
  const Entry* begin() const { return m_Entries.data(); }
  const Entry* end() const { return m_Entries.data() + m_Entries.size(); }

  friend bool operator==(const Map& a, const Map& b) {
    return a.m_Present == b.m_Present &&
           std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](const Entry& x, const Entry& y) { return x.key == y.key && x.value == y.value; });
  }

 private:
  static constexpr int kSmall = 12;  // up to here a search from the start is quicker than hashing

  int IndexOf(const K& key) const {
    if (Count() <= kSmall) {
      for (int i = 0; i < Count(); ++i)
        if (m_Entries[size_t(i)].key == key) return i;
      return -1;
    }
    if (m_Places.IsEmpty())
      for (int i = 0; i < Count(); ++i) m_Places.Add(std::hash<K>()(m_Entries[size_t(i)].key), i);
    size_t cell = 0, hash = std::hash<K>()(key);
    for (int place; (place = m_Places.Next(hash, cell)) >= 0;)
      if (m_Entries[size_t(place)].key == key) return place;
    return -1;
  }

  std::vector<Entry> m_Entries;
  mutable KeyPlaces m_Places;  // made by the first search in a large map
  bool m_Present = false;
};

// Different values in order of insertion; can be absent.
template <class T>
class Set {
  struct Nothing {
    bool operator==(const Nothing&) const = default;
  };
  using Items = Map<T, Nothing>;

 public:
  Set() = default;
  Set(std::nullptr_t) {}
  Set(std::initializer_list<T> items) {
    m_Items.SetPresent();
    for (const T& item : items) Add(item);
  }
  static Set Empty() { return Set(std::initializer_list<T>{}); }

  bool IsAbsent() const { return m_Items.IsAbsent(); }
  bool IsEmpty() const { return m_Items.IsEmpty(); }
  int Count() const { return m_Items.Count(); }
  const T& At(int index) const { return m_Items.begin()[index].key; }
  bool Contains(const T& item) const { return m_Items.Contains(item); }
  bool Add(const T& item) { return m_Items.Add(item, {}); }  // false when it is there already
  bool Remove(const T& item) { return m_Items.Remove(item); }
  void Clear() { m_Items.Clear(); }
  void SetAbsent() { m_Items.SetAbsent(); }
  void SetPresent() { m_Items.SetPresent(); }
  void Reserve(int count) { m_Items.Reserve(count); }

  class Iterator {
   public:
    explicit Iterator(const typename Items::Entry* at) : m_At(at) {}
    const T& operator*() const { return m_At->key; }
    Iterator& operator++() {
      ++m_At;
      return *this;
    }
    bool operator==(const Iterator&) const = default;

   private:
    const typename Items::Entry* m_At;
  };
  Iterator begin() const { return Iterator(m_Items.begin()); }
  Iterator end() const { return Iterator(m_Items.end()); }

  friend bool operator==(const Set& a, const Set& b) { return a.m_Items == b.m_Items; }

 private:
  Items m_Items;
};

}  // namespace engine
