#include <cstdlib>

#include "HeroStage.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/graphics/Sky.h"
#include "engine/world/Resources.h"
#include "foundation/core/Prefabs.h"
#include "models/GD.h"
#include "support/PictureWorld.h"

namespace game {
namespace {

struct HeroLineUpTest : PictureWorld, HeroStage {
  HeroLineUpTest() : PictureWorld(1560, 900) {}
};

TEST_F(HeroLineUpTest, Probe) {
  const char* only = std::getenv("HERO");
  Camera* camera = Add<Camera>();
  camera->background = Color(0.55f, 0.78f, 0.95f);
  Add<Sky>();
  Add<Light>()->GetTransform()->SetEulerAngles({45, 30, 0});
  MeshRenderer* floor = Add<MeshRenderer>("Floor");
  floor->mesh = Resources::Load<Mesh>("Meshes/Plane");
  floor->GetTransform()->SetLocalScale(Vector3(40));
  floor->OwnMaterial().SetMainColor(Color(0.93f, 0.86f, 0.72f));
  if (only) {
    camera->fieldOfView = 24;
    camera->GetTransform()->SetPosition({0, 1.3f, -5});
    camera->GetTransform()->LookAt({0, 0.85f, 0});
    float turns[] = {180, 215, 130, 0, 60};
    for (int i = 0; i < 5; ++i) AddHero({-1.5f + 0.75f * float(i) , 0.01f, 0}, turns[i], only);
  }
  else {
    camera->fieldOfView = 20;
    camera->GetTransform()->SetPosition({0, 4.2f, -15});
    camera->GetTransform()->LookAt({0, 1.35f, 1});
    int i = 0, all = 0;
    for (const Text& id : GD::IDs::HERO_IDS) all += bool(Prefabs::GetCharacter<Hero>(id));
    for (const Text& id : GD::IDs::HERO_IDS) {
      if (!Prefabs::GetCharacter<Hero>(id)) continue;
      Hero& hero = AddHero({}, 180, id);
      int row = i / 7, inRow = row == 1 ? 6 : 7;
      float place = float(i - (row == 0 ? 0 : row == 1 ? 7 : 13)) - float(inRow - 1) / 2;
      hero.GetTransform()->SetPosition({place * 1.25f, 0.01f, float(row) * 2.2f});
      ++i;
      const MeshGeometry& mesh = hero.GetInChildren<SkinnedMeshRenderer>()->mesh->Geometry();
      size_t triangles = 0;
      for (auto& slot : mesh.slots) triangles += slot.size() / 3;
      std::printf("%s %zu\n", id.c_str(), triangles);
    }
  }
  PictureWorld::Run(1);
  Save(only ? only : "line-up");
}

}  // namespace
}  // namespace game
