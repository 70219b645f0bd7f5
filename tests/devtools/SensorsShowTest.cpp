/*
 * Plays the Sensors scene and samples it about ten times a second for 13 seconds. Each listed
 * sensor must be seen both alarmed and at rest in that time, while the Watcher must be alarmed at
 * every sample.
 */
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/Painter.h"
#include "engine/world/Scenes.h"
#include "foundation/core/Engine.h"
#include "support/PictureWorld.h"

namespace game {
namespace {

struct SensorsShowTest : PictureWorld {
  SensorsShowTest() : PictureWorld(960, 540) {}

  static bool IsAlarmed(const char* name) {
    Ref<Object> thing = Scenes::FindObject(name);
    // A sensor with a ray is alarmed when the ray has more red than blue; one without, when its
    // Glow is active.
    if (Ref<LineRenderer> ray = thing->GetInChildren<LineRenderer>()) return ray->startColor.r > ray->startColor.b;
    return thing->GetTransform()->FindChild("Glow")->GetObject()->IsActive();
  }
};

TEST_F(SensorsShowTest, EachFeelsSomethingNowAndThen) {
  world.Start("Sensors");
  Run(1.3);
  Save("sensors");
  Painter::Current->isBlind = true;
  std::map<std::string, std::set<bool>> seen;
  for (double left = 13; left > 0; left -= 0.1) {  // a round of the cart
    world.Run(0.1);
    for (const char* name : {"Fan", "Thrifty Fan", "Sweep", "Lands", "Lies", "Lifts Off", "Comes", "Stays", "Goes"})
      seen[name].insert(IsAlarmed(name));
    EXPECT_TRUE(IsAlarmed("Watcher"));
  }
  for (const auto& [name, states] : seen) EXPECT_EQ(states.size(), 2u) << name;
}

}  // namespace
}  // namespace game
