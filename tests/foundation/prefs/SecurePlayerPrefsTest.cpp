/*
 * Checks preferences and history files that are stored enciphered, and the password pair in
 * cipher.json they depend on. Values are enciphered on the way into the store and deciphered on
 * the way out; text that was never enciphered is logged and taken as it stands. The tests start
 * further games on the same device to see what the files on disk alone bring back.
 */
#include "foundation/prefs/SecurePlayerPrefs.h"

#include "engine/world/Workers.h"
#include "foundation/Restart.h"
#include "foundation/prefs/JsonFileStorage.h"
#include "foundation/prefs/PersistentSecureObject.h"

namespace game {
namespace {

struct SecurePlayerPrefsTest : Restart {
  using Prefs = SecurePlayerPrefs;
};

TEST_F(SecurePlayerPrefsTest, ValuesOutliveTheGameUnreadable) {
  const PersistentSecureObject<List<Text>> skins{"skins", List<Text>::Empty()};
  std::string onDisk;
  {
    Game game(device);
    EXPECT_EQ(Prefs::GetString("hero", "[]"), "[]");
    EXPECT_EQ(Prefs::GetInt("ads", 7), 7);
    Prefs::SetString("hero", "h_räuber");
    Prefs::SetInt("ads", INT32_MIN);
    Prefs::SetFloat("ping", 0.1234567f);
    Prefs::SetBool("seen", true);
    skins.SetValue({"s_pirate"});
    // Writes the file now, so it can be read while the game is still running.
    Preferences::Save();
    onDisk = Files::ReadText("preferences.json").Str();
  }
  // Keys stay readable in the file; only the values are enciphered.
  EXPECT_NE(onDisk.find("\"hero\""), std::string::npos);
  for (const char* secret : {"r\u00e4uber", "0.12", "pirate"}) EXPECT_EQ(onDisk.find(secret), std::string::npos);

  Game game(device);
  EXPECT_EQ(Prefs::GetString("hero"), "h_räuber");
  EXPECT_EQ(Prefs::GetInt("ads"), INT32_MIN);
  EXPECT_FLOAT_EQ(Prefs::GetFloat("ping"), 0.1234567f);
  EXPECT_TRUE(Prefs::GetBool("seen"));
  EXPECT_EQ(skins.Value(), List<Text>{"s_pirate"});
  skins.SetValue(List<Text>::Empty());
  EXPECT_FALSE(Prefs::HasKey("skins"));
  // A stored 2 does not count as true, although SetBool(true) above reads back as true.
  Prefs::SetInt("seen", 2);
  EXPECT_FALSE(Prefs::GetBool("seen"));
}

TEST_F(SecurePlayerPrefsTest, EachInstallationHasItsOwnPassword) {
  Text first;
  {
    Game game(device);
    first = Prefs::Encrypt("abc");
    // Equal text gives equal cipher text as long as the pair stays the same.
    EXPECT_EQ(Prefs::Encrypt("abc"), first);
    // The running game has its pair in memory already; the next one finds no file, makes a new
    // pair and so enciphers the same text differently.
    std::filesystem::remove(Files::DataFolder() / "cipher.json");
  }
  {
    Game game(device);
    EXPECT_NE(Prefs::Encrypt("abc"), first);
    Files::WriteText("cipher.json", R"({"PASSWORD":"0123456789abcdef","IV":"fedcba9876543210"})");
  }
  {
    Game game(device);  // an installation that brings its old pair along
    // Pins the cipher itself: if the result for a given pair changed, values stored earlier could
    // no longer be read.
    EXPECT_EQ(Prefs::Encrypt("abc"), "4NM5FZo67d4LJRWDewXMnQ==");
    // Enciphering on a worker must give the same text as on the main thread; Frame() brings the
    // answer back to the second function.
    Workers::Run(
        nullptr, [] { return Prefs::Encrypt("abc"); },
        [](const std::optional<Text>& text) { EXPECT_EQ(*text, Prefs::Encrypt("abc")); });
    game.Frame();
  }
}

TEST_F(SecurePlayerPrefsTest, ADamagedPasswordIsReplacedAndWhatItHidReadsAsTheDefault) {
  {
    Game game(device);
    Prefs::SetString("hero", "h_wolf");
  }
  // Three kinds of damage: an empty file, JSON that breaks off, and whole JSON whose password is
  // too short.
  for (const char* damaged : {"", "{\"PASSWORD\":\"0123", R"({"PASSWORD":"short","IV":"fedcba9876543210"})"}) {
    Game game(device);
    // The pair is read at its first use, so a file written after the game has started still
    // counts.
    Files::WriteText("cipher.json", damaged);
    // Only the two files that are no whole JSON log this line; the short password is replaced
    // without it.
    if (damaged[0] != '{' || !std::strchr(damaged, '}')) game.ExpectLine("the password of this installation");
    // The value was enciphered under the lost password, so each round logs both lines and falls
    // back to the default.
    game.ExpectLine("can't be read any more"), game.ExpectLine("Not enciphered");
    EXPECT_EQ(Prefs::GetString("hero", "h_panda"), "h_panda");
    // A new pair is in use already: the text must not come out unenciphered.
    EXPECT_NE(Prefs::Encrypt("abc"), "abc");
  }
  // Damaged files are set aside under running numbers, so the third round leaves number 3.
  EXPECT_EQ(std::filesystem::exists(device.data / "cipher.damaged-3.json"), true);
  Game game(device);
  Prefs::SetString("hero", "h_bear");
  EXPECT_EQ(Prefs::GetString("hero", "h_panda"), "h_bear");
}

TEST_F(SecurePlayerPrefsTest, ReadsWhatOthersStored) {
  Game game(device);
  EXPECT_EQ(Prefs::Encrypt(""), "");
  EXPECT_EQ(Prefs::Encrypt(nullptr), nullptr);
  Text plain = "a", secret;
  do secret = Prefs::Encrypt(plain += "?");  // until a plus sign comes up
  while (!secret.Contains("+"));
  // Plus signs may have turned into spaces on the way; Decrypt turns them back before it reads the
  // text.
  EXPECT_EQ(Prefs::Decrypt(secret.Replace("+", " ")), plain);

  // What can't be deciphered comes back after that exchange, hence "two+words". "QUJD" is
  // well-formed Base64 and still returned as it is.
  for (auto [stored, read] : {std::pair("hello", "hello"), {"two words", "two+words"}, {"QUJD", "QUJD"}}) {
    game.ExpectLine("Not enciphered");
    EXPECT_EQ(Prefs::Decrypt(stored), read);
  }
  Preferences::SetText("plain", "12");
  game.ExpectLine("Not enciphered");
  EXPECT_EQ(Prefs::GetInt("plain"), 12);
  Prefs::SetString("plain", "a dozen");
  game.ExpectLine("no such number");
  // The text deciphers well but is no number, so the default counts.
  EXPECT_EQ(Prefs::GetInt("plain", 7), 7);
  // Blanks around the number, a leading plus, an exponent and a decimal point are all accepted.
  for (const char* number : {" 2.5e3 ", "+2500", "2500.0"}) {
    Prefs::SetString("plain", number);
    EXPECT_EQ(Prefs::GetFloat("plain"), 2500) << number;
  }
}

TEST_F(SecurePlayerPrefsTest, HistoryFilesOutliveTheGame) {
  using Days = List<int>;
  {
    Game game(device);
    JsonFileStorage<Days> days{"history/days.ejs", true, {1}};
    // There is no file yet, so Load() says no and the starting value stays.
    EXPECT_FALSE(days.Load());
    // Takes the value as it is now; the 2 added afterwards does not reach the file, and the write
    // is done by the time the game has ended.
    days.SaveAsync();
    days.Value.Add(2);  // too late
  }
  // "[1]" fits into one cipher block of 16 bytes, which makes 24 characters of Base64.
  EXPECT_EQ(Files::ReadText(device.data / "history/days.ejs").Size(), 24);

  Game game(device);
  JsonFileStorage<Days> days{"history/days.ejs", true, {}};
  int answers = 0;
  days.LoadAsync([&] { ++answers; });
  game.Frame();
  EXPECT_EQ(answers, 1);
  EXPECT_EQ(days.Value, Days{1});
  JsonFileStorage<Days> copy{"history/days.json", false, {4}};
  EXPECT_TRUE(copy.Save());
  EXPECT_EQ(Files::ReadText("history/days.json"), "[4]");

  Files::WriteText("history/days.ejs", "[5,6]");
  // A file in plain JSON is logged but loads all the same, even where enciphered text is wanted.
  game.ExpectLine("Not enciphered");
  EXPECT_TRUE(days.Load());
  Files::WriteText("history/days.ejs", "damaged!");
  game.ExpectLine("Not enciphered");
  game.ExpectLine("(in loading history/days.ejs)");
  // The callback comes after a failed load as well, and the value keeps the 5 and 6 loaded before.
  days.LoadAsync([&] { ++answers; });
  game.Frame();
  EXPECT_EQ(answers, 2);
  EXPECT_EQ(days.Value, (Days{5, 6}));
  Files::WriteText("history/days.ejs", "");
  // An empty file counts as nothing to load and logs no line.
  EXPECT_FALSE(days.Load());

  // A folder in the place of the file makes the save fail.
  std::filesystem::create_directory(Files::DataFolder() / "folder");
  game.ExpectLine("(in saving folder)");
  EXPECT_FALSE((JsonFileStorage<Days>{"folder", false, {}}).Save());
}

}  // namespace
}  // namespace game
