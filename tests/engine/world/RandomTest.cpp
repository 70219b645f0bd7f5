/*
 * Checks random streams for fixed results, bounds, even spread and dependence on the world's seed.
 * The first three tests use streams of their own with set seeds, so they give the same outcome on
 * every run. The last one draws through the world, on its own thread and in workers.
 */
#include "engine/world/Random.h"

#include <climits>

#include "engine/world/Workers.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

// The values depend on the order of the calls and on how many numbers each one draws, so a change
// to either breaks them.
TEST(Random, GivesTheSameNumbersEverywhere) {
  RandomStream stream(42);
  EXPECT_EQ(stream.Next(), 1546998764402558742u);
  EXPECT_EQ(stream.Int(INT_MIN, INT_MAX), 1310069764);
  EXPECT_FLOAT_EQ(stream.Float(-1, 2), 1.0401302f);
  EXPECT_NEAR(stream.Rotation().x, 0.539479f, 1e-6f);
}

TEST(Random, KeepsItsBounds) {
  RandomStream stream(1);
  int seen[3] = {};
  int lowest = 0, highest = 0;
  for (int i = 0; i < 3000; ++i) {
    // The upper bound is left out: -1, 0 and 1 become the places 0 to 2. Equal bounds, as in
    // Int(5, 5), give that value, and reversed ones throw.
    ++seen[stream.Int(-1, 2) + 1];
    int any = stream.Int(INT_MIN, INT_MAX);
    lowest = std::min(lowest, any);
    highest = std::max(highest, any);
    float value = stream.Float(0.1f, 0.3f);
    EXPECT_TRUE(value >= 0.1f && value <= 0.3f) << value;
    EXPECT_LE(Length(stream.InCircle()), 1.00001f);
    EXPECT_LE(Length(stream.InSphere()), 1.00001f);
    EXPECT_NEAR(Length(stream.OnSphere()), 1, 1e-5f);
    Quaternion turn = stream.Rotation();
    EXPECT_NEAR(Dot(turn, turn), 1, 1e-5f);
  }
  // Three equally likely values in 3000 draws come to about 1000 each.
  for (int count : seen) EXPECT_NEAR(count, 1000, 100);
  EXPECT_LT(lowest, INT_MIN / 2);
  EXPECT_GT(highest, INT_MAX / 2);
  EXPECT_EQ(stream.Int(5, 5), 5);
  EXPECT_EQ(stream.Float(3, 3), 3);
  EXPECT_THROW(stream.Int(1, 0), ArgumentRangeFault);
}

TEST(Random, TurnsEvenly) {
  RandomStream stream(3);
  Vector3 sum, inSphere;
  for (int i = 0; i < 10000; ++i) {
    sum += stream.Rotation() * Vector3::Up();
    inSphere += stream.InSphere();
  }
  // The mean of 10,000 independent unit vectors has a length of about 1 / sqrt(10000) = 0.01, so
  // 0.03 leaves room for chance but not for a preferred direction.
  EXPECT_LT(Length(sum / 10000), 0.03f);
  EXPECT_LT(Length(inSphere / 10000), 0.03f);
}

TEST(Random, FollowsTheWorldsSeed) {
  auto draw = [](uint64_t seed) {
    World world({.driven = true, .seed = seed});
    std::vector<uint64_t> numbers = {Random::Stream().Next()};
    // Equal lists for equal seeds mean that neither the numbers drawn in workers nor the order of
    // delivery depends on how the threads happen to run.
    for (int i = 0; i < 20; ++i)
      Workers::Run(
          nullptr, [] { return Random::Stream().Next(); },
          [&](const std::optional<uint64_t>& number) { numbers.push_back(number.value()); });
    world.Frame();
    return numbers;
  };
  EXPECT_EQ(draw(7).size(), 21u);
  EXPECT_EQ(draw(7), draw(7));
  EXPECT_NE(draw(7), draw(8));
  // Seed 0 asks for a different start in each world.
  EXPECT_NE(draw(0), draw(0));
}

}  // namespace
}  // namespace engine
