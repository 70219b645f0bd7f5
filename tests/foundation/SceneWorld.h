#pragma once

#include "foundation/core/Engine.h"
#include "support/TestWorld.h"

namespace game {

// A test that begins in a scene and can change it.
struct SceneWorld : TestWorld {
  SceneWorld() : TestWorld(WithScenes()) { world.Start("Cellar"); }

  static WorldSettings WithScenes() {
    WorldSettings settings = Settings();
    settings.content = "tests/content";
    return settings;
  }
  void ChangeScene() {
    Scenes::Load("Cellar");
    Frame();
  }
};

}  // namespace game
