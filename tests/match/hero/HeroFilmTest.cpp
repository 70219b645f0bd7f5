#include <fstream>

#include "HeroStage.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Sky.h"
#include "engine/world/Resources.h"
#include "match/hero/movement/RagdollExtraActions.h"
#include "engine/graphics/Screen.h"
#include "support/PictureWorld.h"

namespace game {
namespace {

// Strips of pictures: build/pictures/film-*.png. Numbers don't show whether a hero moves well.
struct HeroFilmTest : PictureWorld, HeroStage {
  static constexpr int kWidth = 220, kHeight = 260;
  Camera* camera = Add<Camera>();
  Hero& hero = AddHero({0, 0.01f, 0});

  HeroFilmTest() : PictureWorld(kWidth, kHeight, Shown()) {
    camera->fieldOfView = 26;
    camera->background = Color(0.55f, 0.78f, 0.95f);
    Add<Sky>();
    Add<Light>()->GetTransform()->SetEulerAngles({45, -30, 0});
    MeshRenderer* floor = Add<MeshRenderer>("Floor");
    floor->mesh = Resources::Load<Mesh>("Meshes/Gallery/Floor");
    PictureWorld::Run(1);
  }
  static WorldSettings Shown() {
    WorldSettings settings = Settings();
    settings.headless = false;
    return settings;
  }

  // The camera looks from the side, along with the hero.
  void Film(const char* name, int pictures, int framesEach, std::function<void(int picture)> act = {}) {
    Picture strip;
    strip.width = kWidth * pictures;
    strip.height = kHeight;
    strip.pixels.resize(size_t(strip.width * strip.height));
    for (int i = 0; i < pictures; ++i) {
      if (act) act(i);
      Vector3 at = At(hero);
      camera->GetTransform()->SetPosition(at + Vector3(3.6f, 1.6f - at.y * 0.6f, 1.6f));
      camera->GetTransform()->LookAt({at.x, 0.75f + (at.y - 0.56f) * 0.4f, at.z});
      Run(framesEach * 0.02);
      Picture picture = Screen::Capture();
      for (int y = 0; y < kHeight; ++y)
        std::copy_n(&picture.pixels[size_t(y * kWidth)], kWidth, &strip.pixels[size_t(y * strip.width + i * kWidth)]);
    }
    std::filesystem::create_directories("build/pictures");
    Bytes png = strip.ToPng();
    std::ofstream("build/pictures/" + std::string(name) + ".png", std::ios::binary)
        .write(reinterpret_cast<const char*>(png.begin()), png.Count());
    EXPECT_TRUE(IsUpright(hero));
  }
};

TEST_F(HeroFilmTest, StandsAndWalks) {
  Film("film-stand", 6, 10);
  Film("film-start", 8, 3, [&](int) { Stick(hero, 0, 1); });
  Film("film-walk", 12, 2);
  Film("film-turn", 12, 4, [&](int) { Stick(hero, 0, -1); });
  Film("film-stop", 10, 4, [&](int) { Stick(hero, 0, 0); });
}

TEST_F(HeroFilmTest, Jumps) {
  RagdollExtraActions::Create(&hero, {"double_jump"});
  Film("film-jump", 14, 3, [&](int i) { hero.Input->Jump.Set(i == 0); });
  Stick(hero, 0, 1);
  Run(1);
  Film("film-double-jump", 14, 3, [&](int i) { hero.Input->Jump.Set(i == 0 || i == 5); });
}

}  // namespace
}  // namespace game
