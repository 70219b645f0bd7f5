#pragma once

#include <filesystem>
#include <limits>
#include <memory>
#include <span>
#include <vector>

#include "engine/base/List.h"
#include "engine/base/Text.h"
#include "engine/base/Value.h"

namespace engine {

// Whole files, on the main thread and in worker jobs. A relative path lies below the data folder. Failures throw
// FileFault; a DeviceFault where the device has no room, no access or no data folder any more. For everything else
// there is std::filesystem.
class Files {
 public:
  using Path = std::filesystem::path;
  static constexpr int kAnySize = std::numeric_limits<int>::max();

  static Path DataFolder();  // a world without one gets a temporary folder that goes with it

  static Bytes Read(const Path& path, int limit = kAnySize);  // a longer file is a failure
  static Text ReadText(const Path& path, int limit = kAnySize);

  // A kill or a power cut leaves the old file or the new one. The folder must exist.
  static void Write(const Path& path, std::span<const uint8_t> bytes);
  static void WriteText(const Path& path, std::string_view text);

  static void MakeFolder(const Path& path);  // with those above it, unless it is there
  static void CheckRoom();                   // fails where a game could keep nothing
  static int64_t FreeBytes();                // on its disk; very many where that doesn't say

  // Makes way for a new file and loses nothing: "a.damaged.json", "a.damaged-2.json"; gives that name.
  static Path SetAside(const Path& path);

  struct Entry {
    Text name;
    int64_t size;
    UtcTime created;
  };
  static std::vector<Entry> List(const Path& folder);  // the files directly in it, by name

  // How a worker thread takes over the data folder of the world that it works for.
  struct Root;
  static std::shared_ptr<Root> CurrentRoot();
  static void UseRoot(std::shared_ptr<Root> root);
};

}  // namespace engine
