/*
 * Keeps a list of Refs that can be added to and removed from while loops run over it. Removal only
 * empties an entry, and Tidy closes the gaps once no Walk is left, so the indexes a walk holds
 * stay right. Objects that end without being removed read as empty entries and are passed over in
 * the same way.
 */
#pragma once

#include <vector>

#include "engine/base/Tracked.h"

namespace engine {

// Live objects in order of entry. It may change while it is walked: a walk visits what was in at its start and still
// is.
//   for (Hero& hero : *Hero::Spawned) ...
template <class T>
class Registry {
 public:
  Registry() = default;
  Registry(const Registry&) = delete;

  // Doesn't look for duplicates: an object added twice is visited twice and takes two calls of
  // Remove.
  void Add(T* item) { m_Items.push_back(item); }
  bool Remove(const T* item) {
    // The test of `item` matters because entries of ended objects read as null, too, and a null
    // argument would match them.
    for (auto& entry : m_Items)
      if (entry.Get() == item && item) {
        entry = nullptr;
        Tidy();
        return true;
      }
    return false;
  }
  void Clear() {
    for (auto& entry : m_Items) entry = nullptr;
    Tidy();
  }
  bool Contains(const T* item) const {
    for (const auto& entry : m_Items)
      if (item && entry.Get() == item) return true;
    return false;
  }
  int Count() const {
    int count = 0;
    for (const auto& entry : m_Items) count += entry ? 1 : 0;
    return count;
  }
  bool IsEmpty() const { return Count() == 0; }
  T* operator[](int index) const {  // among the live ones
    // Counts down over live entries only, so a negative index runs through to the fault as well.
    for (const auto& entry : m_Items)
      if (entry && index-- == 0) return entry.Get();
    ThrowIndexFault(index, Count());
  }
  T* First() const { return IsEmpty() ? nullptr : (*this)[0]; }

  struct End {};
  class Walk {
   public:
    // The end is fixed here, which leaves out what is added later. Places are indexes, as Add may
    // move the vector's storage.
    explicit Walk(const Registry& registry) : m_Registry(registry), m_End(registry.m_Items.size()) {
      ++registry.m_Walks;
      Skip();
    }
    Walk(const Walk&) = delete;
    ~Walk() {
      // Of nested walks only the last to end tidies. The registry must outlive its walks.
      if (--m_Registry.m_Walks == 0) m_Registry.Tidy();
    }
    T& operator*() const { return *m_Registry.m_Items[m_At]; }
    Walk& operator++() {
      ++m_At;
      Skip();
      return *this;
    }
    bool operator==(End) const { return m_At >= m_End; }

   private:
    void Skip() {
      while (m_At < m_End && !m_Registry.m_Items[m_At]) ++m_At;
    }
    const Registry& m_Registry;
    size_t m_At = 0, m_End;
  };
  Walk begin() const { return Walk(*this); }
  End end() const { return {}; }

  template <class Work>
  void ForEachFromLast(Work work) const {
    // Used only for its count in m_Walks, which holds Tidy back while `work` removes entries.
    Walk keepsPlaces(*this);
    for (size_t i = m_Items.size(); i-- > 0;)
      if (T* item = m_Items[i].Get()) work(*item);
  }

 private:
  void Tidy() const {
    if (m_Walks > 0) return;
    auto kept = m_Items.begin();
    // Moves the live entries forward in their order.
    for (const Ref<T>& entry : m_Items)
      if (entry) *kept++ = entry;
    m_Items.erase(kept, m_Items.end());
  }

  mutable std::vector<Ref<T>> m_Items;
  mutable int m_Walks = 0;
};

}  // namespace engine
