/*
 * Shares a list by sending it whole. Each change sets the list's bit in the owner's
 * m_ChangedLists, and the owner reaches Write and Read through the entry that the constructor
 * registers. Reading replaces all items, so it doesn't matter what a peer held before.
 */
#pragma once

#include "engine/base/List.h"
#include "net/NetworkBehaviour.h"
#include "net/Reader.h"

namespace net {

// A list that the host changes and its peers share.
//   SyncList<Text> skins{this};
template <class T>
class SyncList {
 public:
  // The entry keeps this object's address, hence no copying.
  explicit SyncList(NetworkBehaviour* owner)
      : m_Owner(owner), m_Bit(NetworkBehaviour::AddTo(owner->m_Lists, {this, &Write, &Read})) {}
  SyncList(const SyncList&) = delete;

  void Add(const T& item) {
    m_Items.Add(item);
    MarkChanged();
  }
  bool Remove(const T& item) {  // the first equal one
    bool removed = m_Items.Remove(item);
    if (removed) MarkChanged();
    return removed;
  }
  void Clear() {
    // Asked before clearing, as afterwards the list is empty in any case; clearing an empty list
    // marks nothing.
    if (!m_Items.IsEmpty()) MarkChanged();
    m_Items.Clear();
  }

  const List<T>& Get() const { return m_Items; }
  operator const List<T>&() const { return m_Items; }
  int Count() const { return m_Items.Count(); }
  bool Contains(const T& item) const { return m_Items.Contains(item); }
  const T& operator[](int index) const { return m_Items[index]; }
  const T* begin() const { return m_Items.begin(); }
  const T* end() const { return m_Items.end(); }

 private:
  void MarkChanged() { m_Owner->m_ChangedLists |= m_Bit; }

  static void Write(const void* self, Writer& writer) {
    const List<T>& items = static_cast<const SyncList*>(self)->m_Items;
    writer.WritePacked(uint64_t(items.Count()));
    for (const T& item : items) writer.Write(item);
  }
  static void Read(void* self, Reader& reader) {
    // Filled aside: if a read throws midway, the former items stay as they were.
    auto items = List<T>::Empty();
    for (int count = reader.ReadCount(); count > 0; --count) items.Add(reader.Read<T>());
    static_cast<SyncList*>(self)->m_Items = std::move(items);
  }

  List<T> m_Items = List<T>::Empty();
  NetworkBehaviour* m_Owner;
  uint64_t m_Bit;
};

}  // namespace net
