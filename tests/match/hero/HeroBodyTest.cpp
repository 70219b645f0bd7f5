#include <cstdio>

#include "HeroStage.h"
#include "support/TestWorld.h"

namespace game {
namespace {

// How a hero moves, in numbers. They are printed, for whoever changes its preset.
struct HeroBodyTest : TestWorld, HeroStage {
  double Until(std::function<bool()> test, double longest) {  // seconds
    double start = Clock::Now();
    while (!test() && Clock::Now() - start < longest) Frame();
    return Clock::Now() - start;
  }
};

TEST_F(HeroBodyTest, StandsForAMinute) {
  Hero& hero = AddHero({0, 0.01f, 0});
  Run(2);
  Vector3 start = At(hero);
  float drift = 0, lean = 0;
  for (int i = 0; i < 50 * 58; ++i) {
    Frame();
    drift = std::max(drift, Distance(At(hero), start));
    lean = std::max(lean, Lean(hero));
  }
  std::printf("stand: drifts %.3f, leans %.1f degrees, knees %.0f to %.0f, gap %.3f\n", drift, lean, straightestKnee,
              mostBentKnee, widestGap);
  EXPECT_TRUE(hero.IsReady());
  EXPECT_LT(drift, 0.5f);
  EXPECT_LT(lean, 15);
}

TEST_F(HeroBodyTest, Walks) {
  Hero& hero = AddHero({0, 0.01f, 0});
  Run(1);
  Stick(hero, 0, 1);
  double answer = Until([&] { return Velocity(hero).z > 0.3f; }, 1);
  Run(1);
  float from = At(hero).z;
  int swaps = 0;
  auto pose = hero.Movement->walking->leftLegPose;
  for (int i = 0; i < 100; ++i) {
    Frame();
    swaps += std::exchange(pose, hero.Movement->walking->leftLegPose) != pose;
  }
  float speed = (At(hero).z - from) / 2;
  Stick(hero, 0, -1);
  double around = Until([&] { return Facing(hero, {0, 0, -1}) < 30 && Velocity(hero).z < -1; }, 2);
  Run(1);
  Stick(hero, 0, 0);
  double stop = Until([&] { return Length(Velocity(hero)) < 0.4f; }, 2);
  std::printf("walk: answers in %.2f s, %.2f m/s, a step every %.3f s, turns in %.2f s, stops in %.2f s, knees %.0f to %.0f\n",
              answer, speed, 2.0 / swaps, around, stop, straightestKnee, mostBentKnee);
}

}  // namespace
}  // namespace game
