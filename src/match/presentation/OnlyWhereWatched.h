#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Its object, with all on and below it, ends where nobody looks.
class OnlyWhereWatched : public Component {
  DESCRIBED(OnlyWhereWatched, Component)

 public:
  void OnCreate() override;
};

}  // namespace game
