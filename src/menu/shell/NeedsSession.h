#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// A client of a match alone, without a session, has no menu. Stands first in its scene, before anything is created.
class NeedsSession : public Component {
  DESCRIBED(NeedsSession, Component)

 public:
  FIELD(menu, Ref<Object>);

  void OnCreate() override;
};

}  // namespace game
