/*
 * Runs whole self-playing clients, each in a world of its own, against a backend in the test's
 * world. Play steps these worlds in turn, a frame each, until the clients are quitting or the
 * limit is reached, and then looks at SoakWatch's verdict and at how often the hero was steered.
 * Modes, arguments and match lengths must be set before Play, which starts the clients' worlds.
 * Some tests play alone on a server inside the client, others send two clients to servers that the
 * backend launches.
 */
#include "backend/local/LocalBackend.h"
#include "backend/local/matches/LocalMatches.h"
#include "devtools/selfplay/SelfPlayingClientTestMainMenu.h"
#include "devtools/selfplay/SoakWatch.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Window.h"
#include "engine/input/Input.h"
#include "engine/world/Resources.h"
#include "match/hero/Hero.h"
#include "match/net/InputState.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/modes/race/PlayerProgress.h"
#include "net/NetworkServer.h"
#include "online/records/HostedModes.h"
#include "support/ServerWorld.h"
#include "support/Sockets.h"

namespace game {
namespace {

constexpr int64_t kDayMs = 86'400'000;

// The whole game as `-selfplay -rounds N` starts it on a new device, with analytics and advertisements.
struct Client {
  Client(const Text& endpoint, int rounds, uint64_t seed) : world(SettingsFor(endpoint, rounds, seed)) {
    KeepClientInStep();
    Resources::Load<SelfPlayingClientTestMainMenu>("Prefabs/Tools/SelfPlayMenu")->disableAnalytics = false;
    ModeEventsBase::OnMatchStatusChange->Add([this](MatchStatus status, MatchStatus) {
      if (status == MatchStatus::Finished) played.Add(ToText(ModeManagerBase::Inst()->GameplayMode()).ToLower());
      // A client that plays alone runs the server in its own world. When none is active there, the
      // match was on a launched one.
      if (status == MatchStatus::Finished && !net::NetworkServer::IsActive()) ++onlineMatches;
    });
    Frame::OnEnd->Add([this] {
      if (const NetworkCharacter* hero = OwnHero()) Watch(*hero);
    });
  }

  static const NetworkCharacter* OwnHero() {
    for (const NetworkCharacter& hero : *NetworkCharacter::Spawned)
      if (hero.IsControlledLocally()) return &hero;
    return nullptr;
  }
  void Watch(const NetworkCharacter& hero) {
    // Adds 1 or 0 per frame. With the server in this world the hero's own input can be read;
    // online the pointer has to do, which is down while the stick is held.
    steeredFrames += net::NetworkServer::IsActive() ? hero.Hero()->Input->Horizontal != 0 : Input::Primary().isDown;
    // Keeps the highest value, so a later fall in progress doesn't lower what was reached.
    if (const PlayerProgress* own = PlayerProgress::Get(hero.Data())) raced = std::max(raced, own->progress);
  }

  static WorldSettings SettingsFor(const Text& endpoint, int rounds, uint64_t seed) {
    WorldSettings settings = TestWorld::Settings();
    // Seed 1 leaves the usual seed of the test world as it is, seed 3 adds 2. Clients with
    // different seeds thus get different worlds.
    settings.seed += seed - 1;
    settings.arguments = {"-endpoint", endpoint.Str(), "-selfplay", "-rounds", std::to_string(rounds)};
    return settings;
  }
  template <class Work>
  auto In(Work work) {
    World::Use use(world);
    return work();
  }

  List<Text> played;  // modes
  int onlineMatches = 0, steeredFrames = 0;
  float raced = 0;  // how far along a track, 0..1
  // Declared last and therefore destroyed first: the callbacks registered in the constructor write
  // to the fields above, which must outlive them.
  World world;
};

// The test's own world is the backend's.
struct SelfPlay : TestWorld {
  SelfPlay() {
    KeepBackendInStep();
    backend.emplace(tessel::LocalBackendSettings{.country = CountryCode::DE});  // whose players are asked to consent
  }
  // Takes the clients down from last to first while the backend still exists. The destruction of a
  // vector promises no such order.
  ~SelfPlay() override {
    while (!clients.empty()) clients.pop_back();
  }

  Client& AddClient(int rounds, uint64_t seed) {
    // Keeps the test's world as the current one after the call, whatever the building of a client
    // switches to.
    World::Use stay(world);
    return *clients.emplace_back(std::make_unique<Client>(backend->Endpoint(), rounds, seed));
  }
  // Reads walk and match at this moment, so a test must set both before it calls PlayModes or
  // PlayTogether.
  void Shorten(Client& client) {
    client.In([&] {
      Resources::Load<SelfPlayingClientTestMainMenu>("Prefabs/Tools/SelfPlayMenu")->startMatchmakingDelay = walk;
      CutMatches();
    });
  }
  // Acts on the world that is current: a client's for its own server, or a launched server's when
  // called from Prepare. The duration is written anew each time a match becomes active.
  void CutMatches() {
    ModeEventsBase::OnMatchStatusChange->Add([seconds = match](MatchStatus status, MatchStatus) {
      if (status == MatchStatus::Active) ModeManagerBase::Inst()->MatchMaxDuration = seconds;
    });
  }

  // Until each has ended his game, and has nothing to complain of.
  void Play() {
    auto hasEnded = [](const auto& client) { return client->In(&App::IsQuitting); };
    for (const auto& client : clients) client->world.Start();
    // The limit is measured with Clock::Real, not in the time of the worlds, so a client that
    // never quits can't hold up the test forever.
    while (!std::ranges::all_of(clients, hasEnded) && Clock::Real() < limit) {
      // The backend's world takes its step first. A client that has quit gets no more frames while
      // the others play on.
      Frame();
      for (const auto& client : clients)
        if (!hasEnded(client)) client->world.Frame();
    }
    for (const auto& client : clients) {
      SoakWatch::Verdict verdict = client->In([] { return *SoakWatch::Result; });
      for (const std::string& fault : verdict.firstFaults) ADD_FAILURE() << fault;
      EXPECT_TRUE(client->In([&] { return verdict.IsPassed(); })) << verdict.rounds << " rounds";
      // A client could finish its rounds with a hero that merely stands there; more than 100
      // steered frames rule that out.
      EXPECT_GT(client->steeredFrames, 100);
    }
  }

  MinMaxFloat walk{8, 10};
  double match = 20, limit = 600;  // s
  std::optional<tessel::LocalBackend> backend;
  std::vector<std::unique_ptr<Client>> clients;
};

// ---- Alone, against bots

struct SelfPlayAlone : SelfPlay {
  // A round of each. After the first the clocks pass midnight.
  void PlayModes(const List<Text>& modes, uint64_t seed) {
    // The number of modes is also the number of rounds: {"crown", "chicken"} makes two.
    Client& client = AddClient(modes.Count(), seed);
    Shorten(client);
    client.In([&] {
      EXPECT_TRUE(Window::Open({.isHidden = true}));
      // Set together with the hidden window, before the world starts, so that nothing needs to be
      // shown.
      Painter::Current->isBlind = true;
      Resources::Load<SelfPlayingClientTestMainMenu>("Prefabs/Tools/SelfPlayMenu")->modes = modes;
      Scenes::OnLoaded->Add([&](const Text& scene) {
        // With one round counted this is the menu after the first match, so the clocks are moved
        // between two rounds and not during one.
        if (scene == "MainMenu" && SoakWatch::Result->rounds == 1) SetClocksBeforeMidnight();
      });
    });
    Play();
    // Compares order and number too, so a round that was skipped or repeated fails.
    EXPECT_EQ(client.played, modes);
  }

  void SetClocksBeforeMidnight() {
    // Leads to five seconds before midnight UTC. At 23:00 the day is 82,800,000 ms old, so the
    // step is 86,400,000 - 82,800,000 - 5,000 = 3,595,000 ms, which gives 23:59:55. Within the
    // last five seconds of a day the step is negative.
    int64_t step = kDayMs - Clock::UtcMs() % kDayMs - 5000;
    Clock::SetUtc(Clock::UtcMs() + step);
    // The first SetUtc moved the client's clock, since its scene event calls this. The backend's
    // clock gets the same step, so that the two don't drift apart by hours.
    World::Use use(world);
    Clock::SetUtc(Clock::UtcMs() + step);
  }
};

// Each is a suite of its own, so that they run side by side.
using SelfPlayFightTest = SelfPlayAlone;
using SelfPlayPrizeTest = SelfPlayAlone;
using SelfPlaySportTest = SelfPlayAlone;

TEST_F(SelfPlayFightTest, BrawlsTwice) { PlayModes({"brawl", "brawl"}, 1); }
TEST_F(SelfPlayPrizeTest, PlaysCrownAndChicken) { PlayModes({"crown", "chicken"}, 2); }
TEST_F(SelfPlaySportTest, PlaysFootballAndRaces) { PlayModes({"football", "race"}, 3); }

TEST_F(SelfPlayPrizeTest, StaysInTheModeThatTheCommandLineOrders) {
  Client& client = AddClient(2, 5);
  client.In([&] {
    // Added to the client's own arguments before Play starts its world. The menu's list of modes
    // stays untouched, so the order can only come from here.
    for (const char* word : {"-mode", "crown"}) WorldSettings::Current->arguments.push_back(word);
    CutMatches();
  });
  Play();
  EXPECT_EQ(client.played, List<Text>({"crown", "crown"}));
}

// --gtest_random_seed picks the season.
TEST_F(SelfPlayFightTest, DISABLED_Season) {
  walk = {25, 30};
  match = 60;
  limit = 5000;
  List<Text> modes;
  for (int i = 0; i < 3; ++i)
    for (const char* mode : {"brawl", "race", "crown", "football", "chicken"}) modes.Add(mode);
  PlayModes(modes, 10);
}

// ---- Together, without windows, on the servers of a backend in trouble

struct SelfPlayOnlineTest : SelfPlay {
  struct Launcher : WorldLauncher {
    explicit Launcher(SelfPlayOnlineTest& test) : test(test) {}
    std::unique_ptr<Server> Launch(uint16_t port, ProcessPlan plan) override {
      std::unique_ptr<Server> server = WorldLauncher::Launch(port, std::move(plan));
      // Each launched server is prepared before the backend gets it. The cast relies on
      // WorldLauncher handing out a ServerWorld.
      test.Prepare(static_cast<ServerWorld&>(*server));
      return server;
    }
    SelfPlayOnlineTest& test;
  };

  SelfPlayOnlineTest() {
    backend->matches->Open(std::make_unique<Launcher>(*this), HostedModes(backend->rules.titleData));
    backend->trouble = {.delay = 0.3, .pushes = 2};
  }

  void Prepare(ServerWorld& server) {
    server.In([&] {
      CutMatches();
      Log::OnLine->Add([&](const Text& line, const Text&, Log::Kind kind) {
        auto isIn = [&](const Text& part) { return line.Contains(part); };
        // Only errors that contain a tolerated part are passed to ExpectLine; with an empty list
        // none are.
        if (kind == Log::Kind::Error && tolerated.Find(isIn)) server.ExpectLine(line);
      });
    });
  }

  void PlayTogether(int rounds, uint64_t seed) {
    for (int i = 0; i < 2; ++i) {
      // The two get neighbouring seeds, such as 4 and 5, so that they don't act alike.
      Client& client = AddClient(rounds, seed + i);
      Shorten(client);
      client.In([&] {
        WorldSettings::Current->arguments.push_back("-together");
        Resources::Load<SoakWatch>("Prefabs/Tools/SelfPlay")->tolerated = tolerated;
        // An empty list would leave nothing to choose from, so the menu then keeps its own.
        if (!modes.IsEmpty())
          Resources::Load<SelfPlayingClientTestMainMenu>("Prefabs/Tools/SelfPlayMenu")->modes = modes;
      });
    }
    Play();
  }

  List<Text> tolerated;  // what the trouble itself logs
  List<Text> modes;      // else all
};
using SelfPlayOnlineRaceTest = SelfPlayOnlineTest;

TEST_F(SelfPlayOnlineTest, TwoMeetOnAServer) {
  walk = {3, 4};
  PlayTogether(2, 4);
  // Rounds that a client plays on its own server aren't counted, so 2 means that both took place
  // on a launched one.
  for (const auto& client : clients) EXPECT_EQ(client->onlineMatches, 2);
}

TEST_F(SelfPlayOnlineRaceTest, TheyRunAlongTheTrack) {
  walk = {3, 4};
  // Longer than the usual 20 s, so that a hero has time to pass a quarter of the track.
  match = 50;
  modes = {"race"};
  PlayTogether(1, 6);
  for (const auto& client : clients) {
    EXPECT_EQ(client->onlineMatches, 1);
    EXPECT_GT(client->raced, 0.25f) << "the doors and the turntables hold him up";
  }
}

TEST_F(SelfPlayOnlineTest, DISABLED_Season) {
  limit = 5000;
  // Must be filled before PlayTogether, which hands the list to the SoakWatch of each client.
  tolerated = {"Refused, as it was told", "(408)",        "[408]", "Nobody is logged in",
               "were not sent",           "more routines"};  // errands may still wait for their next try
  backend->trouble.refused = 13;
  backend->trouble.lost = 29;
  PlayTogether(8, 10);
}

}  // namespace
}  // namespace game
