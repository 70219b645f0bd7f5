#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// A spawner of shared objects, as the modes drive it.
class NetworkObjectSpawnerBase : public Component {
 public:
  virtual void SetActivity(bool value) = 0;
  virtual void DestroyAll() = 0;
};

}  // namespace game
