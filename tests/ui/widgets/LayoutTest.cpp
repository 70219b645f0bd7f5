/*
 * Checks how panels are fitted to the screen's safe area, how a rect is resized to a ratio, and
 * two small value operations. The fixture puts one canvas into the test world and hangs named
 * rects on it. Screen holds the safe area, and UISafeArea carries it over to the anchors, either
 * on Apply or while the world runs.
 */
#include "engine/canvas/Canvas.h"
#include "engine/graphics/Screen.h"
#include "support/TestWorld.h"
#include "ui/widgets/AspectMode.h"
#include "ui/widgets/MathOperation.h"
#include "ui/widgets/UISafeArea.h"

namespace game {
namespace {

struct SafeAreaTest : TestWorld {
  Canvas* canvas = Add<Canvas>();
  UiRect* AddRect(const Text& name) { return static_cast<UiRect*>(NewObject(name, canvas)->GetTransform()); }
};

TEST_F(SafeAreaTest, PanelsFollowTheSafeArea) {
  Screen::SetSafeArea({0.1f, 0, 0.8f, 0.9f});
  UiRect *panel = AddRect("Panel"), *title = AddRect("Title");
  title->SetParent(panel, false);
  Vector3 place = title->Position();
  auto safeArea = Add<UISafeArea>();
  safeArea->rectTransforms = {panel};
  // The title is a child of the panel and would move with the panel's anchors if its position
  // weren't kept.
  safeArea->keepPositions = {title};
  safeArea->height = false;
  safeArea->Apply();
  // The area begins at 0.1 and is 0.8 wide, so the anchors go to 0.1 and 0.9; with height off, y
  // stays at 0.5.
  EXPECT_EQ(panel->AnchorMin(), Vector2(0.1f, 0.5f));
  EXPECT_NEAR(panel->AnchorMax().x, 0.9f, 1e-6f);
  EXPECT_EQ(panel->AnchorMax().y, 0.5f);
  EXPECT_EQ(title->Position(), place);

  safeArea->height = true;
  Screen::SetSafeArea({0, 0, 0.95f, 1});  // the phone is turned
  // Apply isn't called here: the component has to notice the new area by itself.
  Run(31 * kStep);
  EXPECT_NEAR(panel->AnchorMax().x, 0.95f, 1e-6f);
  EXPECT_EQ(panel->AnchorMin(), Vector2());
  panel->SetAnchorMin(Vector2(0.2f));
  Run(31 * kStep);
  EXPECT_EQ(panel->AnchorMin(), Vector2(0.2f)) << "nothing has changed";

  safeArea->width = safeArea->height = false;
  ExpectLine("Both width and height are disabled");
  safeArea->Apply();
  safeArea->width = true;
  safeArea->rectTransforms = {nullptr, panel};
  ExpectLine("Rect is null");
  safeArea->Apply();
  EXPECT_EQ(panel->AnchorMin(), Vector2(0, 0.2f));
}

TEST_F(SafeAreaTest, PicturesKeepTheirRatio) {
  UiRect& rect = *AddRect("Picture");
  struct Case {
    AspectMode mode;
    float ratio;
    Vector2 wanted;
  };
  // The ratio is width to height. For 4 in a room of 200 by 100, fitting in gives 200 / 4 = 50
  // high and expanding gives 100 * 4 = 400 wide. A ratio of 0 leaves the size alone.
  for (auto [mode, ratio, wanted] : {Case{AspectMode::FitIn, 1, {100, 100}},
                                     {AspectMode::FitIn, 4, {200, 50}},
                                     {AspectMode::ExpandOut, 1, {200, 200}},
                                     {AspectMode::ExpandOut, 4, {400, 100}},
                                     {AspectMode::WidthControlsHeight, 1, {200, 200}},
                                     {AspectMode::HeightControlsWidth, 1, {100, 100}},
                                     {AspectMode::None, 1, {200, 100}},
                                     {AspectMode::FitIn, 0, {200, 100}}}) {
    EXPECT_EQ(Utility::AdjustRectSize(rect, mode, {200, 100}, ratio), wanted) << EnumText(mode) << " " << ratio;
    EXPECT_EQ(rect.Size(), wanted);
  }
  EXPECT_EQ(Execute(MathOperation::MaxMinusValue, 3, 0, 10), 7);
  EXPECT_EQ(Execute(MathOperation::MinPlusValue, 3, 2, 10), 5);
}

}  // namespace
}  // namespace game
