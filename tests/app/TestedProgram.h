#pragma once

#include <cstdlib>
#include <filesystem>

#include "engine/world/ChildProcess.h"

namespace game {

// The game that was built beside the tests, or another that TESTED_PROGRAM names.
inline std::filesystem::path TestedProgram() {
  if (const char* other = std::getenv("TESTED_PROGRAM")) return other;
  return std::filesystem::read_symlink(engine::ChildProcess::kOwnProgram).parent_path() / "brawl";
}

}  // namespace game
