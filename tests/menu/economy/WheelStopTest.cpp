/*
 * Checks the reckoning of the wheels without a menu: where a course ends, how its angles are
 * played and how the spring settles. Thousands of random courses are planned and held against the
 * rules for target, length and second move; the other two tests step through one motion each.
 */
#include "engine/audio/AudioSource.h"
#include "menu/economy/wheel/Spring.h"
#include "menu/economy/wheel/WheelMotion.h"
#include "support/TestWorld.h"

namespace game {
namespace {

using WheelStopTest = TestWorld;
using WheelStop::SecondMove;

TEST_F(WheelStopTest, EveryCourseEndsInTheTargetAndPassesOnlyEmptySlotsAfterANearMiss) {
  WheelMotion motion;
  int nearMisses = 0;
  for (int spin = 0; spin < 4000; ++spin) {
    bool isFlat = spin % 2;
    int count = isFlat ? 8 : Random::Int(6, 9), target = Random::Int(0, count);
    // Each bit stands for an empty slot, and the target's bit is cleared because it holds the
    // prize. From 1110 with target 2 comes 1010: slots 1 and 3 are empty.
    int empties = Random::Int(0, 1 << count) & ~(1 << target);
    auto isEmpty = [&](int slot) { return bool(empties >> slot & 1); };
    float velocity = Random::Float(5.01f, 45) * (Random::Int(0, 2) ? 1.f : -1.f), margin = isFlat ? 0.1f : 0.15f;
    auto aim = WheelStop::Choose(target, count, isFlat && velocity < 0 ? 1 : -1, margin, isEmpty);
    auto course = motion.Plan(Random::Float(0, 360), velocity, aim, isFlat ? SecondMove::Onwards : SecondMove::Upwards);

    // The stop must keep clear of the slot's edges by the margin. With eight slots and 0.1 that is
    // 4.5 degrees to either side, tried just short of it.
    for (float side : {-0.99f, 0.99f})
      ASSERT_EQ(WheelStop::SlotAt(course.finalRotation + side * margin * 360 / float(count), count), target);
    // Speed counts only up to 30 either way. A velocity of 10 asks for 1200 degrees, and the end
    // may lie half a turn from that to meet its slot.
    ASSERT_NEAR(course.end - course.from, std::clamp(velocity, -30.f, 30.f) * 120, 180.1f);
    ASSERT_LE(course.duration, 12);
    float second = course.finalRotation - course.end;
    if (second == 0) continue;
    ++nearMisses;
    ASSERT_LT(std::abs(second), 360);
    // The solid wheel's second move goes forwards whatever the spin was; the flat one's keeps the
    // direction of the spin.
    ASSERT_EQ(second > 0, !isFlat || velocity > 0);
    for (float share = 0; share < 1; share += 0.05f) {
      int passed = WheelStop::SlotAt(course.end + second * share, count);
      ASSERT_TRUE(passed == target || isEmpty(passed));
    }
  }
  // Without enough second moves the checks above would pass without having looked at much.
  EXPECT_GT(nearMisses, 500);
}

TEST_F(WheelStopTest, AWheelWithoutACurveRunsForwards) {
  WheelMotion motion;
  motion.spinSfx = Add<AudioSource>();
  std::vector<float> angles;
  auto turnTo = [&](float degrees) { angles.push_back(degrees); };
  motion.spinSfx->Start(motion.Spin(motion.Plan(10, 9, {50, 50}, SecondMove::Onwards), {turnTo, [] { return 1.f; }}));
  Run(3.7);
  EXPECT_EQ(angles.front(), 10);
  // The last angle is left out of the order, as it may fall a hair short of the one before; its
  // value is checked by itself.
  EXPECT_TRUE(std::is_sorted(angles.begin(), angles.end() - 1));
  EXPECT_NEAR(angles.back(), 50, 0.01f);
}

TEST_F(WheelStopTest, TheSpringGoesTheShortWayAndComesToRest) {
  SpringQuaternion spring(360, 12);
  spring.Reset(Euler(0, 10, 0));
  spring.SetTargetValue(Euler(0, 350, 0));
  for (int step = 0; step < 150; ++step) {
    spring.Update();
    // From 10 to 350 degrees the short way is 20 degrees through zero, so the angle to zero stays
    // below 20. The long way would exceed it.
    ASSERT_LT(Angle(Normalized(spring.Value()), Quaternion()), 20);
  }
  EXPECT_EQ(spring.Value().y, spring.TargetValue().y);
  EXPECT_EQ(spring.Velocity().y, 0);
}

}  // namespace
}  // namespace game
