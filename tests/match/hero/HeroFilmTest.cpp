/*
 * Stages a hero before a camera and saves each movement as one strip of 14 pictures. Film
 * alternates between the test's act, which sets the input for a picture, and running frames,
 * moving the camera and capturing. Nothing is reset between two films of a test, so the second one
 * carries on from the pose and the stick of the first.
 */
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Sky.h"
#include "engine/world/Resources.h"
#include "match/hero/movement/RagdollExtraActions.h"
#include "support/PictureWorld.h"
#include "support/match/HeroStage.h"

namespace game {
namespace {

// Strips of pictures: build/pictures/film-*.png. Numbers don't show whether a hero moves well.
struct HeroFilmTest : PictureWorld, HeroStage {
  static constexpr int kWidth = 220, kHeight = 260;
  // Both members are made after the base class and before the constructor's body, so the world is
  // already there for them and the hero can settle during the body's last second.
  Camera* camera = Add<Camera>();
  Hero& hero = AddHero({0, 0.01f, 0});

  HeroFilmTest() : PictureWorld(kWidth, kHeight, Shown()) {
    camera->fieldOfView = 17;
    camera->background = Color(0.55f, 0.78f, 0.95f);
    Add<Sky>();
    Add<Light>()->GetTransform()->SetEulerAngles({45, -30, 0});
    MeshRenderer* floor = Add<MeshRenderer>("Floor");
    floor->mesh = Resources::Load<Mesh>("Meshes/Plane");
    floor->GetTransform()->SetLocalScale(Vector3(60));
    floor->OwnMaterial().SetMainTexture(Resources::Load<Texture>("Textures/Tiles"));
    floor->OwnMaterial().SetTextureScale("_MainTex", Vector2(30));
    floor->OwnMaterial().SetMainColor(Color(0.62f, 0.86f, 0.55f));
    PictureWorld::Run(1);
  }
  // Static, because it is called for the base class's argument, before any member exists.
  static WorldSettings Shown() {
    WorldSettings settings = Settings();
    settings.headless = false;
    return settings;
  }

  float ahead = 0;  // of the hero, where the camera looks

  // Two rows. The camera looks from the side, along with the hero.
  void Film(const char* name, int framesEach, std::function<void(int picture)> act) {
    constexpr int kInRow = 7, kRows = 2;
    Picture film(kWidth * kInRow, kHeight * kRows);
    for (int i = 0; i < kInRow * kRows; ++i) {
      // Input comes before the frames, so picture i already shows what act(i) caused.
      act(i);
      PictureWorld::Run(framesEach * 0.02);
      Vector3 at = At(hero) + Vector3(0, 0, ahead);
      // Camera and target both rise by half of what the hero rises, which keeps a jump visible in
      // the picture. From 0.56 to 1.56 the camera goes from 1.58 to 2.08 and the target from 0.8
      // to 1.3.
      camera->GetTransform()->SetPosition(at + Vector3(4.4f, 1.3f - at.y * 0.5f, 1.8f));
      camera->GetTransform()->LookAt({at.x, 0.8f + (at.y - 0.56f) * 0.5f, at.z});
      // Draws once more from the camera's new place, which the capture needs.
      Frame();
      Picture picture = Screen::Capture();
      // Picture 0 goes to (0, 260), picture 8 to (220, 0): the first row has the larger y.
      int left = i % kInRow * kWidth, low = (kRows - 1 - i / kInRow) * kHeight;
      for (int y = 0; y < kHeight; ++y) std::copy_n(&picture.At(0, y), kWidth, &film.At(left, low + y));
    }
    Save(name, film);
  }
};

TEST_F(HeroFilmTest, WalksTurnsAndStops) {
  Film("film-walk", 2, [&](int) { Stick(hero, 0, 1); });
  Film("film-turn", 3, [&](int) { Stick(hero, 0, -1); });
  Film("film-stop", 3, [&](int) { Stick(hero, 0, 0); });
  EXPECT_TRUE(IsUpright(hero));
}

TEST_F(HeroFilmTest, Jumps) {
  RagdollExtraActions::Create(&hero, {"double_jump"});
  Film("film-jump", 2, [&](int i) { hero.Input->Jump.Set(i == 0); });
  Stick(hero, 0, 1);
  Run(1);
  Film("film-double-jump", 4, [&](int i) { hero.Input->Jump.Set(i == 0 || i == 3); });
  EXPECT_TRUE(IsUpright(hero));
}

TEST_F(HeroFilmTest, Dives) {
  Film("film-dive", 4, [&](int i) { hero.Input->Dive.Set(i < 10); });
  Stick(hero, 0, 1);
  Run(1);
  Film("film-dive-running", 4, [&](int i) { hero.Input->Dive.Set(i < 10); });
  EXPECT_TRUE(IsUpright(hero));
}

TEST_F(HeroFilmTest, PunchesAtArmsLength) {
  AddHero({0, 0.01f, 1.05f}, 180, "h_wolf", 1);
  ahead = 0.5f;
  PictureWorld::Run(1.5);  // until it aims
  // Picture 0 still shows the stance before the punch.
  Film("film-punch", 2, [&](int i) { hero.Input->Hit.Set(i == 1); });
  EXPECT_GT(hero.Body->RightHand.controller->lastDamageTimestamp, 0);
}

TEST_F(HeroFilmTest, GoesLimpAndGetsUp) {
  hero.Movement->ragdoll->SetState(HeroState::Unconscious);
  hero.Body->Head.Push({0, 3, -8});
  // Pictures 0 to 6, the first row, show the hero limp; it wakes at the start of the second.
  Film("film-knock-out", 4, [&](int i) {
    if (i != 7) return;
    hero.Movement->ragdoll->SetState(HeroState::Fall);
    hero.Movement->walking->Stumble();
  });
  EXPECT_TRUE(IsUpright(hero));
}

}  // namespace
}  // namespace game
