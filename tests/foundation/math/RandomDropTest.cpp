/*
 * Checks weighted random draws, random values that hold until refreshed, seeded shuffles and the
 * list helpers. A drop pairs entries with weights by index and may carry its own stream in seed,
 * which makes a draw repeatable. Tests that set no stream look at frequencies, or use weights and
 * lists that leave the outcome in no doubt.
 */
#include "foundation/math/RandomDrop.h"

#include "engine/base/Json.h"
#include "foundation/math/Extensions.h"
#include "foundation/math/RandomValue.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct RandomDropTest : TestWorld {};

TEST_F(RandomDropTest, DrawsByWeight) {
  // The weights sum to 4, so 4000 draws give "a" about 1000 times and "c" about 2000. The margin
  // of 150 is more than four standard deviations (about 27 and 32), so chance hardly ever fails
  // the test.
  RandomStringDrop drop({"a", "b", "c", "never"}, {1, 1, 2, 0});
  std::map<std::string, int> drawn;
  for (int i = 0; i < 4000; ++i) ++drawn[drop.Drop().Str()];
  EXPECT_NEAR(drawn["a"], 1000, 150);
  EXPECT_NEAR(drawn["c"], 2000, 150);
  EXPECT_EQ(drawn["never"], 0);

  // When no weight is above zero the first entry wins, an empty drop gives index -1, and lists of
  // unequal length log a line and give 0.
  EXPECT_EQ(RandomIntDrop({7, 8, 9}, {0, 0, 0}).Drop(), 7);
  EXPECT_EQ(RandomIntDrop().DropIndex(), -1);
  ExpectLine("Random Drop is invalid");
  EXPECT_EQ(RandomIntDrop({7, 8}, {1}).Drop(), 0);
}

TEST_F(RandomDropTest, DrawsNothingWithoutChoice) {
  RandomIntDrop drop({5}, {0});
  drop.seed = std::make_shared<RandomStream>(1);
  EXPECT_EQ(drop.Drop(), 5);
  // The stream still yields the first number of a fresh stream with the same seed, so the draw
  // took none from it.
  EXPECT_EQ(drop.seed->Next(), RandomStream(1).Next());
}

// A thousand weights taken one by one off their sum leave a little more than nothing.
TEST_F(RandomDropTest, RoundingLosesNoDraw) {
  RandomIntDrop drop;
  for (int i = 0; i < 1000; ++i) drop.Add(i, 0.3f);
  drop.Add(1000, 0);
  constexpr int kDrawsAlmostOne = 39'061'301;
  // Makes sure that this seed still puts the draw at the very end of the sum, without which the
  // test would prove nothing.
  ASSERT_EQ(float(RandomStream(kDrawsAlmostOne).Unit()), 1);
  drop.seed = std::make_shared<RandomStream>(kDrawsAlmostOne);
  // The leftover must go to the last entry that has a weight, 999, and not to entry 1000, whose
  // weight is zero.
  EXPECT_EQ(drop.Drop(), 999);
}

TEST_F(RandomDropTest, EntriesComeAndGo) {
  RandomStringDrop drop({"a", "b"}, {1, 2});
  EXPECT_EQ(drop.SetWeight("b", 5), 1);
  EXPECT_EQ(drop.SetWeight("c", 5), -1);
  EXPECT_EQ(drop.weights, (List<float>{1, 5}));
  // The two calls may run in either order, but each takes its entry out, so they differ and a
  // third finds nothing.
  EXPECT_NE(drop.DropAndRemove(), drop.DropAndRemove());
  EXPECT_TRUE(drop.DropAndRemove().IsAbsent());
}

struct Loot : RandomIntDrop {
  DESCRIBED(Loot, RandomIntDrop)
  Loot() : RandomIntDrop({1, 2, 3}, {1, 1, 1}) {}
  FIELD(name, Text);
};
REGISTER(Loot);

TEST_F(RandomDropTest, JsonReplacesWhatTheConstructorMade) {
  auto loot = FromJson<Loot>(R"({"name": "x", "drops": [4, 5], "weights": [1, 2]})");
  EXPECT_EQ(loot.drops, (List<int>{4, 5}));
  EXPECT_EQ(ToJson(loot), R"({"drops":[4,5],"weights":[1.0,2.0],"name":"x"})");
  // Reading clears the constructor's three entries even when the JSON names no lists.
  EXPECT_EQ(FromJson<Loot>("{}").Count(), 0);
  EXPECT_EQ(Loot().Count(), 3);
}

TEST_F(RandomDropTest, ValueStaysUntilRefreshed) {
  RandomValue value(10, 1e6f);
  float first = value;
  EXPECT_GE(first, 10);
  EXPECT_EQ(value.Value(), first);
  // The range is so wide that drawing the same number twice is very unlikely.
  EXPECT_NE(value.Refresh(), first);
  value.singleValue = true;
  EXPECT_EQ(value.ToString(), "10");
}

TEST_F(RandomDropTest, ShuffleFollowsItsSeed) {
  List<int> a, b;
  for (int i = 0; i < 50; ++i) a.Add(i), b.Add(i);
  EXPECT_EQ(Extensions::Shuffle(a, 7), Extensions::Shuffle(b, 7));
  List<int> before = a;
  // Without a seed, 50 entries keep their order with a chance of 1 in 50!, so a difference is as
  // good as certain.
  EXPECT_NE(Extensions::Shuffle(a), before);
  std::sort(a.begin(), a.end());
  EXPECT_EQ(a[49], 49);
}

TEST_F(RandomDropTest, ListsAreAbsentOnlyWhenNothingWasGiven) {
  // A default-built list is absent, while Empty() is present without entries; one present operand
  // is enough to make the joined list present.
  List<int> none, empty = List<int>::Empty();
  EXPECT_TRUE(Extensions::Concat(none, none).IsAbsent());
  EXPECT_FALSE(Extensions::Concat(none, empty).IsAbsent());
  EXPECT_FALSE(Extensions::Concat(empty, none).IsAbsent());
  EXPECT_EQ(Extensions::Concat(Extensions::Append(none, 2), {3}), (List<int>{2, 3}));
  EXPECT_EQ(Extensions::Prepend(List<int>{2}, 1), (List<int>{1, 2}));
}

}  // namespace
}  // namespace game
