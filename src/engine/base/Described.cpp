/*
 * Collects the registered classes and answers questions about them by name, key and descent. Enter
 * only notes functions while the program starts; the first lookup calls them all, which builds the
 * tables, and indexes the result for good. A class entered after that is not found, so lookups
 * must wait until registration is over.
 */
#include "engine/base/Described.h"

#include <cstdio>
#include <cstdlib>
#include <unordered_map>

namespace engine {
namespace {

using Source = const ClassInfo& (*)();
// Local to the function, because Enter runs from the initialisers of other source files, whose
// order is not fixed.
std::vector<Source>& Entered() {
  static std::vector<Source> entered;
  return entered;
}

struct Index {
  std::vector<const ClassInfo*> all;
  std::unordered_multimap<std::string_view, const ClassInfo*> byName;

  Index() {
    for (Source source : Entered()) {
      const ClassInfo& info = source();
      // Only tracked classes need a name of their own; other records may share one.
      if (info.asTracked && Find(info.name)) {
        std::fprintf(stderr, "Two classes bear the name %s.\n", info.name);
        std::abort();
      }
      all.push_back(&info);
      byName.emplace(info.name, &info);
    }
  }
  const ClassInfo* Find(std::string_view name) const {
    auto [from, to] = byName.equal_range(name);
    for (; from != to; ++from)
      if (from->second->asTracked) return from->second;
    return nullptr;
  }
};
const Index& TheIndex() {
  static const Index index;
  return index;
}

}  // namespace

bool Classes::Enter(Source source) {
  Entered().push_back(source);
  return true;
}

const std::vector<const ClassInfo*>& Classes::All() { return TheIndex().all; }

const ClassInfo* Classes::Find(std::string_view name) { return TheIndex().Find(name); }

const ClassInfo* Classes::Find(std::string_view name, const ClassInfo& base) {
  auto [from, to] = TheIndex().byName.equal_range(name);
  for (; from != to; ++from)
    if (from->second->IsA(base)) return from->second;
  return nullptr;
}

const Member* ClassInfo::FindMember(std::string_view member) const {
  for (const Member& entry : members)
    if (member == entry.name) return &entry;
  return nullptr;
}

const CallableMember* ClassInfo::FindCallable(std::string_view callable) const {
  // Backwards, as a class's own callables come after the inherited ones and so win over those of
  // the same name.
  for (size_t i = callables.size(); i-- > 0;)
    if (callable == callables[i].name) return &callables[i];
  return nullptr;
}

bool ClassInfo::IsA(const ClassInfo& other) const {
  for (const ClassInfo* info = this; info; info = info->base)
    if (info == &other) return true;
  return false;
}

// Replaces both lists, so it must run before the class adds its own. With the base at offset 8,
// its member at 16 moves to 24.
void ClassInfo::Inherit(const ClassInfo& from, uint32_t offset) {
  base = &from;
  members = from.members;
  callables = from.callables;
  for (Member& member : members) member.offset += offset;
  for (CallableMember& callable : callables) callable.offset += offset;
}

void ClassInfo::AddMember(const Member& member) { members.push_back(member); }
void ClassInfo::AddCallable(const CallableMember& callable) { callables.push_back(callable); }

void ClassInfo::Finish() {
  for (const Member& member : members) {
    if (member.key < 0) continue;
    // Keys 0 and 3 give four places, with null at 1 and 2. Inherited members take part, so a key
    // of the base cannot be used again.
    byKey.resize(std::max(byKey.size(), size_t(member.key) + 1));
    const Member*& place = byKey[size_t(member.key)];
    if (place) {
      std::fprintf(stderr, "%s: %s and %s have one key.\n", name, place->name, member.name);
      std::abort();
    }
    // Points into `members`, which must not grow any more after this.
    place = &member;
  }
}

}  // namespace engine
