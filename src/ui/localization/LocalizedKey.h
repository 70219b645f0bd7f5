#pragma once

#include "engine/base/Described.h"
#include "foundation/core/Engine.h"

namespace game {

// A text that the player reads, by its key in the language packs. Content writes just the key.
struct LocalizedKey {
  DESCRIBED(LocalizedKey)
  FIELD(key, Text);

  LocalizedKey() = default;
  LocalizedKey(const char* key) : key(key) {}
  LocalizedKey(Text key) : key(std::move(key)) {}

  Text Value() const;  // in the current language; a missing key is logged and gives none
  Text TryGetValue(const Text& defaultValue) const;
  bool IsSet() const { return !key.IsEmpty(); }
  bool operator==(const LocalizedKey&) const = default;

  void ReadJson(const engine::Value& value, JsonReader& reader);
  void WriteJson(std::string& out) const;
};

}  // namespace game

template <>
struct std::hash<game::LocalizedKey> {
  size_t operator()(const game::LocalizedKey& key) const { return std::hash<engine::Text>()(key.key); }
};
