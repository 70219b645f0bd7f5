#pragma once

#include "engine/base/Text.h"

namespace engine {

// Small values that outlive the program. A key holds an int, a float or a text; a missing key, or one of another kind,
// reads as the fallback. Changes reach the disk within a second, and at a pause and the end.
class Preferences {
 public:
  static int32_t GetInt(const Text& key, int32_t fallback = 0);
  static float GetFloat(const Text& key, float fallback = 0);
  static Text GetText(const Text& key, const Text& fallback = "");

  static void SetInt(const Text& key, int32_t value);
  static void SetFloat(const Text& key, float value);
  static void SetText(const Text& key, const Text& value);  // an absent one deletes the key

  static bool Has(const Text& key);
  static void Delete(const Text& key);
  static void DeleteAll();
  static void Save();  // now

  // All of them, if the device refused to keep the latest; else absent. For the next world that has the same folder.
  static Text Unsaved();
  static void GoOnWith(const Text& unsaved);  // with those on disk if it is empty
};

}  // namespace engine
