#include "../hero/HeroStage.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Sky.h"
#include "engine/world/Resources.h"
#include "engine/world/Scenes.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/presentation/camera/CameraTarget.h"
#include "match/presentation/visuals/FastShadowProjector.h"
#include "match/presentation/visuals/PlayerParticles.h"
#include "support/PictureWorld.h"

namespace game {
namespace {

// Two heroes with all that belongs to a match's picture: build/pictures/brawl-*.png.
struct BrawlPictureTest : PictureWorld, HeroStage {
  BrawlPictureTest() : PictureWorld(1600, 900) {
    Add<Sky>();
    Add<Light>()->GetTransform()->SetEulerAngles({48, 28, 0});
    MeshRenderer* floor = Add<MeshRenderer>();
    floor->mesh = Resources::Load<Mesh>("Meshes/Yard");
    Clone(Resources::Load<Object>("Prefabs/Match/Presentation"));
  }
};

TEST_F(BrawlPictureTest, HeroesStandInThePicture) {
  Hero& panda = AddHero({-0.5f, 0.01f, 0}, 90);
  panda.GetObject()->AddComponent<CameraTarget>();
  AddHero({0.5f, 0.01f, 0}, -90, "h_shark", 2);
  PictureWorld::Run(1.5);
  Save("brawl-standing");
  printf("pelvis %f hit %f\n", At(panda).y, panda.GetInChildren<FastShadowProjector>()->hit.distance);
  float low = 9, high = 0;
  Stick(panda, 0, 1);
  for (int i = 0; i < 100; ++i) {
    PictureWorld::Run(0.02);
    float d = panda.GetInChildren<FastShadowProjector>()->hit.distance;
    low = std::min(low, d), high = std::max(high, d);
  }
  printf("walking %f..%f\n", low, high);
  Save("brawl-walking");
}

}  // namespace
}  // namespace game
