/*
 * Checks in which folder the game keeps its data and what a start takes along from the folders
 * that are there: the device's id and key, preferences and owed rewards. DataFoldersTest lays out
 * files, starts the program without a display, so that it ends soon, and reads what the folders
 * hold then. HostTest adds backends and self-playing games as processes, and compares the player
 * ids that their logs tell across addresses, folders and restarts.
 */
#include <sys/wait.h>

#include <fstream>
#include <thread>

#include "app/Programs.h"
#include "backend/local/store/Database.h"
#include "backend/local/store/LocalUsers.h"
#include "engine/base/Json.h"
#include "engine/storage/FileLock.h"
#include "support/TestWorld.h"

namespace game {
namespace {

using Path = Files::Path;
using Real = std::chrono::steady_clock;

const Text kOne = "0123456789abcdef0123456789abcdef", kOther = "fedcba9876543210fedcba9876543210",
           kKey = "00112233445566778899aabbccddeeff";

// Programs that find their folders by themselves, as on a player's device.
struct DataFoldersTest : TestWorld {
  // Where XDG_DATA_HOME=. leads once Start has changed into the test's data folder.
  static Path Home() { return Files::DataFolder() / "brawl"; }

  // Goes as far as a game gets without a display.
  static int Start(const std::string& flags, const std::string& environment = "XDG_DATA_HOME=.") {
    // The cd makes relative values of XDG_DATA_HOME and HOME count from the test's folder. The
    // program's own path has to be absolute for the same reason. Each start overwrites the log.
    Text command = Format(
        "cd '{0}' && env -u DISPLAY -u WAYLAND_DISPLAY -u SDL_VIDEODRIVER {1} "
        "ASAN_OPTIONS=detect_leaks=0 '{2}' {3} >log 2>&1",
        Files::DataFolder().string(), environment, std::filesystem::absolute(GameProgram()).string(), flags);
    return WEXITSTATUS(std::system(command.c_str()));
  }

  // Each is younger than the one before.
  void Write(const Path& file, const Text& text) {
    std::filesystem::create_directories((Home() / file).parent_path());
    Files::WriteText(Home() / file, text);
    // Stamped after the writing, which would set the present time. The first file becomes 999
    // hours old, the next 998, so their order is clear even if they are written within the same
    // instant.
    last_write_time(Home() / file, std::filesystem::file_time_type::clock::now() - std::chrono::hours(--m_Age));
  }
  // "nothing" tells an absent file from an empty one, which gives an empty text.
  static Text Read(const Path& file) {
    return exists(Home() / file) ? Files::ReadText(Home() / file) : Text("nothing");
  }
  static Text Preference(const char* folder, const char* key) {
    return ParseJson(Read(Path(folder) / "preferences.json"))[key].ToText("nothing");
  }

 private:
  int m_Age = 1000;
};

TEST_F(DataFoldersTest, AllAreOneDeviceAndNoneLosesItsOwn) {
  Write("at/first_1/device_id", kOne);
  Write("at/first_1/device_key", kKey);
  Write("at/first_1/preferences.json", "{}");
  // A port that is too high, a host that would lead out of the folder as a path, and an unknown
  // flag beside a good address: code 2 comes before a folder is made.
  EXPECT_EQ(Start("-endpoint x:70000"), 2);
  EXPECT_EQ(Start("-endpoint ../../x:7000"), 2);
  EXPECT_EQ(Start("-endpoint x:7000 -fast"), 2);
  EXPECT_FALSE(exists(Home() / "at/x_7000")) << "nothing has started";

  // Code 1 is the end for want of a display. By then the start has set up its folder, with the id
  // and key from at/first_1.
  EXPECT_EQ(Start(""), 1);
  EXPECT_EQ(Start("-endpoint x:7000"), 1);
  for (const char* folder : {".", "at/x_7000"}) {
    EXPECT_EQ(Read(Path(folder) / "device_id"), kOne);
    EXPECT_EQ(Read(Path(folder) / "device_key"), kKey);
    EXPECT_EQ(status(Home() / folder / "device_key").permissions(), std::filesystem::perms(0600));
  }

  // The id is still there, so the folder isn't a new one and gets no second key from at/first_1.
  std::filesystem::remove(Home() / "device_key");
  Start("");
  EXPECT_EQ(Read("device_key"), "nothing") << "it has a copy";

  // Here the id is empty as well, so the folder counts as new and takes both again.
  for (const char* file : {"device_id", "device_key", "device_key_copy", "preferences.json"}) Write(file, "");
  Start("");
  EXPECT_EQ(Read("device_id"), kOne) << "a damaged file is none";
  EXPECT_EQ(Read("device_key"), kKey);

  // An id of its own stays, and the key that belongs to kOne must not end up beside it.
  Write("at/old_1/device_id", kOther);
  EXPECT_EQ(Start("-endpoint old:1"), 1);
  EXPECT_EQ(Read("at/old_1/device_id"), kOther);
  EXPECT_EQ(Read("at/old_1/device_key"), "nothing") << "it belongs to the other id";
}

TEST_F(DataFoldersTest, ANewAddressGoesOnAndWhatIsOwedStandsInOneFolder) {
  // The owed rewards are JSON as a text inside the JSON, so they can be compared as plain text
  // after reading.
  auto preferences = [](const char* player, const char* language, const char* owed) {
    return ToJson(Value::Object{{"player_id", player}, {"language", language}, {"owed_rewards", owed}});
  };
  constexpr const char *kOfAnn = R"([{"playerId":"ANN","request":1}])", *kOfBob = R"([{"playerId":"BOB","request":2}])";
  // By age ME is the oldest and BOB the youngest, which matters for whom a new address goes on
  // with.
  Write("preferences.json", preferences("ME", "fr", R"([{"playerId":"ME","request":3}])"));
  Write("at/ann_1/preferences.json", preferences("ANN", "de", kOfAnn));
  Write("at/bob_1/preferences.json", preferences("BOB", "es", kOfBob));

  Start("-endpoint ann:1");
  EXPECT_EQ(Preference("at/ann_1", "owed_rewards"), kOfAnn);
  EXPECT_EQ(Preference("at/bob_1", "owed_rewards"), kOfBob);

  {
    // The lock makes BOB's folder look like one in play, so the new address passes it over, though
    // it is the youngest, and goes on with ANN. It is released at the end of the block.
    const FileLock playing(Home() / "at/bob_1/game-lock");
    Start("-endpoint new:1");  // whose it is shows only after the log-in
  }
  EXPECT_EQ(Preference("at/new_1", "player_id"), "ANN");
  EXPECT_EQ(Preference("at/new_1", "language"), "de");
  EXPECT_EQ(Preference("at/new_1", "owed_rewards"), kOfAnn);
  // The debt has moved with her and not been copied; standing in two folders, it could be claimed
  // twice.
  EXPECT_EQ(Preference("at/ann_1", "owed_rewards"), "nothing");
  EXPECT_EQ(Preference("at/bob_1", "owed_rewards"), kOfBob) << "a game asks for it";

  // Written without the ageing of Write, so this is the latest of ANN's folders. Going back to
  // ann:1 has to prefer it to the older preferences that lie there.
  Files::WriteText(Home() / "at/new_1/preferences.json", preferences("ANN", "pt", kOfAnn));
  Start("-endpoint ann:1");  // the address that she had before
  EXPECT_EQ(Preference("at/ann_1", "language"), "pt");
  EXPECT_EQ(Preference("at/ann_1", "owed_rewards"), kOfAnn);
  EXPECT_EQ(Preference("at/new_1", "owed_rewards"), "nothing");
  // The start without an address keeps its own language and debt, whatever the others have
  // exchanged.
  Start("");
  EXPECT_EQ(Preference(".", "language"), "fr");
  EXPECT_NE(Preference(".", "owed_rewards"), "nothing");
}

TEST_F(DataFoldersTest, AFormerVersionsFolderGoesOnAtTheAddressThatItNames) {
  // The connection inside names ann:1, so a start at that address takes this folder on, although
  // BOB's was written later.
  Write("preferences.json", R"({"player_id":"ANN","tessel_connection":"{\"endpoints\":[\"ann:1\"]}",
                                "owed_rewards":"[{\"playerId\":\"ANN\"}]"})");
  Write("cipher.json", "password");
  Write("at/bob_1/preferences.json", R"({"player_id":"BOB"})");
  Start("-endpoint ann:1");
  EXPECT_EQ(Preference("at/ann_1", "player_id"), "ANN");
  EXPECT_EQ(Preference("at/ann_1", "owed_rewards"), R"([{"playerId":"ANN"}])");
  EXPECT_EQ(Read("at/ann_1/cipher.json"), "password");
}

TEST_F(DataFoldersTest, ASaveThatWasMadeWithoutAHomeIsStillUsed) {
  Files::MakeFolder(".local/share/brawl");
  // With neither variable set, the path counts from the working directory. The lock file shows
  // which folder was used.
  Start("", "-u XDG_DATA_HOME -u HOME");
  EXPECT_TRUE(exists(Files::DataFolder() / ".local/share/brawl/game-lock"));
}

TEST_F(DataFoldersTest, AnEmptyFolderForDataIsNone) {
  std::filesystem::create_directory(Home());  // of any other kind
  // An empty XDG_DATA_HOME counts as unset, so HOME decides. The empty brawl folder in the working
  // directory must not be mistaken for a save; with preferences in it, as below, it is one.
  Start("", "XDG_DATA_HOME= HOME=home");
  EXPECT_TRUE(exists(Files::DataFolder() / "home/.local/share/brawl/game-lock"));
  EXPECT_FALSE(exists(Home() / "game-lock"));
  Write("preferences.json", "{}");
  Start("", "XDG_DATA_HOME= HOME=home");
  EXPECT_TRUE(exists(Home() / "game-lock")) << "an earlier version's save goes on";
}

TEST_F(DataFoldersTest, AFolderThatCannotBeMadeIsToldInOneSentence) {
  // Nothing can be made beneath /dev/null, whatever rights the test runs with.
  for (const char* flags : {"", "-batchmode", "-endpoint x:7000"}) {
    EXPECT_EQ(Start(flags, "-u XDG_DATA_HOME HOME=/dev/null"), 1);
    const Text log = Files::ReadText("log");
    EXPECT_TRUE(log.StartsWith("The game ends. /dev/null/.local/share/brawl")) << log.Str();
    EXPECT_EQ(std::ranges::count(log.Str(), '\n'), 1) << log.Str();
  }
}

// ---- With a backend

struct HostTest : DataFoldersTest {
  // Signs in, and ends unless somebody wants to keep it.
  std::string Play(const std::vector<std::string>& flags, std::optional<ChildProcess>* kept = nullptr) {
    ProcessPlan plan = Plan({"-selfplay", "-nowindow"});
    plan.arguments.insert(plan.arguments.end(), flags.begin(), flags.end());
    std::optional<ChildProcess> game;
    (kept ? *kept : game).emplace(GameProgram(), plan);
    return Await(plan.output, "Signed in as ");
  }
  std::string Serve(std::vector<std::string> flags = {}) {  // gives its console
    // The former backend has to be gone first, since the next one takes the same port.
    backend.reset();
    flags.insert(flags.end(), {"-backend", std::to_string(port), "-address", "127.0.0.1"});
    ProcessPlan plan = Plan(flags);
    backend.emplace(GameProgram(), plan);
    Await(plan.output, "The backend listens at ");
    return plan.output;
  }
  static std::string Await(const std::string& log, std::string_view words) {
    for (auto end = Real::now() + std::chrono::minutes(2); Real::now() < end;) {
      std::ifstream lines(log);
      // A last line without its line break sets eof and is left for the next pass, so a
      // half-written id is never returned.
      for (std::string line; std::getline(lines, line) && !lines.eof();)
        if (line.starts_with(words)) return line.substr(words.size());
      std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    ADD_FAILURE() << words << " never came: " << Files::ReadText(log).Str();
    return "";
  }
  // On Linux each 127.x.x.x address reaches this machine, so one backend can be met under several
  // addresses.
  std::string At(const char* host) const { return std::string(host) + ":" + std::to_string(port); }
  static bool IsKept(const std::string& id) {
    std::ifstream file(Home() / "selfplay/preferences.json");
    return std::string(std::istreambuf_iterator(file), {}).find(id) != std::string::npos;
  }

  const uint16_t port = FreePort();
  std::optional<ChildProcess> backend;

 private:
  // A new log for each process keeps Await from finding a line of an earlier one.
  ProcessPlan Plan(const std::vector<std::string>& flags) {
    return {.arguments = flags,
            .environment = {{"XDG_DATA_HOME", Files::DataFolder()}, {"CLUSTER_DISABLED", "true"}},
            .output = Files::DataFolder() / ("log" + std::to_string(++m_Logs))};
  }

  int m_Logs = 0;
};

TEST_F(HostTest, AGuestKeepsHisAccountAtEachNewAddress) {
  Serve({"-data", Files::DataFolder() / "friend"});
  const std::string id = Play({"-endpoint", At("127.0.0.1")}), alone = Play({});
  EXPECT_NE(id, alone);
  // To the guest each address is a new folder, so the backend knows him again just by what that
  // folder took along. The starts without an address in between must not mix up his two accounts.
  for (const char* host : {"127.0.0.2", "127.0.0.3"}) {
    EXPECT_EQ(Play({"-endpoint", At(host)}), id);
    EXPECT_EQ(Play({}), alone);
  }
}

TEST_F(HostTest, WhoCameByTheNetworkIsKnownAtEachNewAddress) {
  Serve({"-data", Files::DataFolder() / "friend"});
  const std::string id = Play({"-endpoint", At("127.0.0.1"), "-social", "kim"});
  Write(Format("selfplay/at/127.0.0.1_{0}/social-login.txt", port).Str(), "kim");  // as the start's button keeps it
  for (const char* host : {"127.0.0.2", "127.0.0.3"}) EXPECT_EQ(Play({"-endpoint", At(host)}), id);
}

TEST_F(HostTest, AHostWithASingleGuestKeepsHim) {
  Serve({"-data", Home() / "selfplay"});  // where all was once
  auto play = [this] { return Play({"-endpoint", At("127.0.0.1"), "-data", Files::DataFolder() / "guest"}); };
  const std::string guest = play();
  std::filesystem::remove_all(Home() / "selfplay/backend/servers");  // he has only looked around
  // Without -data the store lies in selfplay/shared/backend, so this start has to take over the
  // accounts from selfplay/backend.
  Serve({"-selfplay"});
  EXPECT_EQ(play(), guest);
}

TEST_F(HostTest, AHostIsToldHowToTakeHisFriendsAlongToAnotherFolder) {
  auto play = [this] { return Play({"-endpoint", At("127.0.0.1"), "-data", Files::DataFolder() / "guest"}); };
  const std::string folder = Files::DataFolder() / "srv";
  Serve();
  const std::string guest = play();
  const std::string console = Serve({"-data", folder});
  // The console prints the commands indented by four spaces. The test runs them as they stand, as
  // the host would.
  const std::string move = Await(console, "    mv "), copy = Await(console, "    cp ");
  // Stopped before the move, so that it doesn't write to files that are being moved.
  backend.reset();
  ASSERT_EQ(std::system(("mv " + move + " && cp " + copy).c_str()), 0);
  const std::string next = Serve({"-data", folder});
  EXPECT_EQ(play(), guest);
  EXPECT_FALSE(Files::ReadText(next).Contains("accounts"));
}

// Others know by what he comes to them.
TEST_F(HostTest, WhatAHostHasPlayedAloneIsForHisDevice) {
  for (const std::vector<std::string>& way : {std::vector<std::string>(), {"-social", "kim"}}) {
    std::optional<ChildProcess> game;
    const std::string host = Play(way, &game);
    // A busy machine may end it before it has kept who he is.
    for (auto end = Real::now() + std::chrono::minutes(2); Real::now() < end && !IsKept(host);)
      std::this_thread::sleep_for(std::chrono::milliseconds(20));
    game.reset();
    Serve({"-selfplay"});
    // Ended first, so that the store is opened here without another program at work on it.
    backend.reset();
    tessel::Database store(Home() / "selfplay/shared/backend/store.sqlite");
    tessel::LocalUsers users(store);
    const tessel::LocalUser* user = users.Look(host);
    EXPECT_TRUE(user && !user->keys.IsEmpty()) << way.size();
    // The second way has to begin without the account of the first.
    std::filesystem::remove_all(Home() / "selfplay");
  }
}

TEST_F(HostTest, AHostPlaysAloneMeanwhileAndHisFriendsKeepTheirAccounts) {
  Serve({"-data", Home() / "selfplay"});  // where all was once
  const std::string host = Play({"-endpoint", At("127.0.0.1")});
  const std::string guest = Play({"-endpoint", At("127.0.0.1"), "-data", Files::DataFolder() / "guest"});
  backend->Kill();  // the store's latest changes are still in the file beside it
  Write("selfplay/shared/backend/copy.sqlite", "begun by a start that was killed, too");

  std::optional<ChildProcess> lone;
  EXPECT_EQ(Play({}, &lone), host);
  // The second evening finds a store that has already been taken over, and starting on it again
  // must not change an account. The lone game runs through both.
  for (int evening = 0; evening < 2; ++evening) {
    Serve({"-selfplay"});
    EXPECT_EQ(Play({"-endpoint", At("127.0.0.1")}), host);
    EXPECT_EQ(Play({"-endpoint", At("127.0.0.1"), "-data", Files::DataFolder() / "guest"}), guest);
  }
  EXPECT_TRUE(lone->IsRunning());
}

}  // namespace
}  // namespace game
