#pragma once

#include "engine/base/PerWorld.h"
#include "foundation/core/Engine.h"

namespace game {

// Changes scenes behind the loading window.
class UISceneLoader {
 public:
  static inline PerWorld<Event<Text>> OnSceneLoading;  // its name, before anything else happens
};

}  // namespace game
