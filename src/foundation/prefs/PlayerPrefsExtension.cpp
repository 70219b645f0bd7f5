/*
 * Keeps a map from key to expiry time in a preference of its own and deletes the keys whose time
 * is over. The purge runs after the first scene; setting a time that is already past deletes at
 * once. Every change reads the whole map, alters the copy and writes it back.
 */
#include "foundation/prefs/PlayerPrefsExtension.h"

#include "engine/base/Log.h"
#include "engine/world/App.h"
#include "foundation/core/Tools.h"
#include "foundation/time/Time.h"

namespace game {

static const LoadHook s_Purge = AfterFirstScene([] { PlayerPrefsExtension::RemoveExpiredKeys(); });

List<Text> PlayerPrefsExtension::RemoveExpiredKeys() {
  auto expiries = TTL.Value();
  auto removed = List<Text>::Empty();
  // RemoveWhere takes the expired entries out of the map and returns them. An entry whose time is
  // exactly now stays.
  for (auto& [key, expiry] : Tools::RemoveWhere(expiries, [](auto& entry) { return entry.value < Time::UtcNow(); })) {
    Preferences::Delete(key);
    removed.Add(key);
  }
  if (!removed.IsEmpty()) TTL.SetValue(expiries);
  return removed;
}

void PlayerPrefsExtension::SetKeyTTL(const Text& key, int64_t utcMilliseconds) {
  if (key.IsEmpty()) return Log::Error("TTL Key is null or empty");
  if (!Preferences::Has(key)) return Log::Error("The prefs key " + key + " is not found");
  if (utcMilliseconds < 1) return RemoveKeyTTL(key);
  if (utcMilliseconds < Time::UtcNow()) {
    Preferences::Delete(key);
    return RemoveKeyTTL(key);
  }
  auto expiries = TTL.Value();
  expiries.Set(key, utcMilliseconds);
  TTL.SetValue(expiries);
}

void PlayerPrefsExtension::RemoveKeyTTL(const Text& key) {
  if (key.IsEmpty()) return Log::Error("TTL Key is null or empty");
  auto expiries = TTL.Value();
  if (expiries.Remove(key)) TTL.SetValue(expiries);
}

void PlayerPrefsExtension::DeleteAll() {
  OnBeforeDeletePrefs->RaiseGuarded();
  // This wipes the expiry map too, since it is itself a preference.
  Preferences::DeleteAll();
  OnAfterDeletePrefs->RaiseGuarded();
}

}  // namespace game
