#include "engine/world/Resources.h"

#include "engine/graphics/Material.h"
#include "engine/physics/Collider.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

// Outside tests the text of a file goes once it is built. The game and its own backend are two worlds of one thread.
TEST(Resources, AreBuiltAgainOnceTheyWereLetGo) {
  const WorldSettings live{.content = "tests/content", .driven = false};
  World game(live), backend(live);
  for (int i = 0; i < 4; ++i) {
    World::Use use(i % 2 ? backend : game);
    Ref<PhysicsMaterial> skin = Resources::Load<PhysicsMaterial>("Materials/Skin");
    ASSERT_TRUE(skin);
    EXPECT_EQ(skin->friction, 0.5f);
    EXPECT_EQ(Resources::Load<PhysicsMaterial>("Materials/Skin"), skin);
    EXPECT_FALSE(Resources::Load<Material>("Materials/Skin"));
    Resources::Unload(skin);

    Ref<Object> body = Resources::Load<Object>("Prefabs/Body");
    ASSERT_TRUE(body);
    EXPECT_EQ(body->GetTransform()->Children().size(), 18u);
    EXPECT_EQ(Resources::Load<Object>("Prefabs/Body"), body);
    DestroyNow(body);
  }
}

}  // namespace
}  // namespace engine
