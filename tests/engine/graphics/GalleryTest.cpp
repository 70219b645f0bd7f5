/*
 * Renders frames and judges them coarsely, by colour variety and draw calls. The first test draws
 * one prepared scene at three widths. The second builds a grid with one object for each loadable
 * shader outside the sky queue, then renders them all in a single frame.
 */
#include <set>

#include "engine/graphics/Camera.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/world/Resources.h"
#include "support/PictureWorld.h"

namespace engine {
namespace {

// One scene with every material and effect, on the shapes that phones have.
TEST_F(PictureWorld, GalleryFillsEveryScreen) {
  world.Start("Gallery");
  Run(1);
  for (auto [name, width] :
       {std::pair("gallery-4-3", 960), std::pair("gallery-16-9", 1280), std::pair("gallery-20-9", 1600)}) {
    Screen::SetResolution(width, 720);
    Frame();
    Picture picture = Save(name);
    ASSERT_EQ(picture.width, width);
    std::set<uint32_t> colors;
    for (const Color32& pixel : picture.pixels)
      colors.insert(uint32_t(pixel.r) << 16 | uint32_t(pixel.g) << 8 | pixel.b);
    // A blank or flat picture has a handful of colours, so this notices a scene that failed to
    // draw without comparing it with a stored picture.
    EXPECT_GT(colors.size(), 5000);
  }
}

// An error line of the driver would fail it.
TEST_F(PictureWorld, EveryShaderRuns) {
  Camera* camera = Add<Camera>();
  camera->GetTransform()->SetPosition({0, 0, -9});
  int count = 0;
  for (const Text& path : Resources::PathsBelow("Shaders/")) {
    Ref<Shader> shader = Resources::Load<Shader>(path);
    // Skipped paths don't raise count, so the grid has no gaps and the draw call check stays
    // exact.
    if (!shader || shader->queue == DrawQueue::Sky) continue;
    Renderer* renderer = nullptr;
    if (shader->source == "Surface") {
      MeshRenderer* ball = Add<MeshRenderer>();
      ball->mesh = Resources::Load<Mesh>("Meshes/Sphere");
      renderer = ball;
    } else {
      SpriteRenderer* star = Add<SpriteRenderer>();
      star->sprite = Resources::Load<Sprite>("Sprites/Star");
      star->GetTransform()->SetLocalScale(Vector3(2));
      renderer = star;
    }
    renderer->OwnMaterial().shader = shader;
    // Keywords are off for even places and on for odd ones, so a shader is drawn in one of the two
    // states.
    for (const Text& keyword : shader->keywords) renderer->OwnMaterial().SetKeyword(keyword.c_str(), count % 2 > 0);
    // Seven to a row: number 9 is in column 2 of row 1, at x = 2 * 1.4 - 4 = -1.2 and y = 1.5 - 2
    // = -0.5.
    renderer->GetTransform()->SetPosition({float(count % 7) * 1.4f - 4, float(count / 7) * 1.5f - 2, 0});
    ++count;
  }
  EXPECT_GT(count, 15);
  Frame();
  Save("shaders");
  EXPECT_GE(Screen::LastCounts().drawCalls, count);
}

}  // namespace
}  // namespace engine
