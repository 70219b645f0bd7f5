#pragma once

#include "foundation/core/MonoSingleton.h"

namespace game {

// Keeps its object, with the services below it, across scenes.
class DontDestroyOnLoad : public MonoDontDestroySingleton<DontDestroyOnLoad> {
  DESCRIBED(DontDestroyOnLoad, MonoDontDestroySingleton<DontDestroyOnLoad>)

 public:
  static void DestroyAll();
  static void RemoveAll();  // back into the active scene: the next load ends them
};

}  // namespace game
