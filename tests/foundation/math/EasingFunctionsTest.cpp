/*
 * Checks the easing curves in two ways: single values at points where a formula easily slips, and
 * the symmetry that ties the In, Out and InOut curves of each family together. Symmetry alone
 * would not notice a family whose curves are all wrong alike, so both tests are needed.
 */
#include "foundation/math/EasingFunctions.h"

#include <gtest/gtest.h>

namespace game {
namespace {

using namespace EasingFunctions;

TEST(EasingFunctions, ValuesThatAreEasilyWrong) {
  // InOutElastic misses its ends by 2^-11, about 0.000488, and that is expected here. Numbers
  // outside the enumeration evaluate to 0, and Get returns null for them, so a caller of Get has
  // to check.
  struct {
    Easing easing;
    float t, value;
  } cases[] = {{Easing::InQuart, 0.5f, 0.25f},
               {Easing::InOutQuart, 0.25f, 0.125f},
               {Easing::InExpo, 0, 0},
               {Easing::OutExpo, 1, 1},
               {Easing::OutBounce, 1, 1},
               {Easing::InBounce, 0, 0},
               {Easing::OutBack, 0.5f, 1.0876975f},
               {Easing::OutElastic, 0, 0},
               {Easing::InOutElastic, 0, -0.000488f},
               {Easing::InOutElastic, 1, 1.000488f},
               {Easing(30), 0.5f, 0},
               {Easing(-2), 0.5f, 0}};
  for (auto& [easing, t, value] : cases) EXPECT_NEAR(Evaluate(easing, t), value, 1e-6f) << EnumText(easing);
  EXPECT_EQ(Get(Easing(30)), nullptr);
  EXPECT_EQ(Get(Easing::OutSine)(0.3f), Sinusoidal::Out(0.3f));
  EXPECT_EQ(Quadratic::Bezier(0.5f, 1), 0.75f);
}

template <class T>
void ExpectSymmetry() {
  for (float t : {0.1f, 0.3f, 0.45f}) {
    // Out is In turned half round, and InOut is its own image about the middle; the samples below
    // 0.5 reach the upper half through 1 - t.
    EXPECT_NEAR(T::Out(t), 1 - T::In(1 - t), 1e-6f);
    EXPECT_NEAR(T::InOut(t), 1 - T::InOut(1 - t), 1e-6f);
  }
}

TEST(EasingFunctions, EachFamilyEndsAsItBegins) {
  ExpectSymmetry<Quadratic>();
  ExpectSymmetry<Cubic>();
  ExpectSymmetry<Quartic>();
  ExpectSymmetry<Quintic>();
  ExpectSymmetry<Sinusoidal>();
  ExpectSymmetry<Exponential>();
  ExpectSymmetry<Circular>();
  ExpectSymmetry<Bounce>();
  ExpectSymmetry<Back>();
  ExpectSymmetry<Elastic>();
}

}  // namespace
}  // namespace game
