/*
 * Checks curves against a table of times and values, then checks that noise is smooth, stays
 * within 0 and 1 and repeats.
 */
#include "engine/base/Curve.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/base/Noise.h"

namespace engine {
namespace {

TEST(Curve, Values) {
  // A key is time, value, slope in, slope out. Halfway between these two, the slopes add 0.125 * 2
  // * (2 + 1) = 0.75 to the mean 0.5, which gives 1.25.
  Curve bent{{{0, 0, 0, 2}, {2, 1, -1, 0}}};
  // An infinite slope on either side of a stretch holds the earlier value until the next key is
  // reached.
  Curve stairs{{{0, 1, 0, INFINITY}, {1, 2, 0, 0}, {2, 3, -INFINITY, 0}}};
  Curve jump{{{0, 0}, {1, 0}, {1, 5}, {2, 5}}};
  struct {
    const char* what;
    Curve curve;
    float time, value;
  } cases[] = {
      {"no key", {}, 1, 0},
      {"one key", Curve::Constant(3), -1, 3},
      {"one key", Curve::Constant(3), 9, 3},
      {"before the first", bent, -1, 0},
      {"after the last", bent, 3, 1},
      {"slopes count per unit of time", bent, 1, 0.5f + 0.125f * 2 * 2 + 0.125f * 2 * 1},
      {"on a key", bent, 2, 1},
      {"infinite slope out", stairs, 0.99f, 1},
      {"next step", stairs, 1, 2},
      {"infinite slope in", stairs, 1.99f, 2},
      {"last step", stairs, 2, 3},
      {"two keys at one time", jump, 1, 5},
      {"straight", Curve::Linear(1, 10, 3, 20), 1.5f, 12.5f},
      {"no width", Curve::Linear(1, 10, 1, 20), 0, 10},
      {"flat ends", Curve::Ease(0, 0, 1, 1), 0.25f, 0.15625f},
  };
  for (auto& [what, curve, time, value] : cases) EXPECT_FLOAT_EQ(curve.Evaluate(time), value) << what << " at " << time;
}

TEST(Noise, IsSmoothAndTheSameEverywhere) {
  EXPECT_EQ(Noise(3, -7), 0.5f);
  EXPECT_EQ(Noise(0.5f, 0.5f), 0.3125f);
  EXPECT_FLOAT_EQ(Noise(1.5f, 7.25f), 0.43103027f);
  // Huge and infinite places must give a number too, not NaN.
  EXPECT_EQ(Noise(1e30f, INFINITY), 0.5f);
  float lowest = 1, highest = 0;
  for (float x = -3; x < 3; x += 0.01f) {
    float value = Noise(x, 0.3f);
    EXPECT_NEAR(value, Noise(x + 0.01f, 0.3f), 0.03f);
    lowest = std::min(lowest, value);
    highest = std::max(highest, value);
  }
  EXPECT_TRUE(lowest >= 0 && lowest < 0.3f && highest > 0.6f && highest <= 1) << lowest << ' ' << highest;
  // The pattern repeats after 256. Quarters and halves are exact in a float, so the two values can
  // be compared for equality.
  EXPECT_EQ(Noise(-1000.25f, 0.5f), Noise(-1000.25f + 256, 0.5f));
}

}  // namespace
}  // namespace engine
