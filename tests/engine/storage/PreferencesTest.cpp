#include "engine/storage/Preferences.h"

#include "engine/SmallWorld.h"
#include "engine/storage/Files.h"

namespace engine {
namespace {

class PreferencesTest : public testing::Test {
 protected:
  ~PreferencesTest() override { std::filesystem::remove_all(data); }

  std::string OnDisk() {
    return std::filesystem::exists(data / "preferences.json") ? Files::ReadText(data / "preferences.json").Str() : "";
  }

  Files::Path data = std::filesystem::temp_directory_path() / ("preferences-" + std::to_string(getpid()));
  WorldSettings settings{.data = data, .driven = true};
};

TEST_F(PreferencesTest, OutliveTheWorld) {
  const Text odd = "\"quoted\"\n\x01 Ünï \\ 😀";
  {
    SmallWorld world(settings);
    Preferences::SetInt("int", INT32_MIN);
    Preferences::SetInt("one", 1);
    Preferences::SetFloat("float", 0.08f);
    Preferences::SetFloat("whole", 1);
    Preferences::SetFloat("tiny", 1.4e-45f);
    Preferences::SetText(odd, odd);
    Preferences::SetText("empty", "");
    Preferences::SetText("number", "1");
    Preferences::SetText("gone", "x");
    Preferences::SetText("gone", nullptr);
  }
  SmallWorld world(settings);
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
  SmallWorld world(settings);
  Preferences::SetInt("a", 1);
  world.Frame();
  EXPECT_EQ(OnDisk(), "");
  world.Run(0.9);
  EXPECT_EQ(OnDisk(), R"({"a":1})");
  struct {
    const char* what;
    std::function<void()> act;
  } cases[] = {
      {"save", [] { Preferences::Save(); }},
      {"pause", [] { App::OnPaused->Raise(true); }},
      {"quit", [] { App::OnQuitting->Raise(); }},
  };
  for (auto& [what, act] : cases) {
    Preferences::DeleteAll();
    Preferences::SetText("a", what);
    act();
    EXPECT_EQ(OnDisk(), "{\"a\":\"" + std::string(what) + "\"}");
  }
}

TEST_F(PreferencesTest, StartAnewWhenDamaged) {
  std::filesystem::create_directory(data);
  for (std::string damaged : {"", "{\"a\":1", "[1]"}) {
    SmallWorld world(settings);
    Files::WriteText("preferences.json", damaged);
    std::vector<Text> lines;
    Log::OnLine->Add([&](const Text& line, const Text&, Log::Kind) { lines.push_back(line); });
    EXPECT_EQ(Preferences::GetInt("a", 5), 5);
    EXPECT_EQ(lines.size(), 1u) << damaged;
    EXPECT_EQ(Files::ReadText("preferences.damaged.json"), damaged);
    Preferences::SetInt("a", 2);
  }
  SmallWorld world(settings);
  EXPECT_EQ(Preferences::GetInt("a"), 2);
}

TEST(Preferences, AreApartInEachWorld) {
  SmallWorld one;
  Preferences::SetInt("a", 1);
  {
    SmallWorld two;
    EXPECT_FALSE(Preferences::Has("a"));
  }
  EXPECT_EQ(Preferences::GetInt("a"), 1);
}

}  // namespace
}  // namespace engine
