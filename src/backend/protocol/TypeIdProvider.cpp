/*
 * Gives each message class a 16-bit number made from its name, so no list of numbers has to be
 * kept. GetId and AssemblyFindType are each other's inverse, over two tables built at the first
 * call. Query ids come from a counter of the world.
 */
#include "backend/protocol/TypeIdProvider.h"

#include "foundation/time/Logger.h"

namespace game::tessel {
namespace {

PerWorld<uint16_t> s_LastQueryId{0};

uint16_t HashOf(const ClassInfo& type) { return uint16_t(TypeIdProvider::GetHashCode(type.name)); }

}  // namespace

int32_t TypeIdProvider::GetHashCode(const Text& text) {
  // Unsigned, so that overflow wraps instead of being undefined. "A" gives 23 * 31 + 65 = 778, and
  // "AB" 778 * 31 + 66 = 24184.
  uint32_t hash = 23;
  for (char16_t unit : ToUtf16(text)) hash = hash * 31 + unit;
  return int32_t(hash);
}

const ClassInfo* TypeIdProvider::AssemblyFindType(uint16_t typeId) {
  static const auto types = [] {
    std::unordered_map<uint16_t, const ClassInfo*> types;
    // Of two classes with the same number emplace keeps the first; GetId then throws for the
    // second.
    for (const ClassInfo* info : Classes::All())
      if (info->IsA(ClassOf<Message>())) types.emplace(HashOf(*info), info);
    return types;
  }();
  auto found = types.find(typeId);
  return found == types.end() ? nullptr : found->second;
}

uint16_t TypeIdProvider::GetId(const ClassInfo& type) {
  static const auto ids = [] {  // hashing the name of each message that is sent would be slow
    std::unordered_map<const ClassInfo*, uint16_t> ids;
    for (const ClassInfo* info : Classes::All())
      if (info->IsA(ClassOf<Message>())) ids.emplace(info, HashOf(*info));
    return ids;
  }();
  // Throws as well for a class that isn't a registered message.
  uint16_t id = ids.at(&type);
  const ClassInfo* owner = AssemblyFindType(id);
  if (owner != &type)
    throw InvalidOperation(Format("IDs are same for types : {0} and {1}", owner->name, type.name).Str());
  return id;
}

void TypeIdProvider::LogTypeInfo(uint16_t typeId) {
  const ClassInfo* type = AssemblyFindType(typeId);
  if (!type) return Logger::Error("Message is not defined in the assembly");
  Logger::WriteLineFormat("Message with type ID {0} is : {1}", typeId, type->name);
}

uint16_t TypeIdProvider::GetNextQueryId() {
  // After 65535 comes 1, since HasCallback takes 0 for a request without a query.
  if (++*s_LastQueryId == 0) ++*s_LastQueryId;
  return *s_LastQueryId;
}

}  // namespace game::tessel
