/*
 * Checks the containers that hold a value and tell listeners about updates, and those that also
 * keep it in the preferences. A story records the calls, and Take hands it over and empties it, so
 * each check starts afresh.
 */
#include "online/data/PersistentDataContainer.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct DataContainerTest : TestWorld {
  std::string story;

  // Attaches both kinds of listener, one that gets the value and one that gets nothing.
  template <class T>
  void Watch(DataContainer<T>& container, bool raiseIfHasValue = false) {
    container.AddListener(Callback<T>([&](const T& value) { story += "v" + EnumText(value) + " "; }), raiseIfHasValue);
    container.AddListener(Callback<>([&] { story += "u "; }), raiseIfHasValue);
  }
  std::string Take() { return std::exchange(story, ""); }
};

TEST_F(DataContainerTest, ValueIsWhatDiffersFromTheDefault) {
  DataContainer<int> coins;
  Watch(coins, true);
  EXPECT_EQ(Take(), "");
  // Setting the default still calls the listeners, though the container then counts as having no
  // value.
  coins.UpdateValue(0);
  EXPECT_FALSE(coins.HasValue());
  EXPECT_EQ(Take(), "v0 u ");
  coins.UpdateValue(30);
  coins.UpdateValue(30);
  EXPECT_TRUE(coins.HasValue());
  EXPECT_EQ(Take(), "v30 u v30 u ");
  // Unlike UpdateValue, this tells nobody when the value is the same, and it isn't counted: the
  // three updates are 0, 30 and 30.
  EXPECT_FALSE(coins.TryUpdateValue(30));
  EXPECT_EQ(Take(), "");
  EXPECT_EQ(coins.UpdateCount, 3u);
  coins.ClearListeners();
  Watch(coins, true);
  EXPECT_EQ(Take(), "v30 u ");

  coins.Destroy();
  EXPECT_EQ(coins, 0);
  EXPECT_FALSE(coins.HasValue());
  coins.UpdateValue(1);
  EXPECT_EQ(Take(), "") << "nobody listens any more";

  DataContainer<List<int>> list;
  list.UpdateValue(List<int>::Empty());
  EXPECT_TRUE(list.HasValue()) << "an empty list is there";
}

TEST_F(DataContainerTest, AListenersFaultSilencesNobodyElse) {
  DataContainer<int> coins;
  // Attached first, so its exception comes before the others have had their turn.
  coins.AddListener(Callback<int>([](int) { throw InvalidOperation("No."); }), true);
  Watch(coins);
  ExpectLine("No.");
  coins.UpdateValue(5);
  EXPECT_EQ(Take(), "v5 u ");
  EXPECT_EQ(coins, 5);
  ExpectLine("Never.");
  // The container has a value, so the listener is called while being added; its exception is
  // logged and doesn't reach the caller.
  coins.AddListener(Callback<>([] { throw InvalidOperation("Never."); }), true);
}

TEST_F(DataContainerTest, PreferencesKeepEachChange) {
  using Numbers = PlayerPrefsDataContainer<List<int64_t>>;
  const List<int64_t> none = List<int64_t>::Empty();
  {
    Numbers tokens("tokens", none, true);
    tokens.UpdateValue({7, 8});
    // Changing the list in place goes unnoticed until RaiseOnUpdated, which also saves it.
    tokens.Value.Add(9);
    tokens.RaiseOnUpdated();
    EXPECT_EQ(Preferences::GetText("tokens"), "[7,8,9]") << "before any orderly end";
  }
  // With false, nothing is read until Load is called.
  Numbers again("tokens", none, false);
  again.AddListener(Callback<>([&] { story += "u "; }), false);
  EXPECT_TRUE(again.Value.IsAbsent());
  EXPECT_EQ(again.Load(), (List<int64_t>{7, 8, 9}));
  EXPECT_EQ(Take(), "u ");

  Preferences::SetText("tokens", "[7, eight]");
  ExpectLine("tokens");
  EXPECT_EQ(again.Load(), none);
  EXPECT_EQ(Preferences::GetText("tokens"), "[7, eight]") << "until it is saved";
  // Destroy writes the default, which replaces the unreadable text.
  again.Destroy();
  EXPECT_EQ(Preferences::GetText("tokens"), "[]");

  SecurePrefsDataContainer<Text> secret("secret", "", true);
  secret.UpdateValue("swordfish");
  EXPECT_FALSE(Preferences::GetText("secret").Contains("swordfish"));
  EXPECT_EQ(SecurePrefsDataContainer<Text>("secret", "", true).Value, "swordfish");
}

}  // namespace
}  // namespace game
