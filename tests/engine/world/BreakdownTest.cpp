/*
 * Starts a fresh driven world on one whole scene and on three damaged ones, then reads from that
 * world's App and Breakdown state whether the game is quitting and whether the reason begins with
 * the scene at fault.
 */
#include "engine/world/Breakdown.h"

#include <fstream>

#include "engine/storage/Files.h"
#include "engine/world/App.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

TEST(Breakdown, DamagedContentEndsTheGameWithFileAndPlace) {
  World home(TestWorld::Settings());
  std::filesystem::path content = Files::DataFolder();
  std::filesystem::create_directory(content / "Scenes");
  std::ofstream(content / "scenes.json") << R"(["Whole", "Cut", "Missing", "Lacking"])";
  std::ofstream(content / "Scenes/Whole.json") << R"({ "objects": [{ "name": "Post" }] })";
  std::ofstream(content / "Scenes/Cut.json") << "{ \"objects\": [\n  { \"name\": \"Po";

  std::ofstream(content / "Scenes/Lacking.json")
      << R"({ "objects": [{ "name": "Menu", "children": [{ "name": "Wardrobe" }, { "template": "Prefabs/Shop" }] }] })";

  // The whole scene has an empty reason: that makes *reason != '\0' false, so no quitting is
  // expected, and StartsWith holds for whatever text is there.
  for (auto [scene, reason] : {std::pair("Whole", ""),
                               {"Cut", "Scenes/Cut: "},
                               {"Missing", "Scenes/Missing"},
                               {"Lacking", "Scenes/Lacking: /Menu: there is no template \"Prefabs/Shop\""}}) {
    World world({.content = content, .driven = true});
    world.Start(scene);
    EXPECT_EQ(App::IsQuitting(), *reason != '\0') << scene;
    EXPECT_TRUE(Breakdown::Current->reason.StartsWith(reason)) << Breakdown::Current->reason.Str();
  }
  World world({.content = content, .driven = true});
  world.Start("Cut");
  EXPECT_TRUE(Breakdown::Current->reason.Contains("line 2")) << Breakdown::Current->reason.Str();
  EXPECT_EQ(Breakdown::Current->trouble, DeviceTrouble::DamagedGame);
}

}  // namespace
}  // namespace engine
