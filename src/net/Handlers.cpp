/*
 * Keeps one handler for each wire id and calls it when a message of that type arrives.
 */
#include "net/Handlers.h"

#include "net/Connection.h"
#include "net/Log.h"

namespace net {

void Handlers::Set(const char* name, Raw handler) {
  Entry& entry = m_Entries[WireId(name)];
  if (entry.name && std::string_view(entry.name) != name) {
    std::fprintf(stderr, "The messages %s and %s have one id.\n", entry.name, name);
    std::abort();
  }
  // A new shared pointer each time: a handler that is running keeps its own alive while it is
  // replaced.
  entry = {name, std::make_shared<Raw>(std::move(handler))};
}

std::vector<uint16_t> Handlers::Types() const {
  std::vector<uint16_t> types;
  for (const auto& [type, entry] : m_Entries)
    if (entry.handler) types.push_back(type);
  // The map has no order to rely on; sorted, equal sets give equal lists.
  std::ranges::sort(types);
  return types;
}

bool Handlers::Handle(Connection& from, uint16_t type, Reader& reader) {
  auto found = m_Entries.find(type);
  if (found == m_Entries.end()) {
    if (!from.IsFirst("an unknown type")) return false;
    // With this empty entry the next such message skips the warning; a later Set can still fill
    // it.
    m_Entries.try_emplace(type);
    Log::Warning("Nobody takes messages of type " + std::to_string(type) + ".");
    return false;
  }
  std::shared_ptr<Raw> handler = found->second.handler;  // it may replace itself
  if (handler) (*handler)(from, reader);
  return bool(handler);
}

}  // namespace net
