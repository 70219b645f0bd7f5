#include "engine/base/Names.h"

#include <strings.h>

namespace engine {

const char* EnumNames::NameOf(int64_t value) const {
  for (const Entry& entry : entries)
    if (entry.value == value) return entry.name;
  return nullptr;
}

const EnumNames::Entry* EnumNames::Find(std::string_view name) const {
  for (const Entry& entry : entries)
    if (name.size() == std::string_view(entry.name).size() && strncasecmp(name.data(), entry.name, name.size()) == 0)
      return &entry;
  return nullptr;
}

}  // namespace engine
