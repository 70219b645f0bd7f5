/*
 * Wraps a map so that writes go through Add, Set, Remove and Clear, which change the map first and
 * raise the events after, so listeners already find the new content. Reading goes through the
 * const operators and raises nothing.
 */
#pragma once

#include <optional>

#include "engine/base/Event.h"
#include "engine/base/Map.h"
#include "foundation/core/Engine.h"

namespace game {

enum class CollectionChange { Add, Remove, Replace, Reset };

// A map that tells its listeners of each change, first what happened to the entries, then which of its properties
// ("Count", "Keys", "Values") are others now.
template <class TKey, class TValue>
class ObservableDictionary {
 public:
  using Items = Map<TKey, TValue>;
  struct Change {
    CollectionChange kind;
    // Add fills newItem, Remove fills oldItem, Replace fills both, and Reset leaves both empty.
    std::optional<typename Items::Entry> newItem, oldItem;
  };

  explicit ObservableDictionary(Items items = Items::Empty()) : m_Items(std::move(items)) {}

  Event<ObservableDictionary*, Change> CollectionChanged;
  Event<ObservableDictionary*, Text> PropertyChanged;

  const Items& operator*() const { return m_Items; }
  const Items* operator->() const { return &m_Items; }

  bool Add(const TKey& key, const TValue& value) {  // false when the key is there already
    if (!m_Items.Add(key, value)) return false;
    Tell({CollectionChange::Add, {{key, value}}, {}});
    return true;
  }
  // An unknown key ends up as an Add. A known one raises Replace even if the new value equals the
  // old.
  void Set(const TKey& key, const TValue& value) {
    TValue* present = m_Items.Find(key);
    if (!present) {
      Add(key, value);
      return;
    }
    TValue old = std::exchange(*present, value);
    Tell({CollectionChange::Replace, {{key, value}}, {{key, old}}});
  }
  bool Remove(const TKey& key) {
    const TValue* present = m_Items.Find(key);
    if (!present) return false;
    // The entry is copied before the removal, because `present` points into the map.
    Change change{CollectionChange::Remove, {}, {{key, *present}}};
    m_Items.Remove(key);
    Tell(change);
    return true;
  }
  void Clear() {
    m_Items.Clear();
    Tell({CollectionChange::Reset, {}, {}});
  }

 private:
  void Tell(const Change& change) {
    CollectionChanged.Raise(this, change);
    // Replacing a value leaves the keys and their number as they were, so only "Values" is raised.
    if (change.kind != CollectionChange::Replace) {
      PropertyChanged.Raise(this, "Count");
      PropertyChanged.Raise(this, "Keys");
    }
    PropertyChanged.Raise(this, "Values");
  }

  Items m_Items;
};

}  // namespace game
