/*
 * Checks that the renderer's ways of saving work leave no visible trace, by comparing screen
 * captures and draw call counts. The fixture sets up a camera, a light and two meshes before each
 * of its tests; Draw runs frames and captures the screen, and Difference reduces two captures to
 * their largest gap in one colour channel. The first test blocks the GPU thread instead and counts
 * drawn frames, so it must release that thread before it ends. The last one builds its own world
 * twice, without the fixture.
 */
#include "engine/graphics/Camera.h"
#include "engine/graphics/GpuThread.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/graphics/Window.h"
#include "engine/world/Device.h"
#include "engine/world/Resources.h"
#include "support/PictureWorld.h"

namespace engine {
namespace {

// What is left out of a picture's making can't be seen in it.
int Difference(const Picture& one, const Picture& other) {
  // A mismatch in size is reported, but the loop goes on as far as the shorter picture reaches.
  // Alpha isn't compared.
  EXPECT_EQ(one.pixels.size(), other.pixels.size());
  int most = 0;
  for (size_t i = 0; i < std::min(one.pixels.size(), other.pixels.size()); ++i) {
    const Color32 a = one.pixels[i], b = other.pixels[i];
    most = std::max({most, std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b)});
  }
  return most;
}

struct SparingTest : PictureWorld {
  Camera* camera = Add<Camera>();
  MeshRenderer *ball = AddMesh("Meshes/Sphere", {-1, 0, 0}), *box = AddMesh("Meshes/Box", {1, 0, 0.5f});

  SparingTest() {
    camera->GetTransform()->SetPosition({0, 0.5f, -6});
    Add<Light>()->GetTransform()->SetEulerAngles({40, 30, 0});
  }
  MeshRenderer* AddMesh(const char* mesh, Vector3 place) {
    MeshRenderer* renderer = Add<MeshRenderer>();
    renderer->mesh = Resources::Load<Mesh>(mesh);
    renderer->GetTransform()->SetPosition(place);
    return renderer;
  }
  Picture Draw(int frames = 1) {
    for (int i = 0; i < frames; ++i) Frame();
    return Screen::Capture();
  }
};

TEST_F(SparingTest, AWorldThatOthersWaitForLeavesOutPicturesInsteadOfWaiting) {
  // Static, so that the job on the GPU thread can use it without a capture.
  static std::atomic<bool> isBusy;
  isBusy = true;
  *Screen::IsWorldAwaited = [] { return true; };
  Frame();
  // Keeps the GPU thread asleep until the value changes and somebody notifies it, which is why
  // both happen below.
  GpuThread::Add([] { isBusy.wait(true); });
  const int before = Painter::Current->drawnFrames;
  for (int i = 0; i < 10; ++i) Frame();  // without that they would never end
  EXPECT_LE(Painter::Current->drawnFrames, before + 1);
  isBusy = false;
  isBusy.notify_all();
  GpuThread::Do([] {});
  Frame();
  EXPECT_FALSE(Painter::Current->isLeftOut);
}

TEST_F(SparingTest, MaterialsWithoutGlowLookAsThoseThatHardlyGlow) {
  const Picture plain = Draw();
  for (MeshRenderer* renderer : {ball, box}) {
    // Not zero, yet far below one step of an 8-bit channel (1/255 is about 0.004), so rounding may
    // shift a channel by 1 at most.
    renderer->OwnMaterial().SetColor("_Emission", Color(1e-5f, 1e-5f, 1e-5f));
    renderer->OwnMaterial().SetFloat("_Gloss", 1e-5f);
  }
  EXPECT_LE(Difference(plain, Draw()), 1);
}

TEST_F(SparingTest, SceneryThatStandsStillIsDrawnOnceUntilItChanges) {
  Screen::SetQualityLevel(0);
  SpriteRenderer* light = Add<SpriteRenderer>();
  light->sprite = Resources::Load<Sprite>("Sprites/Menu/Halo");
  light->OwnMaterial().shader = Resources::Load<Shader>("Shaders/Painted");
  const Picture first = Draw();
  const int calls = Screen::LastCounts().drawCalls;
  EXPECT_EQ(Difference(first, Draw(12)), 0);
  EXPECT_LT(Screen::LastCounts().drawCalls, calls);

  // The changes add up, as each call starts from the scene that the last one left. The first
  // picture after a change must already differ clearly, and must equal the one twelve frames
  // later: neither a stale picture nor a late correction passes.
  auto expectFollows = [&](const char* what, auto change) {
    const Picture before = Draw(12);
    change();
    const Picture after = Draw();
    EXPECT_GT(Difference(before, after), 20) << what;
    EXPECT_EQ(Difference(after, Draw(12)), 0) << what;
  };
  expectFollows("a step aside", [&] { ball->GetTransform()->SetPosition({-1, 1, 0}); });
  expectFollows("paint", [&] { box->OwnMaterial().SetMainColor(Color(1, 0, 0)); });
  expectFollows("light on it", [&] { light->color = Color(0, 0, 1); });
  expectFollows("light that moves", [&] { light->GetTransform()->SetPosition({0, 1, 0}); });
  expectFollows("one that goes", [&] { ball->SetEnabled(false); });
  expectFollows("another view", [&] { camera->fieldOfView = 40; });
  expectFollows("another background", [&] { camera->background = Color(0, 1, 0); });
}

// Software gets from the vertices what cards look up for each pixel.
TEST(SoftwareTest, DrawsAsCardsDo) {
  Picture pictures[2];
  for (bool isCard : {false, true}) {
    World world(TestWorld::Settings());
    ASSERT_TRUE(Window::Open({.width = 640, .height = 360, .isHidden = true}));
    // The reported name is what differs between the two rounds, and it is set before the scene
    // starts.
    if (isCard) Device::Facts->graphics.name = "A card";
    world.Start("Gallery");
    world.Run(0.5);
    pictures[isCard] = Screen::Capture();
    world.Close();
  }
  PictureWorld::Save("gallery-by-card", pictures[true]);
  EXPECT_LE(Difference(pictures[false], pictures[true]), 2);
}

}  // namespace
}  // namespace engine
