/*
 * Measures the time to each region's endpoints and checks what becomes of the results: they are
 * saved, put into the player's statuses for rooms and teams, and reused while fresh. Begin starts
 * a round and Measure also waits for its end. The tests cover endpoints that are silent, malformed
 * or forbidden, and the limits on how much one round may send.
 */
#include "backend/local/LocalBackend.h"
#include "backend/protocol/Statuses.h"
#include "foundation/download/DownloadManager.h"
#include "models/TitleSettings.h"
#include "online/TesselManager.h"
#include "online/ping/PingRegionManager.h"
#include "online/ping/PingResult.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "support/WebServer.h"
#include "support/menu/OnlineTest.h"

namespace game {
namespace {

class RegionPingTest : public OnlineTest {
 public:
  // Waits out the round that is already running, so that a test measures its own alone.
  RegionPingTest() {
    Await([this] { return pings.IsReady(); });
  }

  void Begin(const std::vector<PingSetting>& settings) {
    List<Shared<PingSetting>> shared;
    for (const PingSetting& setting : settings) shared.Add(Shared<PingSetting>::Make(setting));
    pings.UpdatePing(shared);
  }
  double Measure(const std::vector<PingSetting>& settings) {  // how long it takes
    double start = Clock::Real();
    Begin(settings);
    Await([this] { return pings.IsReady(); });
    return Clock::Real() - start;
  }
  // Saves a result as an earlier run would have left it. A negative minutesAgo puts its time into
  // the future.
  void Store(const Text& region, int ping, int minutesAgo) {
    PingResult{.Region = region, .Timestamp = Clock::UtcMs() - minutesAgo * 60'000, .Times = {ping}}.Save();
  }

  OnlinePlayer& kim = AddPlayer("Kim");
  // Stands between the player and the manager on purpose: members are initialised in this order,
  // and Inst is to be asked while this player's world is in use.
  World::Use use{kim.world};
  PingRegionManager& pings = *PingRegionManager::Inst();
  const Text echo = Backend().Endpoint(), silent = "127.0.0.1:9";
};

TEST_F(RegionPingTest, StaysWithTheEndpointThatAnswers) {
  // The first endpoint stays silent and the second answers. All five samples then come from the
  // second, and the silent third doesn't spoil them.
  Begin({{.region = "two", .retries = 1, .timeoutInSeconds = 0.5f, .endpoints = {silent, echo, silent}}});
  EXPECT_FALSE(pings.IsReady());
  // Downloads rest during a round, since they would distort the times.
  EXPECT_TRUE(DownloadManager::IsPaused());
  Await([this] { return pings.IsReady(); });
  EXPECT_FALSE(DownloadManager::IsPaused());
  EXPECT_EQ(pings.Results["two"]->Times, (List{20, 20, 20, 20, 20}));
  EXPECT_EQ(PingResult::Load({.region = "two"})->Times.Count(), 5);
  EXPECT_EQ(kim->Rooms->MyStatus->pingValues["two-ping"], 20);
}

TEST_F(RegionPingTest, FindsAHostByItsName) {
  const Text port = echo.Split(':')[1];
  Measure({{.region = "named", .endpoints = {"localhost:" + port}}});
  // Looking up the name takes time as well, but isn't part of the samples.
  EXPECT_EQ(pings.Results["named"]->Times, (List{20, 20, 20, 20, 20})) << "without the search";
}

TEST_F(RegionPingTest, NoBrokenRegionKeepsAnybodyFromPlaying) {
  for (const char* line : {"No Endpoints are defined", "Ping Method is not equal to UDP",
                           "Unable to parse IP Endpoint : here", "Ping time out nowhere"})
    kim.ExpectLine(line);
  // One part of a host name may have at most 63 characters, so 64 can't be looked up.
  const Text noName(std::string(64, 'x') + ":1");  // too long to be asked for
  kim.ExpectLine(("Unable to parse IP Endpoint : " + noName).c_str());
  for (int i = 0; i < 5; ++i) kim.ExpectLine("Ping sequence failed {");
  double took = Measure({{.region = "garbled", .endpoints = {"here"}},
                         {.region = "unheard-of", .endpoints = {noName}},
                         {.region = "empty"},
                         {.region = "unknown", .method = PingMethod(7), .endpoints = {echo}},
                         {.region = "unsendable", .endpoints = {"127.0.0.1:0"}},
                         {.region = "echo", .method = PingMethod::KADRA, .retries = 0, .endpoints = {"nowhere"}},
                         {.region = "silent", .timeoutInSeconds = 1, .endpoints = {silent}}});
  // The silent region with its timeout of one second sets the length of the round. Regions are
  // measured side by side, so the broken ones add nothing to it.
  EXPECT_NEAR(took, 3, 0.1);
  EXPECT_EQ(pings.Results.Count(), 6);
  // A region without an answer counts with its timeout, one second being 1000 milliseconds.
  EXPECT_EQ(kim->Teams->MyStatus->matchmakerIntArgs["silent-ping"], 1000);
}

TEST_F(RegionPingTest, AsksAWebServerOnceMoreThanItCounts) {
  WebServer web([](const std::string&) { return WebServer::Answer("pong"); });
  Measure({{.region = "web", .method = PingMethod::HTTP, .samples = 2, .endpoints = {web.Url("/").substr(7)}}});
  EXPECT_EQ(web.Requests(), 3);
  EXPECT_EQ(pings.Results["web"]->Times.Count(), 2);
}

TEST_F(RegionPingTest, NoSettingsMakeAFloodOrLeadIntoThePlayersNetwork) {
  std::vector<PingSetting> settings;
  // Region 0 asks for 2 samples and the others for 1000 each, far more than a round may send.
  for (int i = 0; i < 100; ++i)
    settings.push_back({.region = Format("{0}", i), .samples = i ? 1'000 : 2, .retries = 1'000, .endpoints = {echo}});
  Run(60);
  pings.Results.Clear();
  Measure(settings);
  int samples = 0;
  for (const auto& [region, result] : pings.Results) samples += result->Times.Count();
  EXPECT_EQ(pings.Results.Count(), 32);
  // 200 pings go out in total. One for each of the 32 regions isn't counted, which leaves 168.
  EXPECT_EQ(samples, 200 - 32) << "the first of each region isn't counted";

  Run(60);
  WebServer web([](const std::string&) { return WebServer::Answer("pong"); });
  *DownloadManager::AllowedHosts = WebRequest::Hosts::Public;
  for (const char* line : {"its own network", "Ping time out", "Ping sequence failed"}) kim.ExpectLine(line);
  // The web server runs on this machine, while the line above allows public hosts only. The
  // request must be stopped before it is sent, so the server counts none.
  Measure({{.region = "inner", .method = PingMethod::HTTP, .retries = 0, .endpoints = {web.Url("/reboot?now=1")}}});
  EXPECT_EQ(web.Requests(), 0);
}

TEST_F(RegionPingTest, FreshAndQuickResultsOfEarlierRunsAreKept) {
  pings.Results.Clear();
  // The entries sit on both sides of the limits: 199 ms and 29 minutes are still good, while 200
  // ms or 30 minutes call for a new measurement. So does a time that lies ahead of the clock.
  Store("far", 199, 29);
  Store("a", 40, 0);
  Store("b", 40, 0);
  Store("slow", 200, 0);
  Store("old", 40, 30);
  Store("ahead", 40, -90);
  std::vector<PingSetting> settings;
  for (const char* region : {"far", "a", "b", "slow", "old", "ahead"})
    settings.push_back({.region = region, .endpoints = {echo}});
  Begin(settings);
  EXPECT_EQ(pings.Processing.Count(), 3);
  for (const char* region : {"slow", "old", "ahead"}) EXPECT_TRUE(pings.Processing.Contains(region)) << region;
  Measure(settings);
  const Map<Text, int>& args = kim->Teams->MyStatus->matchmakerIntArgs;
  // Places count from 0 by rising ping. The three regions measured anew have 20 and take 0 to 2, a
  // and b follow with 40 in the order of their names, and far is last with 199.
  EXPECT_EQ((List{args["a-ping-proximity"], args["b-ping-proximity"], args["far-ping-proximity"]}), (List{3, 4, 5}));

  // Everything is fresh now, so the round ends without any waiting.
  EXPECT_EQ(Measure(settings), 0);
  // Half an hour makes the results too old, and entering the main menu starts a new round by
  // itself.
  Clock::SetUtc(Clock::UtcMs() + 30 * 60'000);
  Scenes::OnLoaded->Raise("MainMenu");
  EXPECT_TRUE(pings.Processing.Contains("local"));
}

}  // namespace
}  // namespace game
