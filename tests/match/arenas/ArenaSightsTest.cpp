// What single arenas have made of the templates.
#include "engine/graphics/Material.h"
#include "engine/navigation/Navigation.h"
#include "match/HomeMatch.h"
#include "match/presentation/decoration/AnimateUVTexture.h"
#include "match/rules/arena/Works.h"
#include "match/rules/arena/doors/SlidingDoorController.h"

namespace game {
namespace {

struct HelipadTest : HomeMatch {
  HelipadTest() : HomeMatch(160, 90, "HelipadRooftop") {}
};

TEST_F(HelipadTest, LightsRunAndCloudsDrift) {
  auto offsetOf = [](const char* name) {
    return Scenes::FindObject(name)->Get<AnimateUVTextureBase>()->Material().GetTextureOffset("_MainTex");
  };
  Host();  // they move for clients only
  Run(0.5);
  const Vector2 lights = offsetOf("Landing Lights"), clouds = offsetOf("Sea Of Clouds");
  Run(0.42);
  EXPECT_NEAR(std::abs(offsetOf("Landing Lights").y - lights.y), 0.5f, 0.01f) << "two lamps of four";
  EXPECT_GT(offsetOf("Sea Of Clouds").x, clouds.x);
}

struct DesertTest : Works {
  DesertTest() : Works("JurassicDesert") {}
};

TEST_F(DesertTest, NoWayIsSoughtInTheValley) {
  Vector3 onMesh;
  EXPECT_FALSE(host.In([&] { return Navigation::Nearest({15, -5, 5}, 1, -1, onMesh); }));
}

struct CrossroadTest : Works {
  CrossroadTest() : Works("CityCrossroad") { NoteDefeats(); }
};

TEST_F(CrossroadTest, BothYardsAreGuarded) {
  AI_Controller &hooked = Stand("West Tow Truck", {1.5f, 0, 0}), &crushed = Stand("East Gate");
  auto& door = The<SlidingDoorController>("East Gate/Door");
  Run(1.5);
  Steer(hooked, -1, 0);
  EXPECT_TRUE(RunUntil([&] { return !defeats.empty(); }, 3));
  EXPECT_EQ(HealthOf(hooked), HealthState::Unconscious);
  EXPECT_LT(At(hooked).x, -7);
  host.In([&] { door.Close(); });
  Run(1);
  EXPECT_EQ(HealthOf(crushed), HealthState::Dead);
}

}  // namespace
}  // namespace game
