// Each service through its answers and its failures. None answers inside the call.
#include <fstream>

#include "engine/base/Json.h"
#include "engine/storage/Files.h"
#include "engine/world/App.h"
#include "engine/world/Clipboard.h"
#include "services/LocalAnalytics.h"
#include "services/LocalCloudFiles.h"
#include "services/LocalCrashReports.h"
#include "services/LocalFleet.h"
#include "services/LocalGamesServices.h"
#include "services/LocalLinks.h"
#include "services/LocalShareSheet.h"
#include "services/LocalSocialLogin.h"
#include "support/TestWorld.h"

namespace services {
namespace {

using engine::Files;
using engine::TestWorld;

struct StandInTest : TestWorld {
  // Settings for a second world that starts with the given command line, as some services read
  // their orders from there.
  static engine::WorldSettings With(std::vector<std::string> arguments) {
    engine::WorldSettings settings = Settings();
    settings.arguments = std::move(arguments);
    return settings;
  }
};

TEST_F(StandInTest, MisbehavesOnDemand) {
  LocalShareSheet& sheet = *LocalShareSheet::Current;
  std::vector<ShareSheet::Result> results;
  auto share = [&] {
    // The result is stored by reference into the test's vector, so order and number of the answers
    // can be compared.
    ShareSheet::Inst().Share("come and play", [&](auto result, const Text&) { results.push_back(result); });
  };
  using enum ShareSheet::Result;

  share();
  EXPECT_TRUE(results.empty());
  Frame();
  EXPECT_EQ(results, std::vector{Shared});
  EXPECT_EQ(engine::Clipboard::Get(), "come and play");

  // The wait holds for both of the next shares, the failure only for the first, so NotShared comes
  // before Shared.
  sheet.Wait(0.5);
  sheet.FailNext(1);
  share();
  share();
  // 0.48 s is just short of the wait, and the 0.02 s after it completes the half second.
  Run(0.48);
  EXPECT_EQ(results.size(), 1);
  Run(0.02);
  EXPECT_EQ(results, (std::vector{Shared, NotShared, Shared}));

  share();
  // Cancelling still answers the open request, as NotShared, so its caller isn't left waiting.
  sheet.CancelAll();
  Frame();
  EXPECT_EQ(results.back(), NotShared);

  sheet.NeverAnswer();
  share();
  Run(5);
  // One, two and one answers make 4; the share that is never answered adds none.
  EXPECT_EQ(results.size(), 4);

  // Here the call itself throws instead of reporting a result.
  sheet.ThrowNext(1);
  EXPECT_THROW(share(), engine::Fault);
  // Calls are recorded whatever becomes of them: 1 + 2 + 1 cancelled + 1 unanswered + 1 that threw
  // make 6.
  EXPECT_EQ(sheet.calls, std::vector<Text>(6, "Share come and play"));
}

TEST_F(StandInTest, AnalyticsWritesWhatItCounts) {
  LocalAnalytics& analytics = *LocalAnalytics::Current;
  std::vector<Analytics::Status> status;
  // Two checks are started in the same frame; the first takes the failure, and the answers keep
  // the order of the calls.
  analytics.FailNext(1);
  for (int i = 0; i < 2; ++i) Analytics::Inst().Check([&](auto found) { status.push_back(found); });
  Frame();
  EXPECT_EQ(status, (std::vector{Analytics::Status::Unavailable, Analytics::Status::Available}));

  Analytics::Inst().LogEvent("match_finished", {{"Mode", "Brawl"}, {"Score", int64_t(12)}, {"Length", 61.5}});
  EXPECT_EQ(analytics.events[0].parameters["Score"].ToInt(), 12);
  // One line of JSON per event, with the parameters in the order given rather than sorted. The
  // time can be spelled out because it comes from the test world's clock; another Frame before the
  // event would change it.
  EXPECT_EQ(Files::ReadText("analytics.jsonl"),
            "{\"event\":\"match_finished\",\"parameters\":{\"Mode\":\"Brawl\",\"Score\":12,\"Length\":61.5},"
            "\"time\":\"2023-11-14T22:13:20.020Z\"}\n");
}

TEST_F(StandInTest, OnlyTheLatestIsRemembered) {
  // More events than are kept: both lists stay below 4,100 entries, and it is the oldest that go,
  // as the last call is still at the back.
  for (int i = 0; i < 5'000; ++i) Analytics::Inst().LogEvent(std::to_string(i), {});
  const LocalAnalytics& analytics = *LocalAnalytics::Current;
  EXPECT_LT(std::max(analytics.events.size(), analytics.calls.size()), 4'100u);
  EXPECT_EQ(analytics.calls.back(), "LogEvent 4999");
  // A single report is cut as well, here from 700,000 characters to fewer than 5,000.
  CrashReports::Inst().Record(std::string(700'000, 'x'));
  EXPECT_LT(LocalCrashReports::Current->reports.back().Size(), 5'000);
}

TEST_F(StandInTest, CrashReportsMayFollowTheLog) {
  // Record runs inside the log's own event, so if it wrote to the log it would call itself again.
  // Exactly one report shows that it doesn't.
  engine::Log::OnLine->Add([](const Text& text, const Text&, engine::Log::Kind) { CrashReports::Inst().Record(text); });
  // Set before the line is logged, since a report is written together with the keys known at that
  // moment.
  CrashReports::Inst().SetKey("scene", "Yard");
  engine::Log::Info("first");
  EXPECT_EQ(LocalCrashReports::Current->reports, std::vector<Text>{"first"});
  EXPECT_TRUE(Files::ReadText("crashes.jsonl").Contains("\"keys\":{\"scene\":\"Yard\"}"));
}

TEST_F(StandInTest, LinksLeadBackToTheirAddress) {
  // The address has its own query, a letter outside ASCII and a space, all of which must survive
  // being packed into another link.
  const Text address = "https://game.example/?friend_invite=7&x=ä b";
  std::vector<Text> received;
  Links& links = Links::Inst();
  links.OnReceived.Add([&](const Text& link) { received.push_back(link); });
  Text longLink = links.LongLink({.address = address, .domain = "https://go.example/", .title = "Play & win"});
  Text shortLink;
  links.Shorten(longLink, [&](const ShortLink& link, const Text& error) { shortLink = link.address; });
  Frame();
  EXPECT_TRUE(shortLink.StartsWith("https://go.example/s-"));
  EXPECT_FALSE(shortLink.EndsWith(".")) << "a messenger would leave that out of the link";
  engine::App::OnDeepLink->Raise(longLink);
  engine::App::OnDeepLink->Raise(shortLink);
  // A full stop that a sentence left behind the link is forgiven, while the link of another domain
  // is ignored. Of four links raised, three arrive.
  engine::App::OnDeepLink->Raise(shortLink + ".");
  engine::App::OnDeepLink->Raise("https://elsewhere.example/s-!");
  EXPECT_EQ(received, std::vector<Text>(3, address));

  LocalLinks::Current->FailNext(1, "no network");
  Text failure;
  links.Shorten(longLink, [&](const ShortLink&, const Text& error) { failure = error; });
  Frame();
  EXPECT_EQ(failure, "no network");

  // This world becomes the current one, so Links::Inst() below belongs to it. It has to resolve a
  // short link that was made in the first world.
  engine::World started(With({"-link", shortLink.Str()}));
  received.clear();
  // The listener comes after the start and still gets the link, because it is handed out only when
  // the world runs.
  Links::Inst().OnReceived.Add([&](const Text& link) { received.push_back(link); });
  EXPECT_TRUE(received.empty());
  started.Run(0.1);
  EXPECT_EQ(received, std::vector<Text>{address});
}

TEST_F(StandInTest, SocialLoginEndsWithOrWithoutAUser) {
  SocialLogin& login = SocialLogin::Inst();
  int ends = 0;
  // Counts every end, good or bad: the initialisation, the cancelled login and the successful one
  // make 3.
  auto count = [&] { ++ends; };
  login.Initialise(count);
  EXPECT_FALSE(login.IsInitialised());
  Frame();
  EXPECT_TRUE(login.IsInitialised());
  EXPECT_FALSE(login.IsLoggedIn());
  LocalSocialLogin::Current->FailNext(1, "cancelled");
  login.LogIn({"public_profile"}, count);
  Frame();
  EXPECT_FALSE(login.IsLoggedIn());
  login.LogIn({"public_profile"}, count);
  Frame();
  EXPECT_EQ(ends, 3);
  EXPECT_FALSE(login.Token().IsEmpty());
  // A newly built service reads back the user that the running one has stored.
  EXPECT_EQ(LocalSocialLogin().user, login.UserId()) << "the next start knows him";
  login.LogOut();
  EXPECT_TRUE(login.UserId().IsAbsent());
  // Logging out clears the stored user too, without waiting for a frame.
  EXPECT_TRUE(LocalSocialLogin().user.IsAbsent());
}

TEST_F(StandInTest, GamesServicesKnowTheDevicesAccount) {
  std::vector<GamesServices::Status> results;
  auto authenticate = [&] { GamesServices::Inst().Authenticate([&](auto status) { results.push_back(status); }); };
  using enum GamesServices::Status;
  // No account is set on the device yet, which ends as Canceled rather than Failed.
  authenticate();
  Frame();
  LocalGamesServices::Current->account = "Ann";
  LocalGamesServices::Current->FailNext(1);
  authenticate();
  Frame();
  // The account alone doesn't make a user; the attempt has to succeed.
  EXPECT_TRUE(GamesServices::Inst().UserId().IsAbsent());
  authenticate();
  Frame();
  EXPECT_EQ(results, (std::vector{Canceled, Failed, Success}));
  EXPECT_EQ(GamesServices::Inst().DisplayName(), "Ann");
}

TEST_F(StandInTest, CloudKeepsFilesInItsFolder) {
  Files::WriteText("take.mp4", "film");
  std::vector<std::pair<int64_t, Text>> results;
  auto upload = [&](const char* file, const Text& place) {
    CloudFiles::Inst().Upload(Files::DataFolder() / file, place,
                              [&](int64_t size, const Text& error) { results.emplace_back(size, error); });
    Run(0.1);
  };
  upload("take.mp4", "gameplay/7/take.mp4");
  // The size is that of "film", 4 bytes, and success leaves the error absent.
  EXPECT_EQ(results[0], std::pair(int64_t(4), Text()));
  EXPECT_EQ(Files::ReadText("cloud/gameplay/7/take.mp4"), "film");
  EXPECT_FALSE(exists(Files::DataFolder() / "take.mp4")) << "it is moved: a disk may have no room for two";
  // The first upload took the file away, so the refusals below need a new one; otherwise they
  // could fail for want of a source.
  Files::WriteText("take.mp4", "film");
  upload("missing.mp4", "gameplay/missing.mp4");
  // None of these names a place inside the cloud's folder: "a/../../take.mp4" enters a, leaves it
  // again and then climbs one folder too far.
  for (const char* place : {"../take.mp4", "/tmp/take.mp4", "a/../../take.mp4", ""}) upload("take.mp4", place);
  LocalCloudFiles::Current->FailNext(1, "cancelled");
  upload("take.mp4", "gameplay/again.mp4");
  // All but the first must carry an error: one missing file, four bad places and one ordered
  // failure, which makes 7 results in all.
  for (size_t i = 1; i < results.size(); ++i) EXPECT_FALSE(results[i].second.IsEmpty()) << i;
  EXPECT_EQ(results.size(), 7);
}

TEST_F(StandInTest, FleetAllocatesWhatTheCommandLineNames) {
  using enum Fleet::State;
  std::vector<Fleet::State> states;
  auto watch = [&] {
    Fleet::Inst().OnStateChanged.Add([&](Fleet::State state) {
      // The allocation must already be readable when its state is announced, as listeners use it
      // right there.
      if (state == Allocated) { EXPECT_EQ(Fleet::Inst().Allocation().mode, "Race"); }
      states.push_back(state);
    });
    // Comes after the listener is added, so that Ready itself is heard.
    Fleet::Inst().SetReady();
  };
  watch();
  Run(1);
  // Without an order from the command line the server stays ready, however long it runs.
  EXPECT_EQ(states, std::vector{Ready});
  LocalFleet::Current->Allocate(engine::FromJson<FleetAllocation>(R"({"mode": "Race"})"));
  // Follows the allocation without a frame between them; both states are still told, in order.
  Fleet::Inst().Shutdown();
  Frame();
  EXPECT_EQ(states, (std::vector{Ready, Allocated, Shutdown}));

  engine::World planned(With({"-allocate", R"({"mode": "Race", "users": ["ann", "bob"]})"}));
  states.clear();
  // Fleet::Inst() is looked up anew, so this listens to the planned world, though into the same
  // vector.
  watch();
  planned.Run(0.1);
  EXPECT_EQ(states, (std::vector{Ready, Allocated}));
  EXPECT_EQ(Fleet::Inst().Allocation().users, (List<Text>{"ann", "bob"}));
}

}  // namespace
}  // namespace services
