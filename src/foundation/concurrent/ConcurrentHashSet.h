#pragma once

#include <atomic>
#include <mutex>
#include <thread>

#include "engine/base/List.h"
#include "foundation/core/Engine.h"

namespace game {

// A set for several threads. Looking and walking wait for nobody; a walk may or may not see what changes meanwhile.
// Additions and removals lock one stripe of the buckets, questions about the whole set lock them all.
//   for (const Text& id : group.Members) ...
template <class T, class Hash = std::hash<T>, class Equal = std::equal_to<T>>
class ConcurrentHashSet {
  static constexpr int kDefaultCapacity = 31;  // buckets

  struct Node {
    const T item;
    const size_t hash;
    std::atomic<Node*> next;
  };
  struct Place {
    std::atomic<Node*>* link;
    Node* node;  // none at the end of the chain
  };

  struct Table {
    Table(size_t size, size_t stripes) : buckets(size), counts(stripes), budget(std::max<size_t>(size / stripes, 1)) {}
    ~Table() {
      for (Node* node : buckets)
        while (node) delete std::exchange(node, node->next);
    }

    size_t StripeOf(size_t hash) const { return hash % buckets.size() % counts.size(); }
    Place Find(const T& item, size_t hash) {
      Place at{&buckets[hash % buckets.size()], nullptr};
      while ((at.node = *at.link) && (at.node->hash != hash || !Equal()(at.node->item, item))) at.link = &at.node->next;
      return at;
    }
    void Insert(const T& item, size_t hash) {
      std::atomic<Node*>& first = buckets[hash % buckets.size()];
      first = new Node{item, hash, first.load()};
      ++counts[StripeOf(hash)];
    }

    std::vector<std::atomic<Node*>> buckets;
    std::vector<size_t> counts;  // of the items in each stripe, under its lock
    size_t budget;               // so many of them, then the table grows
  };

  // While anybody is in, nothing is freed. Whoever comes later can't reach what was taken out before: the links and the
  // number of visitors change in one order that all threads see.
  class Visit {
   public:
    explicit Visit(const ConcurrentHashSet& set) : m_Set(set) { ++set.m_Visitors; }
    Visit(const Visit&) = delete;
    ~Visit() {
      if (--m_Set.m_Visitors == 0 && m_Set.m_HasDead) m_Set.FreeDead();
    }

   private:
    const ConcurrentHashSet& m_Set;
  };

  class AllLocks {
   public:
    explicit AllLocks(const ConcurrentHashSet& set) : m_Set(set) {
      for (std::mutex& lock : set.m_Locks) lock.lock();
    }
    AllLocks(const AllLocks&) = delete;
    ~AllLocks() {
      for (std::mutex& lock : m_Set.m_Locks) lock.unlock();
    }

   private:
    const ConcurrentHashSet& m_Set;
  };

 public:
  ConcurrentHashSet() : ConcurrentHashSet(int(std::max(std::thread::hardware_concurrency(), 1u)), kDefaultCapacity) {}
  explicit ConcurrentHashSet(const List<T>& items) : ConcurrentHashSet() {
    for (const T& item : items) Add(item);
  }
  ConcurrentHashSet(int concurrencyLevel, int capacity)
      : m_Locks(size_t(AtLeast(1, concurrencyLevel, "concurrencyLevel"))),
        m_Table(new Table(size_t(std::max(AtLeast(0, capacity, "capacity"), concurrencyLevel)), m_Locks.size())) {}
  ConcurrentHashSet(const ConcurrentHashSet&) = delete;
  ~ConcurrentHashSet() { delete m_Table; }

  bool Add(const T& item) {  // false when it is there already
    return Change(item, [&](Table& table, size_t hash) {
      if (table.Find(item, hash).node) return false;
      table.Insert(item, hash);
      return true;
    });
  }
  bool TryRemove(const T& item) {
    return Change(item, [&](Table& table, size_t hash) {
      Place at = table.Find(item, hash);
      if (!at.node) return false;
      *at.link = at.node->next.load();
      --table.counts[table.StripeOf(hash)];
      Bury(m_DeadNodes, at.node);
      return true;
    });
  }
  bool Contains(const T& item) const {
    Visit visit(*this);
    return m_Table.load()->Find(item, Hash()(item)).node != nullptr;
  }
  void Clear() {
    Visit visit(*this);
    AllLocks locks(*this);
    Replace(new Table(kDefaultCapacity, m_Locks.size()));
  }

  int Count() const {
    AllLocks locks(*this);
    return int(CountAll());
  }
  bool IsEmpty() const { return Count() == 0; }
  List<T> ToArray() const {  // of one moment
    AllLocks locks(*this);
    auto items = List<T>::Empty();
    for (const T& item : *this) items.Add(item);
    return items;
  }

  struct End {};
  class Walk {
   public:
    explicit Walk(const ConcurrentHashSet& set) : m_Visit(set), m_Table(set.m_Table) { Skip(); }
    const T& operator*() const { return m_Node->item; }
    Walk& operator++() {
      m_Node = m_Node->next;
      Skip();
      return *this;
    }
    bool operator==(End) const { return !m_Node; }

   private:
    void Skip() {
      while (!m_Node && m_Bucket < m_Table->buckets.size()) m_Node = m_Table->buckets[m_Bucket++];
    }
    Visit m_Visit;
    Table* m_Table;
    size_t m_Bucket = 0;
    Node* m_Node = nullptr;
  };
  Walk begin() const { return Walk(*this); }
  End end() const { return {}; }

 private:
  static int AtLeast(int least, int value, const char* parameter) {
    if (value < least) throw ArgumentRangeFault(parameter);
    return value;
  }

  // Does `work` under the lock of the item's stripe.
  template <class Work>
  bool Change(const T& item, Work work) {
    Visit visit(*this);
    size_t hash = Hash()(item);
    for (;;) {
      Table* table = m_Table;
      size_t stripe = table->StripeOf(hash);
      std::unique_lock lock(m_Locks[stripe]);
      if (table != m_Table) continue;  // replaced while it waited
      if (!work(*table, hash)) return false;
      bool isFull = table->counts[stripe] > table->budget;
      lock.unlock();
      if (isFull) Grow(table);
      return true;
    }
  }

  void Grow(const Table* full) {
    AllLocks locks(*this);
    Table& old = *m_Table;
    if (&old != full) return;  // somebody else was quicker
    size_t size = old.buckets.size();
    if (CountAll() < size / 4) {  // only this stripe is full
      old.budget *= 2;
      return;
    }
    // Odd and without small factors: ids often come in steps.
    for (size = size * 2 + 1; size % 3 == 0 || size % 5 == 0 || size % 7 == 0;) size += 2;
    auto table = std::make_unique<Table>(size, m_Locks.size());
    for (Node* node : old.buckets)
      for (; node; node = node->next) table->Insert(node->item, node->hash);
    Replace(table.release());
  }

  size_t CountAll() const {
    size_t count = 0;
    for (size_t part : m_Table.load()->counts) count += part;
    return count;
  }
  void Replace(Table* table) { Bury(m_DeadTables, m_Table.exchange(table)); }

  template <class Dead>
  void Bury(std::vector<std::unique_ptr<Dead>>& dead, Dead* one) {
    std::lock_guard lock(m_DeadLock);
    dead.emplace_back(one);
    m_HasDead = true;
  }
  void FreeDead() const {
    std::unique_lock lock(m_DeadLock, std::try_to_lock);
    if (!lock || m_Visitors != 0) return;
    m_DeadNodes.clear();
    m_DeadTables.clear();
    m_HasDead = false;
  }

  mutable std::vector<std::mutex> m_Locks;
  std::atomic<Table*> m_Table;

  mutable std::atomic<int> m_Visitors = 0;
  mutable std::atomic<bool> m_HasDead = false;
  mutable std::mutex m_DeadLock;
  mutable std::vector<std::unique_ptr<Node>> m_DeadNodes;
  mutable std::vector<std::unique_ptr<Table>> m_DeadTables;
};

}  // namespace game
