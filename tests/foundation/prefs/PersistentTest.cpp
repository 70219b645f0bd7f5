/*
 * Checks values kept in the preferences, their expiry and what can be carried over a wipe. A
 * persistent value holds a key and a default, and reads or writes the store of the game that is
 * running, so one object serves several games. Two Game objects made one after the other on the
 * same device stand for a restart; the inner block ends the first before the second begins.
 */
#include "engine/world/Clock.h"
#include "foundation/Restart.h"
#include "foundation/prefs/PersistentObject.h"
#include "foundation/prefs/PersistentValue.h"
#include "foundation/prefs/PlayerPrefsExtension.h"
#include "foundation/time/Time.h"

namespace game {
namespace {

struct Bait {
  DESCRIBED(Bait)
  FIELD(name, Text);
  FIELD(weight, float) = 2;
};
REGISTER(Bait);

struct PersistentTest : Restart {};

TEST_F(PersistentTest, ValuesOutliveTheGame) {
  // These can be const because SetValue changes the store and not the object.
  const PersistentBool flag{"flag"};
  const PersistentInt count{"count", 3};
  const PersistentLong stamp{"stamp", -1};
  const PersistentFloat volume{"volume", 0.5f};
  const PersistentDouble ratio{"ratio", 0.25};
  const PersistentString name{"name"};
  const PersistentObject<List<Bait>> baits{"baits", List<Bait>::Empty()};
  {
    Game game(device);
    EXPECT_FALSE(flag);
    EXPECT_EQ(count, 3);
    EXPECT_EQ(stamp, -1);
    EXPECT_EQ(volume, 0.5f);
    EXPECT_EQ(ratio, 0.25);
    // A string declared without a default reads as null, not as empty.
    EXPECT_EQ(name.Value(), nullptr);
    EXPECT_EQ(baits.Value().Count(), 0);
    flag.SetValue(true);
    // Reads the default 3, as nothing is stored yet, and stores 4.
    count.SetValue(count + 1);
    stamp.SetValue(INT64_MIN);
    volume.SetValue(0.1f);
    // Far beyond the range of a float, so it comes back only if it is kept as a double.
    ratio.SetValue(-1.25e300);
    name.SetValue("Zoë");
    Bait worm;
    worm.name = "worm";
    baits.SetValue({worm});
  }
  Game game(device);
  EXPECT_TRUE(flag);
  EXPECT_EQ(count, 4);
  EXPECT_EQ(stamp, INT64_MIN);
  EXPECT_EQ(volume, 0.1f);
  EXPECT_EQ(ratio, -1.25e300);
  EXPECT_EQ(name.Value(), "Zoë");
  // Objects are stored as JSON text, with fields left at their defaults written out too.
  EXPECT_EQ(Preferences::GetText("baits"), R"([{"name":"worm","weight":2.0}])");
  EXPECT_EQ(baits.Value().First().name, "worm");

  baits.SetValue(List<Bait>::Empty());
  // Storing an empty list takes the key away instead of writing "[]".
  EXPECT_FALSE(Preferences::Has("baits"));
  Preferences::SetText("baits", "[{\"weight\":\"much\"}]");
  // Stored text that does not fit the type logs a line and reads as the default.
  game.ExpectLine("wanted a number");
  EXPECT_EQ(baits.Value().Count(), 0);
  // The flag is kept as an integer: 5 reads as true but -1 as false, so being other than zero is
  // not enough.
  Preferences::SetInt("flag", 5);
  EXPECT_TRUE(flag);
  Preferences::SetInt("flag", -1);
  EXPECT_FALSE(flag);
  Preferences::SetText("stamp", "12th");
  // Text that only starts with a number is refused whole: the default -1 comes back, not 12.
  EXPECT_EQ(stamp, -1);
}

TEST_F(PersistentTest, ValuesExpireAtTheNextStart) {
  constexpr int64_t kStart = 1'600'000'000'000;  // before the next game's
  {
    Game game(device);
    Clock::SetUtc(kStart);
    for (const char* key : {"short", "long", "kept", "past"}) Preferences::SetInt(key, 1);
    PlayerPrefsExtension::SetKeyTTL("short", kStart + 1000);
    PlayerPrefsExtension::SetKeyTTL("long", kStart + 2000);
    PlayerPrefsExtension::SetKeyTTL("kept", kStart + 1000);
    // A time of 0 lifts the expiry set just before, so this key lives through the restart below.
    PlayerPrefsExtension::SetKeyTTL("kept", 0);
    PlayerPrefsExtension::SetKeyTTL("past", kStart - 1);
    // A time that has already passed removes the value at once.
    EXPECT_FALSE(Preferences::Has("past"));
    game.ExpectLine("The prefs key typo is not found");
    PlayerPrefsExtension::SetKeyTTL("typo", kStart);
    game.ExpectLine("TTL Key is null or empty");
    PlayerPrefsExtension::RemoveKeyTTL("");
    Clock::SetUtc(kStart + 5000);
    // Passing the time removes nothing by itself; that takes RemoveExpiredKeys() or the next
    // start.
    EXPECT_TRUE(Preferences::Has("short"));
    // Set back to exactly the expiry of "long", which therefore stays, while "short" is 1000 ms
    // overdue.
    Clock::SetUtc(kStart + 2000);
    EXPECT_EQ(PlayerPrefsExtension::RemoveExpiredKeys(), List<Text>{"short"}) << "the last moment still counts";
    EXPECT_EQ(Preferences::GetText("keys_ttl"), R"({"long":1600000002000})");
  }
  Game game(device);
  EXPECT_FALSE(Preferences::Has("long"));
  // The start removes "long", and the table of expiry times goes with its last entry.
  EXPECT_FALSE(Preferences::Has("keys_ttl"));
  EXPECT_TRUE(Preferences::Has("kept"));
}

TEST_F(PersistentTest, ListenersCarryValuesOverAWipe) {
  Game game(device);
  const PersistentString link{"link"};
  Text kept;
  link.SetValue("invitation");
  Preferences::SetInt("wins", 1);
  // Both listeners run within DeleteAll(): the first reads the link while it is still stored, the
  // second puts it back. "wins" has nobody to carry it and is lost.
  PlayerPrefsExtension::OnBeforeDeletePrefs->Add([&] { kept = link; });
  PlayerPrefsExtension::OnAfterDeletePrefs->Add([&] { link.SetValue(kept); });
  PlayerPrefsExtension::DeleteAll();
  EXPECT_EQ(link.Value(), "invitation");
  EXPECT_FALSE(Preferences::Has("wins"));
}

}  // namespace
}  // namespace game
