#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Its object stays only on the hero that is controlled on this device.
class DestroyIfNotLocalPlayer : public Component {
  DESCRIBED(DestroyIfNotLocalPlayer, Component)

 public:
  void OnCreate() override;
  void OnFirstFrame() override { Start(Decide()); }

 private:
  Routine Decide();

  FIELD(shownWhenLocal, Ref<Object>);  // inactive until then, so that it doesn't flash up on others
};

}  // namespace game
