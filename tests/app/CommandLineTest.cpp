/*
 * Starts the game program through the shell with various flags and checks its exit code and its
 * text. Wrong flags end with code 2, a start without a display or in a folder that is in use with
 * 1, and help with 0. RunWith gives the program a data folder inside the test's own one. The last
 * test compares the help with the flags that it finds in the sources, so the tests have to run
 * from the folder that holds src.
 */
#include <sys/wait.h>

#include <fstream>
#include <regex>
#include <set>

#include "app/Programs.h"
#include "engine/storage/FileLock.h"
#include "support/TestWorld.h"

namespace game {
namespace {

using namespace engine;

// What the system leaks while it looks for one isn't ours.
constexpr const char* kNoDisplay = "-u DISPLAY -u WAYLAND_DISPLAY -u SDL_VIDEODRIVER ASAN_OPTIONS=detect_leaks=0 ";

struct CommandLineTest : TestWorld {
  struct Ending {
    int code;
    std::string output;
  };

  static Ending RunWith(const std::string& flags, const std::string& environment = "") {
    // The flags stand unquoted so that the shell splits them, which is why cases with brackets or
    // braces bring their own quotes. A run that timeout has to stop gives code 124, which no test
    // here expects.
    Text command = Format("env {0} timeout 120 '{1}' -data '{2}' {3} 2>&1", environment, GameProgram(),
                          (Files::DataFolder() / "game").string(), flags);
    FILE* pipe = popen(command.c_str(), "r");
    std::string output;
    // Reading up to the end before pclose keeps the program from writing into a closed pipe. The
    // letter is an int because EOF is no char.
    for (int letter; (letter = std::fgetc(pipe)) != EOF;) output += char(letter);
    int status = pclose(pipe);
    return {WEXITSTATUS(status), output};
  }
};

TEST_F(CommandLineTest, WhatIsWrongGetsOneLineAndStartsNothing) {
  const std::pair<const char*, const char*> cases[] = {
      {"-fast", "no flag \"-fast\""},
      {"-mode", "must be followed by ID"},
      {"-port -dev", "must be followed by N"},
      {"-backend 70000", "a port from 1 to 65535, not \"70000\""},
      {"-batchmode -port 77x", "a port from 1 to 65535"},
      {"-join 127.0.0.1", "an IPv4 address with its port"},
      {"-endpoint 192.168.1.20", "with its port, such as 192.168.1.20:7000"},
      {"-endpoint :7000", "a name or an IPv4 address"},
      {"-endpoint 192.168.1.256:7000", "a name or an IPv4 address"},
      {"-endpoint http://192.168.1.20:7000", "a name or an IPv4 address"},
      {"-endpoint 192.168.1.20:7000/", "a name or an IPv4 address"},
      {"-endpoint '[fd00::1]:7000'", "a name or an IPv4 address"},
      {"-endpoint fd00::1:7000", "a name or an IPv4 address"},
      {"-endpoint brawl.example:70000", "a name or an IPv4 address"},
      {"-backend 7000 -address 192.168.1.20:7000", "an IPv4 address without a port"},
      {"-backend 7000 -address 192.168.1.300", "an IPv4 address"},
      {"-mode chess", "football"},
      {"-scene Moon", "Rooftop"},
      {"-mode race -scene Rooftop", "one of RaceLevel1, RaceLevel2"},
      {"-batchmode -scene MainMenu", "For brawl"},
      {"-size 1280", "1280x720"},
      {"-data /proc/none", "a folder that can be written"},
      {"-rounds 3", "only works with -selfplay"},
      {"-join 127.0.0.1:7777 -batchmode", "-join and -batchmode exclude each other"},
      {"-join 127.0.0.1:7777 -selfplay", "exclude each other"},
      {"-endpoint 127.0.0.1:7000 -backend 7000", "exclude each other"},
      {"-scene Rooftop -mode brawl -switches docs/tools/switches.json", "exclude each other"},
      {"-scene Rooftop -switches README.md", "a file with settings in JSON"},
      {"-scene RaceLevel1 -switches docs/tools/switches.json", "For crown, -scene takes one of"},
      {"-batchmode -allocate '{mode'", "a match in JSON"},
      {R"(-batchmode -allocate '{"mode": "Race", "scene": "Rooftop"}')", "For race, -scene takes one of"},
  };
  for (const auto& [flags, complaint] : cases) {
    auto [code, output] = RunWith(flags);
    EXPECT_EQ(code, 2) << flags;
    // One line break means one finished line, without a usage text or a log around it.
    EXPECT_EQ(std::ranges::count(output, '\n'), 1) << output;
    EXPECT_NE(output.find(complaint), output.npos) << output;
  }
  EXPECT_FALSE(std::filesystem::exists(Files::DataFolder() / "game/backend"));
}

TEST_F(CommandLineTest, WithoutADisplayItSaysSoAndEnds) {
  // Both runs have DISPLAY removed first; the second then names one that shouldn't exist. It has
  // to come last, since env takes its -u options before the assignments.
  for (const char* display : {"", "DISPLAY=:9999"}) {
    auto [code, output] = RunWith("", std::string(kNoDisplay) + display);
    EXPECT_EQ(code, 1) << display;
    EXPECT_EQ(output, "There is no display. To host matches without one: ./play -batchmode\n");
  }
}

TEST_F(CommandLineTest, ASecondGameLeavesTheFolderToTheFirst) {
  Files::MakeFolder("game");
  // Held until the test ends, so the program finds the lock taken.
  const FileLock first("game/game-lock");
  auto [code, output] = RunWith("-selfplay -nowindow -endpoint 127.0.0.1:1");
  EXPECT_EQ(code, 1);
  EXPECT_EQ(std::ranges::count(output, '\n'), 1) << output;
  EXPECT_TRUE(Text(output).Contains("another program uses it")) << output;
}

// One that it doesn't list would be refused, too.
TEST_F(CommandLineTest, HelpListsEveryFlagThatTheGameReads) {
  auto [code, help] = RunWith("--help");
  EXPECT_EQ(code, 0);
  // The first group takes a call such as isGiven("-dev"), the second a table's entry such as
  // {"-mode", "...". The group that didn't match is empty, so joining the two gives the flag.
  const std::regex reading(R"re((?:Argument|ArgumentAfter|isGiven)\("(-[a-z]+)"|\{"(-[a-z]+)", ")re");
  std::set<std::string> flags;
  for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
    if (file.path().filename() == "CommandLine.cpp") continue;  // the list itself
    std::ifstream source(file.path());
    for (std::string line; file.is_regular_file() && std::getline(source, line);)
      if (line.find("\"-") != line.npos)
        for (std::sregex_iterator use(line.begin(), line.end(), reading), end; use != end; ++use)
          flags.insert(use->str(1) + use->str(2));
  }
  // Without this, a pattern that finds nothing would let the loop below pass unseen.
  EXPECT_GT(flags.size(), 20u);
  // The line break and the spaces around it demand the whole flag at the start of a line, so a
  // longer flag or a mention in a sentence doesn't count.
  for (const std::string& flag : flags) EXPECT_NE(help.find("\n  " + flag + " "), help.npos) << flag;
}

}  // namespace
}  // namespace game
