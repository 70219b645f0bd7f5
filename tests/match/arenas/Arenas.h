#pragma once

#include <fstream>
#include <sstream>

#include "engine/base/Json.h"
#include "online/records/SceneSettings.h"

namespace game {

// The names of the arenas that have this mode; of all without one. From the file: tables are made before any world.
inline std::vector<std::string> Arenas(const Text& mode = {}) {
  std::stringstream file;
  file << std::ifstream("content/TitleData/scene_settings.json").rdbuf();
  const Value arenas = ParseJson(file.str());
  std::vector<std::string> names;
  for (const Value& arena : *arenas.AsArray()) {
    auto isWanted = [&](const Value& id) { return mode.IsEmpty() || id.ToText() == mode; };
    if (std::ranges::any_of(*arena["supportedModes"].AsArray(), isWanted)) names.push_back(arena["id"].ToText().Str());
  }
  return names;
}

}  // namespace game
