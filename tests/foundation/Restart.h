#pragma once

#include "engine/storage/Files.h"
#include "foundation/core/Engine.h"
#include "support/TestWorld.h"

namespace game {

// A test that ends the game and starts it again on the same device.
//   { Game game(device); ... }      Game game(device);
struct Restart : testing::Test {
  Restart() {
    device.data = std::filesystem::temp_directory_path() / ("restart-" + std::to_string(getpid()));
    device.content = "tests/content";
  }
  ~Restart() override { std::filesystem::remove_all(device.data); }

  WorldSettings device = TestWorld::Settings();

  struct Game : TestWorld {
    explicit Game(const WorldSettings& device) : TestWorld(device) { world.Start("Cellar"); }
    void TestBody() override {}
  };
};

}  // namespace game
