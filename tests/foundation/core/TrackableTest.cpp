/*
 * Checks the values and dictionaries that tell listeners about changes. Each test attaches a
 * listener that records what it hears, changes the value in several ways and compares the whole
 * record, so that a superfluous message fails as surely as a lacking one.
 */
#include "engine/base/Shared.h"
#include "foundation/core/ObservableDictionary.h"
#include "foundation/core/StackedFloatDictionary.h"
#include "foundation/core/TrackableValue.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct TrackableTest : TestWorld {};

TEST_F(TrackableTest, ValueTellsNewAndOld) {
  TrackableValue<int> number(5);
  std::vector<std::pair<int, int>> told;
  number.OnUpdated.Add([&](int now, int before) { told.emplace_back(now, before); });
  EXPECT_FALSE(number.TryUpdateValue(5));
  EXPECT_TRUE(number.TryUpdateValue(6));
  // UpdateValue tells its listeners even when nothing changes, hence the pair {6, 6}, whereas
  // TryUpdateValue stays silent and returns false.
  number.UpdateValue(6);
  EXPECT_EQ(told, (std::vector<std::pair<int, int>>{{6, 5}, {6, 6}}));

  EXPECT_FALSE(TrackableValue<uint8_t>().HasValue());
  EXPECT_FALSE(TrackableValue<Text>().HasValue());
  // An empty text counts as a value; a default one, as above, does not.
  EXPECT_TRUE(TrackableValue<Text>("").HasValue());

  // Shared lists are the same only when they are one.
  auto names = Shared<List<Text>>::Make(), equal = Shared<List<Text>>::Make();
  TrackableValue<Shared<List<Text>>> users;
  EXPECT_FALSE(users.TryUpdateValue({}));
  EXPECT_TRUE(users.TryUpdateValue(names));
  EXPECT_FALSE(users.TryUpdateValue(names));
  EXPECT_TRUE(users.TryUpdateValue(equal));
}

TEST_F(TrackableTest, SwitchesTellOnlyChanges) {
  std::string told;
  TrackableBool flag;
  flag.OnUpdated.Add([&](bool on) { told += on ? "on " : "off "; });
  flag.SetValue(true);
  flag.SetValue(true);
  EXPECT_FALSE(flag.TrySetValue(true));
  EXPECT_TRUE(flag);
  EXPECT_TRUE(flag.TrySetValue(false));
  EXPECT_EQ(told, "on off ");

  TrackValueChange<bool> change;
  int raised = 0;
  change.OnChanged.Add([&](bool) {
    ++raised;
    throw InvalidOperation("No.");
  });
  ExpectLine("No.");
  // The first false equals the initial state and raises nothing. The first true raises the event,
  // and although the listener throws, the value is remembered, so the second true is no change.
  for (bool value : {false, true, true}) change.Check(value);
  EXPECT_EQ(raised, 1);
}

TEST_F(TrackableTest, FactorsMultiply) {
  StackedFloatDictionary speed;
  std::vector<float> told;
  speed.OnValueChanged.Add([&](float value) { told.push_back(value); });
  speed.Set("Shoes", 2);
  speed.Set("Mud", 0.5f);
  speed.Set("Mud", 0.5f);
  speed.Set("Shoes", 2);
  speed.Remove("Shoes");
  // The value is the product of all factors: 2, then 2 * 0.5 = 1, then 0.5 once the shoes are
  // gone. Setting a factor to what it already is tells nothing.
  EXPECT_EQ(told, (std::vector<float>{2, 1, 0.5f}));
  EXPECT_EQ(speed.Value(), 0.5f);
}

TEST_F(TrackableTest, DictionaryTellsWhatHappened) {
  ObservableDictionary<Text, int> scores;
  std::string told;
  scores.CollectionChanged.Add([&](auto*, const auto& change) {
    // The kind serves as an index: 0 for an added item, 1 for a removed one, 2 for a replaced one
    // and 3 for a clearing.
    told += "+-=0"[int(change.kind)];
    if (change.oldItem) told += std::to_string(change.oldItem->value);
    if (change.newItem) told += std::to_string(change.newItem->value);
  });
  scores.PropertyChanged.Add([&](auto*, const Text& name) { told += name.Str()[0]; });
  EXPECT_TRUE(scores.Add("Ann", 1));
  EXPECT_FALSE(scores.Add("Ann", 2));
  scores.Set("Ann", 3);
  EXPECT_FALSE(scores.Remove("Bob"));
  EXPECT_TRUE(scores.Remove("Ann"));
  scores.Clear();
  // Each change is followed by the first letters of the properties that changed. Replacing 1 by 3
  // gives "=13V" without C and K, since neither the number of entries nor the keys change. The
  // refused Add and the Remove of an unknown key leave no trace.
  EXPECT_EQ(told, "+1CKV=13V-3CKV0CKV");
}

}  // namespace
}  // namespace game
