#pragma once

#include "engine/base/List.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

// What the backend must know of a mode to give it a server.
struct HostedMode {
  Text id;
  int sides = 0, sideSize = 0;  // one side where everybody is for himself
  List<Text> scenes;            // at least one

  int Places() const { return sides * sideSize; }
};

}  // namespace game::tessel
