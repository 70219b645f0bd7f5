/*
 * Places every hero id on one of three rising steps, checks that the hero keeps its id and stays
 * below a triangle limit, and saves a single picture of them all. The loop fills the rows from
 * front to back and collects the last row, whose heroes then jump shortly before the picture is
 * taken.
 */
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/graphics/Sky.h"
#include "engine/world/Resources.h"
#include "models/GD.h"
#include "support/PictureWorld.h"
#include "support/match/HeroStage.h"

namespace game {
namespace {

// All heroes on three steps, those behind jump: build/pictures/heroes.png.
struct HeroLineUpTest : PictureWorld, HeroStage {
  HeroLineUpTest() : PictureWorld(1600, 900) {}

  void AddStep(int row) {
    BoxCollider* ground = AddGround({0, Height(row), Depth(row)}, {14, 1, 1.9f});
    MeshRenderer* box = ground->GetObject()->AddComponent<MeshRenderer>();
    box->mesh = Resources::Load<Mesh>("Meshes/Box");
    box->GetTransform()->SetLocalScale(ground->size);
    // The transform now carries the size, and it scales the collider too. Left as it was, a step
    // 14 m wide would become 196 m wide.
    ground->size = Vector3(1);
    constexpr Color kColors[] = {{0.98f, 0.8f, 0.42f}, {0.97f, 0.62f, 0.45f}, {0.72f, 0.6f, 0.93f}};
    box->OwnMaterial().SetMainColor(kColors[row]);
  }
  static float Height(int row) { return 0.1f + 0.55f * float(row); }
  static float Depth(int row) { return 1.9f * float(row); }
};

TEST_F(HeroLineUpTest, EveryHeroHasItsOwnLook) {
  Camera* camera = Add<Camera>();
  camera->fieldOfView = 19;
  camera->GetTransform()->SetPosition({0, 3.4f, -15});
  camera->GetTransform()->LookAt({0, 1.75f, 1});
  Add<Sky>();
  Add<Light>()->GetTransform()->SetEulerAngles({42, 28, 0});
  MeshRenderer* floor = Add<MeshRenderer>();
  floor->mesh = Resources::Load<Mesh>("Meshes/Plane");
  floor->GetTransform()->SetLocalScale(Vector3(60));
  floor->OwnMaterial().SetMainColor(Color(0.55f, 0.82f, 0.47f));
  for (int row = 0; row < 3; ++row) AddStep(row);

  std::vector<Hero*> jumping;
  int row = 0, place = 0;
  for (const Text& id : GD::IDs::HERO_IDS) {
    constexpr float kWidths[] = {7.3f, 6.1f, 7.25f};
    // Shares the heroes out with any remainder going to the front rows: 20 of them make 7, 7 and
    // 6.
    const int count = (GD::IDs::HERO_IDS.Count() + 2 - row) / 3;
    // Spreads a row evenly around x = 0, so 7 heroes in the first reach from -3.65 to 3.65. A row
    // needs at least two, since count - 1 divides.
    float x = (float(place) / float(count - 1) - 0.5f) * kWidths[row];
    Hero& hero = AddHero({x, Height(row) + 0.01f, Depth(row)}, 180 + x * 4, id);
    EXPECT_EQ(hero.HeroId(), id);
    size_t triangles = 0;
    for (const auto& slot : hero.GetInChildren<SkinnedMeshRenderer>()->mesh->Geometry().slots)
      triangles += slot.size() / 3;
    EXPECT_LT(triangles, 15000u) << id.c_str();
    if (row == 2) jumping.push_back(&hero);
    if (++place == count) ++row, place = 0;
  }
  PictureWorld::Run(1);
  // They start 0.02 s apart, so each is caught at another height. Of six, the first has had 0.2 s
  // by the time of the picture and the last 0.1 s.
  for (Hero* hero : jumping) {
    hero->Input->Jump.Set(true);
    PictureWorld::Run(0.02);
    hero->Input->Jump.Set(false);
  }
  PictureWorld::Run(0.08);
  Save("heroes");
}

}  // namespace
}  // namespace game
