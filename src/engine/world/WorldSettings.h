#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "engine/base/PerWorld.h"

namespace engine {

struct WorldSettings {
  std::vector<std::string> arguments;  // the command line, without the program's name
  std::filesystem::path content = "content";
  std::filesystem::path data;  // empty: storage stays in memory
  bool driven = false;         // clocks move only as a test says
  bool headless = true;        // no display: every frame is exactly one step
  uint64_t seed = 0;           // 0: from the system

  static inline PerWorld<WorldSettings> Current;

  bool HasArgument(std::string_view name) const;           // "-batchmode"
  std::string ArgumentAfter(std::string_view name) const;  // "-port 7000" gives "7000"; "" without it
};

}  // namespace engine
