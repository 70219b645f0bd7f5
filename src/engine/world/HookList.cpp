/*
 * Lets components come and go while a hook visits them. Newcomers wait in m_New and leavers only
 * blank their entry, so the indices of a run stay good; Merge, called as a run starts, tidies both
 * up.
 */
#include "engine/world/HookList.h"

#include "engine/world/Object.h"

namespace engine {

void HookList::Add(Component& component) { m_New.push_back(EntryOf(component)); }

void HookList::Remove(const Component& component) {
  auto isIt = [&](const Entry& entry) { return entry.component == &component; };
  if (std::erase_if(m_New, isIt) > 0) return;
  // Blanked entries keep their order and id, so the list stays sorted for this search.
  auto found = std::lower_bound(m_Entries.begin(), m_Entries.end(), EntryOf(component));
  for (; found != m_Entries.end() && found->id == component.Id(); ++found)
    if (isIt(*found)) {
      found->component = nullptr;
      ++m_Removed;
      return;
    }
}

void HookList::Merge() {
  // A run within a run must not move the outer one's entries.
  if (m_Runs > 0) return;
  if (m_Removed > 0) {
    std::erase_if(m_Entries, [](const Entry& entry) { return !entry.component; });
    m_Removed = 0;
  }
  if (m_New.empty()) return;
  m_Entries.insert(m_Entries.end(), m_New.begin(), m_New.end());
  m_New.clear();
  if (!std::is_sorted(m_Entries.begin(), m_Entries.end())) std::sort(m_Entries.begin(), m_Entries.end());
}

void HookList::LogHookFault(const char* name, const Component& component) {
  LogCurrentFault(std::string(component.Info().name) + "::" + name + " of \"" + component.Name().Str() + "\"");
}

}  // namespace engine
