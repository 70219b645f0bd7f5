// What is drawn from quads: lines, trails, marks on the ground, sprites, and whatever lies over the screen.
#include "engine/graphics/Camera.h"
#include "engine/graphics/DecalBatch.h"
#include "engine/graphics/DrawList.h"
#include "engine/graphics/GpuThread.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/graphics/TrailRenderer.h"
#include "engine/world/Resources.h"
#include "support/PictureWorld.h"

namespace engine {
namespace {

struct FlatTest : PictureWorld {
  Camera* camera = Add<Camera>();
  FlatTest() {
    // One metre is 36 pixels.
    camera->GetTransform()->SetPosition({0, 0, -5});
    camera->fieldOfView = 90;
    camera->background = Color::Black();
  }
  Color32 At(const Picture& picture, float x, float y) { return picture.At(320 + int(x * 36), 180 + int(y * 36)); }
};

TEST_F(FlatTest, LinesNeedTwoPointsAndMoveWithTheirObjectWhenTold) {
  LineRenderer* line = Add<LineRenderer>();
  line->SetMaterials({Resources::Load<Material>("Materials/Sprite")});
  line->widthMultiplier = 0.5f;
  line->startColor = Color::Red(), line->endColor = Color::Blue();
  line->SetPointCount(1);
  Frame();
  EXPECT_EQ(Screen::LastCounts().drawCalls, 0);
  line->SetPoints(std::array{Vector3(-4, 1, 0), Vector3(4, 1, 0)});
  line->GetTransform()->SetPosition({0, -3, 0});
  Frame();
  Picture picture = Save("line");
  EXPECT_GT(At(picture, -3.9f, 1).r, 240);
  EXPECT_GT(At(picture, 3.9f, 1).b, 240);
  EXPECT_EQ(At(picture, 0, 1.5f), Color32(0, 0, 0));
  line->worldSpace = false;
  line->facing = LineFacing::ObjectZ;
  Frame();
  EXPECT_GT(At(Save("line-moved"), -3.9f, -2).r, 240);
}

TEST_F(FlatTest, TrailFadesOutWhenItNoLongerGrows) {
  TrailRenderer* trail = Add<TrailRenderer>();
  trail->SetMaterials({Resources::Load<Material>("Materials/Sprite")});
  trail->startWidth = trail->endWidth = 0.5f;
  trail->seconds = 0.4f;
  auto fly = [&](double seconds) {
    for (double t = 0; t < seconds - 1e-6; t += 0.02) {
      trail->GetTransform()->SetPosition(trail->GetTransform()->Position() + Vector3(0.2f, 0, 0));
      Frame();
    }
  };
  trail->GetTransform()->SetPosition({-5, 0, 0});
  Frame();
  fly(0.3);
  EXPECT_GT(At(Save("trail"), -3, 0).r, 60);
  trail->isEmitting = false;
  fly(0.1);
  EXPECT_GT(At(Save("trail-ended"), -2.5f, 0).r, 30);
  EXPECT_EQ(At(Save("trail-ended"), -1.5f, 0).r, 0);
  fly(0.4);
  EXPECT_EQ(Screen::LastCounts().drawCalls, 0);
  trail->isEmitting = true;  // a new piece, not joined to the old place
  fly(0.1);
  EXPECT_EQ(At(Save("trail-again"), -1, 0).r, 0);
}

TEST_F(FlatTest, DecalsLastOneFrameAndTakeOneCall) {
  DecalBatch* batch = Add<DecalBatch>();
  batch->columns = 4, batch->rows = 3;
  for (int i = 0; i < 300; ++i)
    batch->Add({float(i % 20) * 0.4f - 4, float(i / 20) * 0.3f - 2, 0}, {1, 1}, 0, Color32(255, 0, 0), {});
  Frame();
  EXPECT_EQ(Screen::LastCounts().drawCalls, 1);
  EXPECT_GT(At(Save("decals"), 0, 0).r, 200);
  Frame();
  EXPECT_EQ(Screen::LastCounts().drawCalls, 0);
}

TEST_F(FlatTest, SpritesShowTheirSizeAndOrder) {
  auto show = [&](Color color, Vector3 position, int order) {
    SpriteRenderer* renderer = Add<SpriteRenderer>();
    Texture* texture = Resources::Make<Texture>();  // as those of content are
    texture->SetPicture(Picture(100, 50, color));
    renderer->sprite = Sprite::FromTexture(texture, {0, 0}, 50);
    renderer->GetTransform()->SetPosition(position);
    renderer->order = order;
    return renderer;
  };
  SpriteRenderer* red = show(Color::Red(), {0, 0, 0}, 0);
  show(Color::Green(), {1, 0, 0.1f}, 1);
  EXPECT_EQ(red->sprite->PixelWidth(), 100);
  Frame();
  Picture picture = Save("sprites");
  EXPECT_EQ(At(picture, 0.5f, 0.5f), Color32(255, 0, 0));
  EXPECT_EQ(At(picture, 1.5f, 0.5f), Color32(0, 255, 0));  // farther away, but in a later order
  EXPECT_EQ(At(picture, 0.5f, 1.1f), Color32(0, 0, 0));
  EXPECT_EQ(At(picture, -0.1f, 0.5f), Color32(0, 0, 0));
  EXPECT_EQ(Screen::LastCounts().drawCalls, 1);  // small pictures share a texture
}

TEST_F(FlatTest, OverlayKeepsItsOrderClipsAndMasks) {
  Ref<Material> plain = Resources::Load<Material>("Materials/Interface"), inside = plain->Copy(),
                outside = plain->Copy();
  inside->SetInt("_StencilComp", 3);
  outside->SetInt("_StencilComp", 6);
  Texture* white = Texture::Create(Picture(4, 4, Color32(255, 255, 255))).Get();
  Screen::OnOverlay->Add([&](DrawList* list) {
    auto box = [&](Rect rect, Color color, QuadStyle style) {
      DrawVertex* corner = list->AddQuads(style, 1);
      Vector2 low = rect.Min(), high = rect.Max();
      for (Vector2 at : {low, Vector2(low.x, high.y), high, Vector2(high.x, low.y)}) *corner++ = {at, {}, {}, color};
    };
    QuadStyle style{.material = plain.Get()}, textured{.material = plain.Get(), .texture = white};
    box({0, 0, 640, 360}, Color(0, 0, 0.5f), style);
    for (int i = 0; i < 20; ++i) {  // pictures and text by turns, side by side
      box({float(i) * 30, 300, 20, 20}, Color::Red(), textured);
      box({float(i) * 30 + 20, 300, 8, 20}, Color::Green(), style);
    }
    box({100, 100, 100, 100}, Color::White(), {.material = plain.Get(), .clip = Rect(100, 100, 50, 100)});
    box({300, 100, 100, 100}, Color::Yellow(), {.material = plain.Get(), .stencilWrite = StencilWrite::Up});
    box({250, 120, 200, 20}, Color::Red(), {.material = inside.Get(), .stencil = 1});
    box({250, 160, 200, 20}, Color::Red(), {.material = outside.Get(), .stencil = 1});
  });
  Frame();
  Picture picture = Save("overlay");
  struct {
    int x, y;
    Color color;
  } cases[] = {{10, 310, Color::Red()},     {24, 310, Color::Green()}, {125, 150, Color::White()},
               {175, 150, {0, 0, 0.5f}},    {350, 130, Color::Red()},  {275, 130, {0, 0, 0.5f}},
               {350, 170, Color::Yellow()}, {275, 170, Color::Red()},  {350, 110, Color::Yellow()}};
  for (const auto& [x, y, color] : cases) EXPECT_EQ(picture.At(x, y), Color32(color)) << x << ", " << y;
  // The background and the narrow boxes, the textured ones, and four that differ.
  EXPECT_EQ(Screen::LastCounts().drawCalls, 6);
}

struct Unpaintable : Texture {
  Picture Paint() const override { throw InvalidOperation("There is no paint."); }
};

// Else what they wanted from the driver would gather until no memory is left.
TEST_F(FlatTest, FramesThatFailEnd) {
  Ref<Material> plain = Resources::Load<Material>("Materials/Interface");
  Unpaintable texture;
  Screen::OnOverlay->Add([&](DrawList* list) {
    DrawVertex* corners = list->AddQuads({.material = plain.Get(), .texture = &texture}, 1);
    std::fill_n(corners, 4, DrawVertex{Vector2(), {}, {}, Color::Red()});
  });
  auto roomAfterFrame = [&] {
    ExpectLine("There is no paint.");
    Frame();
    return GpuThread::Room<int>(1).data();
  };
  const int* room = roomAfterFrame();
  roomAfterFrame();  // two frames take turns
  EXPECT_EQ(roomAfterFrame(), room);
}

}  // namespace
}  // namespace engine
