#pragma once

#include "engine/base/Event.h"
#include "foundation/prefs/PersistentObject.h"

namespace game {

// Preferences that expire, and the wipe that tells of itself.
class PlayerPrefsExtension {
 public:
  // Each key's last moment, in milliseconds since 1970.
  static inline const PersistentObject<Map<Text, int64_t>> TTL{"keys_ttl", Map<Text, int64_t>::Empty()};

  // The game does so as it starts: until then an expired key can still be read.
  static List<Text> RemoveExpiredKeys();

  static void SetKeyTTL(const Text& key, int64_t utcMilliseconds);  // below 1: it never expires
  static void RemoveKeyTTL(const Text& key);

  // Between the two events a listener may carry over what shall stay.
  static inline PerWorld<Event<>> OnBeforeDeletePrefs, OnAfterDeletePrefs;
  static void DeleteAll();
};

}  // namespace game
