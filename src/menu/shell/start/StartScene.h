#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Leads to the menu once the player is signed in and his data are there.
class StartScene : public Component {
  DESCRIBED(StartScene, Component)

 public:
  FIELD(nextScene, Text) = "MainMenu";

  void OnFirstFrame() override;
  void OnEachFrame() override;
};

}  // namespace game
