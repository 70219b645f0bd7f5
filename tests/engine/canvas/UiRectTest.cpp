#include "engine/canvas/Canvas.h"
#include "engine/canvas/Slider.h"
#include "engine/graphics/Screen.h"
#include "engine/world/Object.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

// The screen is 1920 by 1080 pixels, so that units are pixels.
struct UiRectTest : TestWorld {
  Canvas* canvas = Add<Canvas>("Canvas");
  UiRect* root = As<UiRect>(*canvas->GetTransform());
  UiRect* Make(Below parent) { return As<UiRect>(*NewObject("Rect", parent)->GetTransform()); }
};

TEST_F(UiRectTest, EveryValueReadsRightAtOnce) {
  UiRect *panel = Make(canvas), *inner = Make(panel);
  EXPECT_EQ(root->Size(), Vector2(1920, 1080));
  EXPECT_EQ(panel->Position(), Vector3(960, 540, 0));

  panel->SetAnchorMin({0, 0.5f});
  panel->SetAnchorMax({0.5f, 1});
  panel->SetSizeDelta({-20, -40});
  inner->SetAnchorMin({1, 0});
  inner->SetAnchorMax({1, 0});
  inner->SetPivot({1, 0});
  EXPECT_EQ(panel->Size(), Vector2(940, 500));
  EXPECT_EQ(panel->WorldCorners()[0], Vector3(10, 560, 0));
  EXPECT_EQ(inner->WorldCorners()[2], Vector3(950, 660, 0));

  panel->SetOffsetMin({100, 0});
  EXPECT_EQ(panel->OffsetMin(), Vector2(100, 0));
  EXPECT_EQ(panel->OffsetMax(), Vector2(-10, -20));
  EXPECT_EQ(panel->WorldCorners()[0], Vector3(100, 540, 0));
  EXPECT_EQ(inner->WorldCorners()[3], Vector3(950, 540, 0));
  panel->SetOffsetMax({0, 0});
  panel->SetSize(Axis::X, 300);
  EXPECT_EQ(panel->Size(), Vector2(300, 540));
  EXPECT_EQ(panel->AnchorMax(), Vector2(0.5f, 1));

  inner->SetPosition({500, 500, 0});
  EXPECT_EQ(inner->Position(), Vector3(500, 500, 0));
  inner->SetParent(root);
  EXPECT_EQ(inner->Position(), Vector3(500, 500, 0));
  EXPECT_EQ(inner->AnchoredPosition(), Vector2(500 - 1920, 500));
  inner->SetAnchoredPosition({0, 0});
  inner->SetParent(panel, false);
  EXPECT_EQ(inner->AnchoredPosition(), Vector2());
  EXPECT_EQ(inner->Position(), panel->WorldCorners()[3]);

  Screen::SetResolution(3600, 2160);
  EXPECT_EQ(root->Size(), Vector2(1800, 1080));
  EXPECT_EQ(panel->WorldCorners()[1].y, 2160);
  Screen::SetResolution(1024, 768);
  EXPECT_EQ(root->Size(), Vector2(1440, 1080));
  Screen::SetResolution(360, 800);
  EXPECT_LT(Distance(root->Size(), Vector2(1440, 3200)), 0.01f) << "higher, but never narrower";
}

TEST_F(UiRectTest, PlacesInWords) {
  struct {
    RectPlace place;
    Rect expected;  // 200 by 100, with a margin of 10 and 20
  } cases[] = {{RectPlace::UpperLeft, {10, 960, 200, 100}},     {RectPlace::LowerRight, {1710, 20, 200, 100}},
               {RectPlace::MiddleCenter, {860, 490, 200, 100}}, {RectPlace::UpperCenter, {860, 960, 200, 100}},
               {RectPlace::Top, {10, 960, 1900, 100}},          {RectPlace::Middle, {10, 490, 1900, 100}},
               {RectPlace::Bottom, {10, 20, 1900, 100}},        {RectPlace::Left, {10, 20, 200, 1040}},
               {RectPlace::Center, {860, 20, 200, 1040}},       {RectPlace::Right, {1710, 20, 200, 1040}},
               {RectPlace::Full, {10, 20, 1900, 1040}}};
  for (auto [place, expected] : cases) {
    UiRect* rect = Make(canvas);
    rect->SetPlace(place, {200, 100}, {10, 20});
    Vector2 low(rect->WorldCorners()[0]), high(rect->WorldCorners()[2]);
    EXPECT_EQ(Rect(low, high - low), expected) << EnumText(place);
  }
}

TEST_F(UiRectTest, ObjectsGetRectanglesWhereTheyAreNeeded) {
  EXPECT_TRUE(As<UiRect>(*NewObject("Any", NewObject("Below", canvas))->GetTransform()));
  // A plain object counts as a point, and becomes a rectangle with a canvas of its own.
  Object* plain = NewObject("Plain");
  Transform* child = NewObject("Child", plain)->GetTransform();
  plain->GetTransform()->SetPosition({1, 2, 3});
  child->SetLocalPosition({5, 0, 0});
  EXPECT_FALSE(As<UiRect>(*plain->GetTransform()));
  Canvas* own = plain->AddComponent<Canvas>();
  own->SetKind(CanvasKind::World);
  UiRect* rect = As<UiRect>(*plain->GetTransform());
  ASSERT_TRUE(rect);
  EXPECT_EQ(rect->Position(), Vector3(1, 2, 3));
  EXPECT_EQ(child->Position(), Vector3(6, 2, 3));
  rect->SetSizeDelta({200, 50});
  EXPECT_EQ(rect->WorldCorners()[0], Vector3(-99, -23, 3));
  EXPECT_EQ(child->Position(), Vector3(6, 2, 3));
}

TEST_F(UiRectTest, SliderMovesItsPartsAtOnceAndTellsRealChanges) {
  Slider* slider = Add<Slider>("Slider", canvas);
  slider->fill = Make(slider);
  slider->handle = Make(slider);
  std::vector<float> heard;
  slider->OnChanged.Add([&](float value) { heard.push_back(value); });
  auto anchors = [&] {
    return std::array{slider->fill->AnchorMax().x, slider->handle->AnchorMin().x, slider->handle->AnchorMax().x};
  };
  slider->SetMax(10);
  slider->SetValue(4);
  EXPECT_EQ(anchors(), (std::array{0.4f, 0.4f, 0.4f}));
  slider->SetValue(4);
  slider->SetValue(99);
  slider->SetMin(10);
  EXPECT_EQ(anchors(), (std::array{0.0f, 0.0f, 0.0f}));  // nothing between its ends
  slider->SetMin(0);
  EXPECT_EQ(anchors()[0], 1);
  slider->SetMax(5);
  EXPECT_EQ(heard, (std::vector<float>{4, 10, 5}));
}

}  // namespace
}  // namespace engine
