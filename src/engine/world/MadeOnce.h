#pragma once

#include <unordered_map>

#include "engine/world/WorldSettings.h"

namespace engine {

// Tests drive many worlds in one program, and each would make the same things from the same recipes: here it gets a
// copy of the first one's. `recipe` is all that the thing depends on; empty, where that can't be told. A game has one
// world, and keeps nothing.
template <class T, class Make>
T MadeOnce(const std::string& recipe, Make make) {
  if (recipe.empty() || !WorldSettings::Current->driven) return make();
  thread_local std::unordered_map<std::string, T> all;
  if (auto found = all.find(recipe); found != all.end()) return found->second;
  T made = make();  // which may make others
  return all.emplace(recipe, std::move(made)).first->second;
}

}  // namespace engine
