/*
 * Draws every hero id in a grid, each on his own small platform and wearing the same five skins,
 * and saves the picture so that a person can see whether they fit.
 */
#include "match/hero/rig/Skin.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Sky.h"
#include "models/GD.h"
#include "support/PictureWorld.h"
#include "support/match/HeroStage.h"

namespace game {
namespace {

// build/pictures/skins.png
struct SkinPictureTest : PictureWorld, HeroStage {
  SkinPictureTest() : PictureWorld(1600, 1000) {}
};

TEST_F(SkinPictureTest, FitsEveryHero) {
  Camera* camera = Add<Camera>();
  camera->fieldOfView = 19;
  camera->GetTransform()->SetPosition({0, 4.6f, -21});
  camera->GetTransform()->LookAt({0, 2.9f, 0});
  Add<Sky>();
  Add<Light>()->GetTransform()->SetEulerAngles({42, 28, 0});
  int index = 0;
  for (const Text& id : GD::IDs::HERO_IDS) {
    int row = index / 7;
    // Seven to a row: index 9 gives row 1 and column 2, so x = (2 - 3) * 1.4 = -1.4 and y = 2.05.
    Vector3 place((float(index % 7) - 3) * 1.4f, float(row) * 2.05f, 0);
    AddGround(place, {1.2f, 0.2f, 1});
    Hero& hero = AddHero(place + Vector3(0, 0.01f, 0), 180 + (index % 2 ? 50.0f : 0), id);
    Skin::Spawn(hero.Get<SkinTarget>().Get(),
                {"s_top_hat", "s_sunglasses", "s_mustache02", "s_backpack", "s_duck_ring"});
    ++index;
  }
  PictureWorld::Run(0.3);
  Save("skins");
}

}  // namespace
}  // namespace game
