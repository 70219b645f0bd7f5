/*
 * Runs the game program as a backend process of its own and lets two players in this process meet
 * through it, so that a real server process comes up. The set-up waits for the backend's file,
 * then for both to fight, and then reads the server's process id from /proc, which ties the tests
 * to Linux. They end the match or kill a process, and watch from outside what becomes of the
 * server and its players.
 */
#include <csignal>
#include <fstream>

#include "app/OnlineMatch.h"
#include "app/Programs.h"
#include "net/NetworkClient.h"

namespace game {
namespace {

using Real = std::chrono::steady_clock;

// The program itself as the backend, with the servers that it starts. Two worlds are the games.
struct BackendProcessTest : OnlineMatch {
  void SetUp() override {
    uint16_t port = FreePort();
    auto folder = Files::DataFolder() / "shared";
    backend.emplace(GameProgram(), BackendPlan(port, folder));
    KeepRealTime();
    ASSERT_TRUE(Play(120, [&] { return std::filesystem::exists(folder / "backend/tessel.json"); }));
    kim = &AddPlayer("Kim", Format("127.0.0.1:{0}", port));
    lou = &AddPlayer("Lou", Format("127.0.0.1:{0}", port));
    Search({kim});
    Search({lou});
    ASSERT_TRUE(Play(180, [&] { return IsFighting(*kim) && IsFighting(*lou); }));
    // Reads the first of the child ids that the kernel lists, so the server has to be the
    // backend's first child.
    std::ifstream(Format("/proc/{0}/task/{0}/children", backend->Id()).Str()) >> server;
    ASSERT_GT(server, 0);
  }

  bool Play(int seconds, const std::function<bool()>& until) {
    // The condition is asked once more after the loop, so one that the last frame fulfils still
    // counts.
    for (auto end = Real::now() + std::chrono::seconds(seconds); !until() && Real::now() < end;) Frame();
    return until();
  }

  // Gives the first word after a label: "S" for "State: S (sleeping)". Once the process is gone,
  // the file can't be opened and the result is empty.
  std::string ServerStatus(std::string_view name) const {
    std::ifstream status("/proc/" + std::to_string(server) + "/status");
    for (std::string word; status >> word;)
      if (word == name && status >> word) return word;
    return "";
  }
  bool IsServerGone() const { return ServerStatus("State:").empty(); }

  std::optional<ChildProcess> backend;
  OnlinePlayer *kim = nullptr, *lou = nullptr;
  int server = 0;
};

TEST_F(BackendProcessTest, TwoGamesMeetOnAServerThatGoesWithThem) {
  EXPECT_EQ(SeenBy(*kim, lou->id).PlayerName(), "Lou");
  LeaveMatch(*kim);
  LeaveMatch(*lou);
  EXPECT_TRUE(Play(120, [&] { return IsServerGone() && !HasTicket(*kim) && !HasTicket(*lou); }));
}

TEST_F(BackendProcessTest, AKilledServerLetsGoOfItsPlayersAtOnce) {
  auto since = Real::now();
  kill(server, SIGKILL);
  auto isOut = [](OnlinePlayer& player) { return !player.In(&net::NetworkClient::IsActive); };
  EXPECT_TRUE(Play(30, [&] { return isOut(*kim) && isOut(*lou); }));
  EXPECT_LT(Real::now() - since, std::chrono::seconds(15)) << "the silence alone would tell after 20 s";
}

TEST_F(BackendProcessTest, DISABLED_AServerEndsWithItsKilledBackend) {
  kim->isAsleep = lou->isAsleep = true;
  backend->Kill();
  // A dead process whose parent hasn't collected it stays listed as Z, which counts as ended.
  EXPECT_TRUE(Play(10, [&] { return IsServerGone() || ServerStatus("State:") == "Z"; }));
}

// Two minutes. The memory says something with TESTED_PROGRAM=build/play/brawl.
TEST_F(BackendProcessTest, DISABLED_AWholeMatch) {
  int coins = Coins(*kim) + Coins(*lou);
  ASSERT_TRUE(Play(200, [&] { return !HasTicket(*kim) && Coins(*kim) + Coins(*lou) > coins; }));
  std::printf("The server took %s kB at most.\n", ServerStatus("VmHWM:").c_str());
  EXPECT_TRUE(Play(20, [&] { return IsServerGone(); }));
}

}  // namespace
}  // namespace game
