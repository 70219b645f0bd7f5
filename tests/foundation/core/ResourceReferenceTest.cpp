/*
 * Checks references to resources that are read from JSON as paths and loaded when their value is
 * asked for, including one never set and one whose path doesn't exist.
 */
#include "foundation/core/ResourceReference.h"

#include "foundation/SceneWorld.h"

namespace game {
namespace {

struct Shelf {
  DESCRIBED(Shelf)
  FIELD(crate, GameObjectResource);
  FIELD(none, GameObjectResource);
  FIELD(lost, GameObjectResource);
};
REGISTER(Shelf);

struct ResourceReferenceTest : SceneWorld {};

TEST_F(ResourceReferenceTest, LoadsWhenItIsNeeded) {
  auto shelf =
      FromJson<Shelf>(R"({"crate": {"resourcePath": "Prefabs/Crate"}, "lost": {"resourcePath": "Prefabs/No"}})");
  EXPECT_TRUE(shelf.crate.IsSet());
  EXPECT_EQ(shelf.crate.Value()->Name(), "Crate");
  // Unload drops the resource but keeps the path, so the next Value loads it again.
  shelf.crate.Unload();
  EXPECT_TRUE(shelf.crate.Value());

  EXPECT_FALSE(shelf.none.IsSet());
  EXPECT_FALSE(shelf.none.Value());
  // The line is expected on both rounds: a failed load isn't remembered.
  for (int i = 0; i < 2; ++i) {
    ExpectLine("Resource path is not found: Prefabs/No");
    EXPECT_FALSE(shelf.lost.Value());
  }
  EXPECT_EQ(Breakdown::Current->trouble, DeviceTrouble::DamagedGame) << "such as one without the shop";
}

}  // namespace
}  // namespace game
