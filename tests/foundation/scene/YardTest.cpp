/*
 * Plays the Yard scene while its ball falls, checks the projected shadow and the marker that
 * follows 0.8 above the ball, and saves a picture of the fall and of the landing.
 */
#include "engine/world/Scenes.h"
#include "foundation/core/Engine.h"
#include "foundation/scene/FollowTarget.h"
#include "foundation/scene/SpriteShadowProjector.h"
#include "support/PictureWorld.h"

namespace game {
namespace {

TEST_F(PictureWorld, BallFallsOnItsShadow) {
  world.Start("Yard");
  Ref<Object> ball = Scenes::FindObject("Ball");
  auto shadow = ball->GetInChildren<SpriteShadowProjector>();
  // The marker is inactive in the scene, so a plain search would miss it.
  Ref<FollowTarget> marker = Scenes::Find<FollowTarget>(WithInactive);
  marker->GetObject()->SetActive(true);
  Run(0.1);
  EXPECT_TRUE(shadow->IsProjecting());
  Save("yard-falling");
  Run(0.7);
  Save("yard-landed");
  Vector3 place = ball->GetTransform()->Position();
  EXPECT_NEAR(place.y, 0.3f, 0.05f);
  EXPECT_LT(Distance(marker->GetTransform()->Position(), place + Vector3(0, 0.8f, 0)), 0.05f);
}

}  // namespace
}  // namespace game
