#pragma once

#include "engine/storage/Preferences.h"
#include "foundation/core/Engine.h"

namespace game {

// Preferences whose values nobody reads in passing: enciphered texts under their plain keys. A value that can't be read
// is an error line and reads as the default.
class SecurePlayerPrefs {
 public:
  // On any thread. What can't be enciphered or deciphered comes back as it was, with an error line: it may have been
  // stored in plain.
  static Text Encrypt(const Text& text);
  static Text Decrypt(const Text& text);

  static void SetString(const Text& key, const Text& value);
  static void SetInt(const Text& key, int32_t value);
  static void SetFloat(const Text& key, float value);  // to 7 digits
  static void SetBool(const Text& key, bool value) { SetInt(key, value); }

  static Text GetString(const Text& key, const Text& defaultValue = "");
  static int32_t GetInt(const Text& key, int32_t defaultValue = 0);
  static float GetFloat(const Text& key, float defaultValue = 0);
  static bool GetBool(const Text& key, bool defaultValue = false) { return GetInt(key, defaultValue) == 1; }

  static bool HasKey(const Text& key) { return Preferences::Has(key); }
  static void DeleteKey(const Text& key) { Preferences::Delete(key); }
  static void DeleteAll() { Preferences::DeleteAll(); }
  static void Save() { Preferences::Save(); }
};

}  // namespace game
