#include "engine/world/Resources.h"
#include "foundation/core/DontDestroyOnLoad.h"
#include "support/PictureWorld.h"

namespace game {
namespace {

using ContentTest = PictureWorld;

// Unknown classes, members, paths and names are error lines, and those fail a test.
TEST_F(ContentTest, EveryFileLoads) {
  for (const Text& path : Resources::PathsBelow("")) {
    bool isTemplate = path.StartsWith("Prefabs/");
    if (isTemplate || Resources::Load<TextAsset>(path)->text.Contains("\"class\""))
      EXPECT_TRUE(isTemplate ? bool(Resources::Load<Object>(path)) : bool(Resources::LoadAsset(ClassOf<Asset>(), path)))
          << path.Str();
  }
}

TEST_F(ContentTest, EverySceneRuns) {
  world.Start("Empty");
  for (const Text& name : Scenes::Names()) {
    Scenes::Load(name);
    Run(0.5);
    EXPECT_EQ(Scenes::ActiveName(), name);
    DontDestroyOnLoad::DestroyAll();  // each by itself, without the first one's session
  }
}

}  // namespace
}  // namespace game
