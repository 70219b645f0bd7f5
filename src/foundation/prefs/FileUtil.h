#pragma once

#include "engine/base/Event.h"
#include "engine/storage/Files.h"
#include "foundation/core/Engine.h"

namespace game {

// Files that worker threads handle, and names that any text can give them. On the own thread: Files.
class FileUtil {
 public:
  static Text GetSafeFilename(const Text& filename);  // "_" for what a phone takes in no file name

  static void SaveToFile(const Bytes& data, const Files::Path& folder, const Text& fileName);  // makes the folder

  // The answers come on the main thread in any case: with the path, the bytes; empty ones after a failure.
  static void SaveToFileAsync(Bytes data, Files::Path fullPath, Callback<Files::Path> onComplete = {});
  static void LoadFromFileAsync(Files::Path fullPath, Callback<Bytes> onComplete);
  static void RemoveAllFilesAsync(Files::Path folder, Callback<> onComplete = {});  // folders in it stay
};

}  // namespace game
