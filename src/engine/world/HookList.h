#pragma once

#include <vector>

#include "engine/world/Component.h"

namespace engine {

// The components that one hook visits: by their class's order number, then by age.
class HookList {
 public:
  void Add(Component& component);
  void Remove(const Component& component);  // also while it runs
  bool IsEmpty() const { return m_Entries.empty() && m_New.empty(); }

  // Calls `hook(component)` for those that were in at its start and still are; what it throws is logged.
  template <class Hook>
  void Run(const char* name, Hook hook) {
    Merge();
    ++m_Runs;
    size_t count = m_Entries.size(), next = 0;
    Component* component = nullptr;
    while (next < count) {
      try {
        while (next < count)
          if ((component = m_Entries[next++].component)) hook(*component);
      } catch (...) { LogHookFault(name, *component); }
    }
    --m_Runs;
  }
  // The same, but each is visited only once in its life.
  template <class Hook>
  void RunOnce(const char* name, Hook hook) {
    Run(name, [&](Component& component) {
      Remove(component);
      hook(component);
    });
  }

  static void LogHookFault(const char* name, const Component& component);  // the exception that is being handled

 private:
  struct Entry {
    Component* component;
    int order;
    int id;
    bool operator<(const Entry& other) const { return order != other.order ? order < other.order : id < other.id; }
  };
  static Entry EntryOf(const Component& component) {
    return {const_cast<Component*>(&component), component.Info().order, component.Id()};
  }
  void Merge();

  std::vector<Entry> m_Entries;  // sorted; removed ones are empty until the next merge
  std::vector<Entry> m_New;
  int m_Removed = 0;
  int m_Runs = 0;
};

}  // namespace engine
