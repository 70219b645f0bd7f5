#include "engine/base/Names.h"

#include <algorithm>

namespace engine {
namespace {

char Lower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 'a' - 'A') : c; }  // in Turkish, i isn't a small I

}  // namespace

const char* EnumNames::NameOf(int64_t value) const {
  for (const Entry& entry : entries)
    if (entry.value == value) return entry.name;
  return nullptr;
}

const EnumNames::Entry* EnumNames::Find(std::string_view name) const {
  for (const Entry& entry : entries)
    if (std::ranges::equal(name, std::string_view(entry.name), {}, Lower, Lower)) return &entry;
  return nullptr;
}

}  // namespace engine
