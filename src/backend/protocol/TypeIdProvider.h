#pragma once

#include "backend/protocol/Message.h"

namespace game::tessel {

// The numbers that stand for message classes and queries.
struct TypeIdProvider {
  static int32_t GetHashCode(const Text& text);

  static uint16_t GetId(const ClassInfo& type);  // of a message; throws when another class has it already
  template <std::derived_from<Message> T>
  static uint16_t GetId() {
    return GetId(ClassOf<T>());
  }
  static const ClassInfo* AssemblyFindType(uint16_t typeId);  // null when no class has it
  static void LogTypeInfo(uint16_t typeId);

  static uint16_t GetNextQueryId();  // of this world; never 0
  static bool HasCallback(const Request& request) { return request.QueryId != 0; }
};

}  // namespace game::tessel
