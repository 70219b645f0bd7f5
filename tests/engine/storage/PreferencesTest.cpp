/*
 * Follows preferences from the setters to preferences.json and back. Values change in memory
 * first; a worker writes them after a frame or so, while saving, pausing or closing the world
 * writes them at once. The first access in a world reads the file, which is why tests can still
 * damage or lock it after or before opening one. Most of the tests close one world and open
 * another on the same folder, as a game does that starts again.
 */
#include "engine/storage/Preferences.h"

#include "engine/storage/Files.h"
#include "engine/world/App.h"
#include "engine/world/Breakdown.h"
#include "engine/world/Workers.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

// Data outlives the worlds here, since the folder is given in the settings and removed by the
// fixture.
class PreferencesTest : public testing::Test {
 protected:
  ~PreferencesTest() override { std::filesystem::remove_all(data); }

  // Gives the raw text, so that tests see what was written and not what is held in memory. A
  // missing file reads as empty text.
  std::string OnDisk() {
    return std::filesystem::exists(data / "preferences.json") ? Files::ReadText(data / "preferences.json").Str() : "";
  }

  // The process number keeps test runs that go on at the same time apart. It stands before the
  // settings because their initializer copies it.
  Files::Path data = std::filesystem::temp_directory_path() / ("preferences-" + std::to_string(getpid()));
  WorldSettings settings{.data = data, .driven = true};
};

TEST_F(PreferencesTest, OutliveTheWorld) {
  const Text odd = "\"quoted\"\n\x01 Ünï \\ 😀";
  {
    // Nothing is saved by hand in this block: closing the world has to write it all.
    World world(settings);
    Preferences::SetInt("int", INT32_MIN);
    Preferences::SetInt("one", 1);
    Preferences::SetFloat("float", 0.08f);
    Preferences::SetFloat("whole", 1);
    // The smallest float above zero, which is lost if numbers are written with too few digits.
    Preferences::SetFloat("tiny", 1.4e-45f);
    Preferences::SetText(odd, odd);
    Preferences::SetText("empty", "");
    Preferences::SetText("number", "1");
    Preferences::SetText("gone", "x");
    // Setting null removes the key, unlike the empty text above, which is kept as a value.
    Preferences::SetText("gone", nullptr);
  }
  World world(settings);
  EXPECT_EQ(Preferences::GetInt("int"), INT32_MIN);
  EXPECT_EQ(Preferences::GetInt("one"), 1);
  EXPECT_EQ(Preferences::GetFloat("float"), 0.08f);
  EXPECT_EQ(Preferences::GetFloat("whole"), 1);
  EXPECT_EQ(Preferences::GetFloat("tiny"), 1.4e-45f);
  EXPECT_EQ(Preferences::GetText(odd), odd);
  EXPECT_EQ(Preferences::GetText("empty", "other"), "");
  EXPECT_EQ(Preferences::GetText("number"), "1");
  EXPECT_FALSE(Preferences::Has("gone"));
  // Another kind is as good as nothing.
  EXPECT_EQ(Preferences::GetInt("whole", 7), 7);
  // Kinds are not converted, though the text would parse as 1. The caller's default comes back
  // instead.
  EXPECT_EQ(Preferences::GetInt("number", 7), 7);
  EXPECT_EQ(Preferences::GetFloat("one", 7), 7);
  EXPECT_EQ(Preferences::GetText("one", "7"), "7");
  EXPECT_TRUE(Preferences::Has("one"));
  Preferences::Delete("one");
  EXPECT_FALSE(Preferences::Has("one"));
  Preferences::DeleteAll();
  EXPECT_FALSE(Preferences::Has("int"));
}

TEST_F(PreferencesTest, ReachTheDiskInTime) {
  World world(settings);
  Preferences::SetInt("a", 1);
  // Setting alone writes nothing yet.
  EXPECT_EQ(OnDisk(), "");
  world.Run(0.04);  // a worker writes it
  EXPECT_EQ(OnDisk(), R"({"a":1})");
  Preferences::SetInt("a", 2);
  Preferences::Save();
  EXPECT_EQ(OnDisk(), R"({"a":2})");
  // Whoever can't wait is never undone by a worker that comes late.
  Preferences::SetInt("a", 3);
  // The frame hands the value 3 to a worker. Save then writes 4 from this thread, perhaps before
  // that worker is done, and the older value must not land on top of it.
  world.Frame();
  Preferences::SetInt("a", 4);
  Preferences::Save();
  Workers::WaitForShortJobs();
  EXPECT_EQ(OnDisk(), R"({"a":4})");
  Preferences::DeleteAll();
  // A paused game may be ended without notice, so pausing writes without waiting for a worker.
  world.SetPaused(true);
  EXPECT_EQ(OnDisk(), "{}");
}

TEST_F(PreferencesTest, StartAnewWhenDamaged) {
  std::filesystem::create_directory(data);
  for (auto [damaged, aside] : {std::pair("", "preferences.damaged.json"),
                                {"{\"a\":1", "preferences.damaged-2.json"},
                                {"[1]", "preferences.damaged-3.json"}}) {
    World world(settings);
    // This works after the world is open because the file is not read before the first access,
    // which is GetInt below.
    Files::WriteText("preferences.json", damaged);
    std::vector<std::string> lines;
    TestWorld::LogWatch watch(lines);
    watch.Expect("can't be read");
    EXPECT_EQ(Preferences::GetInt("a", 5), 5);
    EXPECT_EQ(Files::ReadText(aside), damaged);
    // Closing the world writes a good file again, so the next round has to damage it anew and its
    // copy gets the next number.
    Preferences::SetInt("a", 2);
  }
  World world(settings);
  EXPECT_EQ(Preferences::GetInt("a"), 2);
}

// As when the disk is full: the player makes room, and the game starts once more.
TEST_F(PreferencesTest, GoOnWithWhatTheDeviceRefusedToKeep) {
  Text unsaved;
  {
    World world(settings);
    Preferences::SetInt("a", 1);
    Preferences::Save();
    EXPECT_TRUE(Preferences::Unsaved().IsAbsent());
    std::filesystem::remove(data / "preferences.json");
    // A folder that isn't empty can't be replaced by a file, so the write fails even for root.
    std::filesystem::create_directories(data / "preferences.json/in the way");
    std::vector<std::string> lines;
    TestWorld::LogWatch watch(lines);
    watch.Expect("preferences.json");
    Preferences::SetText("won", "a match");
    // Closing tries to write and fails. What could not be kept is then handed out as text, to be
    // carried into the next world.
    world.Close();
    unsaved = Preferences::Unsaved();
  }
  std::filesystem::remove_all(data / "preferences.json");
  World world(settings);
  // Brings back "a" as well as "won", so the text holds the whole state and not just the last
  // change.
  Preferences::GoOnWith(unsaved);
  EXPECT_EQ(Preferences::GetInt("a"), 1);
  EXPECT_EQ(Preferences::GetText("won"), "a match");
  world.Run(0.04);
  EXPECT_EQ(OnDisk(), R"({"a":1,"won":"a match"})");
  EXPECT_TRUE(Preferences::Unsaved().IsAbsent());
}

// One start by another user is enough. Root may read them all the same.
TEST_F(PreferencesTest, StayWhereTheGameMayNotReadThem) {
  if (geteuid() == 0 && seteuid(65534) != 0) GTEST_SKIP();
  // Gives the rights back before the fixture's destructor removes the folder, as locals are
  // destroyed first.
  struct Back {
    ~Back() { EXPECT_EQ(seteuid(getuid()), 0); }
  } back;
  std::filesystem::create_directory(data);
  {
    World world(settings);
    Preferences::SetInt("a", 1);
  }
  std::filesystem::permissions(data / "preferences.json", std::filesystem::perms::none);
  {
    World world(settings);
    EXPECT_EQ(Preferences::GetInt("a"), 0);
    EXPECT_EQ(Breakdown::Current->trouble, DeviceTrouble::NoAccess);
    // This value must be dropped: writing it would replace a file whose content nobody could read.
    // The old one is still there at the end.
    Preferences::SetInt("a", 2);
  }
  std::filesystem::permissions(data / "preferences.json", std::filesystem::perms::owner_all);
  EXPECT_EQ(OnDisk(), R"({"a":1})");
}

TEST_F(PreferencesTest, EndAGameWhoseFolderIsGone) {
  World world(settings);
  Preferences::SetInt("a", 1);
  // The first write succeeds, so the end of the game below comes from the missing folder and
  // nothing else.
  world.Run(0.04);
  EXPECT_FALSE(App::IsQuitting());
  std::filesystem::remove_all(data);
  Preferences::SetInt("a", 2);
  world.Run(0.04);
  EXPECT_TRUE(App::IsQuitting());
  EXPECT_EQ(Breakdown::Current->trouble, DeviceTrouble::NoFolder);
  EXPECT_TRUE(Breakdown::Current->reason.Contains("preferences.json"));
}

TEST(Preferences, AreApartInEachWorld) {
  World one(TestWorld::Settings());
  Preferences::SetInt("a", 1);
  {
    // The inner world is the current one until the block ends; then the outer one is again, with
    // its own values.
    World two(TestWorld::Settings());
    EXPECT_FALSE(Preferences::Has("a"));
  }
  EXPECT_EQ(Preferences::GetInt("a"), 1);
}

}  // namespace
}  // namespace engine
