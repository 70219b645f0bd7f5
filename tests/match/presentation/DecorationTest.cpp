/*
 * Tries out decorating components on a single object that carries a line and a path; Beside puts
 * the one under test next to them. The path runs straight along x from 0 to 99, so a distance
 * along it equals x and expected values can be read off directly.
 */
#include "engine/graphics/LineRenderer.h"
#include "match/presentation/decoration/AnimateUVTexture.h"
#include "match/presentation/decoration/CinemaPath.h"
#include "match/presentation/decoration/PathRenderer.h"
#include "match/presentation/decoration/TransformWithPerlinNoise.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct DecorationTest : TestWorld {
  // Declared before path, whose initializer calls Beside and needs the line's object.
  LineRenderer* line = Add<LineRenderer>();
  Path* path = Beside<Path>();

  DecorationTest() { path->knots = {{{0, 0, 0}}, {{49.5f, 0, 0}}, {{99, 0, 0}}}; }
  template <class T>
  T* Beside() {
    return line->GetObject()->AddComponent<T>();
  }
};

TEST_F(DecorationTest, ALineShowsAStretchOfItsPathAndFollowsItsChanges) {
  auto* renderer = Beside<PathRenderer>();
  Frame();
  renderer->SetRange({0.25f, 0.75f});
  // The line's 100 points lie one unit apart, and those outside the range gather at its ends: a
  // quarter of 99 is 24.75, so point 0 sits there while point 25 stays at 25.
  for (auto [index, x] : {std::pair(0, 24.75f), {24, 24.75f}, {25, 25}, {74, 74}, {75, 74.25f}, {99, 74.25f}})
    EXPECT_NEAR(line->Point(index).x, x, 0.1f) << index;
  renderer->SetRange({-1, 2});
  path->knots.Last().position.y = 5;
  path->Changed();
  EXPECT_EQ(line->Point(99), Vector3(99, 5, 0));
  renderer->SetLiveUpdate(false);
  path->knots.Last().position.y = 0;
  path->Changed();
  EXPECT_EQ(line->Point(99), Vector3(99, 5, 0));
}

TEST_F(DecorationTest, ARouteFindsItsNearestPoint) {
  auto* route = Beside<CinemaPath>();
  route->path = path;
  EXPECT_NEAR(route->GetClosestDistance({30, 2, 7}), 30, 0.5f);
  EXPECT_EQ(route->GetClosestPoint({200, 0, 0}), Vector3(99, 0, 0));
}

TEST_F(DecorationTest, ABillboardBlendsFromSlideToSlide) {
  auto* board = Beside<BillboardSignUVAnimator>();
  for (float x : {0.0f, 1.0f}) {
    UVSlide& slide = board->slides.Add({});
    slide.offset.x = x;
    slide.transitionDuration = 0.5f;
    slide.duration = 3;
  }
  // The waits add up to 2.9, 3.27, 4.27 and 6.77 seconds. Slides change every 3 seconds and blend
  // during the first 0.5 of them, so 0.27 / 0.5 is about the middle.
  for (auto [seconds, x] : {std::pair(2.9, 0.0f), {0.37, 0.5f}, {1, 1}, {2.5, 0}}) {
    Run(seconds);
    EXPECT_NEAR(board->Material().GetTextureOffset(kMainTexture).x, x, 0.1f);
  }
}

TEST_F(DecorationTest, WhatIsSetUpWronglyDoesNothing) {
  Beside<BillboardSignUVAnimator>();
  auto* sway = Beside<TransformWithPerlinNoise>();
  // With equal limits the noise has one possible place, so the result is exact.
  sway->minPosition = sway->maxPosition = Vector3(1);
  sway->updateRate = 0;
  Run(0.1);
  EXPECT_EQ(line->GetTransform()->Position(), Vector3());
  sway->updateRate = 2;
  Run(0.1);
  EXPECT_EQ(line->GetTransform()->Position(), Vector3(1));
}

}  // namespace
}  // namespace game
