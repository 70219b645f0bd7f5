/*
 * Kills the game or its backend at random moments and checks that the player loses nothing
 * confirmed and gets nothing twice. The test program starts itself again as a child, in which
 * Spender claims, buys, wins and changes a setting in a loop. Its journal goes on across starts:
 * "born" when it begins, "found" with what the account holds after a log-in, "has" after a deed.
 * The parent times its kills by counting these lines, and in the end compares them in order.
 */
#include <csignal>
#include <fstream>
#include <thread>

#include "app/Programs.h"
#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Payments.h"
#include "backend/client/modules/UserInventory.h"
#include "backend/local/LocalBackend.h"
#include "engine/storage/Preferences.h"
#include "engine/world/Resources.h"
#include "online/Errands.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "support/Sockets.h"
#include "support/TestWorld.h"

namespace game {
namespace {

using Real = std::chrono::steady_clock;

constexpr const char *kHero = "h_panda", *kChest = "c_wooden", *kMission = "add_x_friends";
constexpr int kChestPrice = 350, kFirstCoins = 100, kCoinsOfClaim = 50, kKeysOfClaim = 25;

// One line of a game's journal: what it has "found" after a log-in, or what it "has" confirmed since.
struct Tally {
  std::string word, playerId;
  int claims = 0, chests = 0, matches = 0, settings = 0, coins = 0;

  // Five claims give 100 + 5 * 50 = 350 coins, just enough for a chest, which leaves 0.
  int DueCoins() const { return kFirstCoins + claims * kCoinsOfClaim - chests * kChestPrice; }
};

// ---- The game that is killed

// It claims, buys, wins and changes a setting as fast as it can.
class Spender : public Tracked {
 public:
  Spender(World& world, const std::string& journal, bool isShared)
      : m_World(world), m_Journal(journal, std::ios::app), m_IsShared(isShared) {
    Log::OnLine->Add(this, [this](const Text& line, const Text&, Log::Kind kind) {
      // With a shared backend, outages are part of the test and their warnings no fault. With its
      // own, a single one fails it.
      if (kind != Log::Kind::Info && !m_IsShared) m_Journal << "fault " << line.Str() << std::endl;
    });
    GameEvents::OnBackendAuthenticated->Add(this, [this] { m_IsTallied = false; });
    m_Journal << "born" << std::endl;
  }

  [[noreturn]] void Play() {
    Clone(Resources::Load<Object>("Prefabs/Services/Account"));
    Session().Auth->SetLogInMethod({Session().Auth.get(), &TesselAuth::LogInWithDevice});
    for (;;) {
      if (!m_IsTallied) TakeStock();
      // A failed request clears m_IsTallied, so the next round takes stock before it does anything
      // else.
      if (m_IsTallied && Claim() && Buy()) Win(), ChangeSetting();
    }
  }

 private:
  static TesselManager& Session() { return *TesselManager::Inst(); }
  static tessel::UserInventory& Requests() { return *Session().Client->Inventory; }
  static bool IsNothingOwed() { return !Preferences::Has("owed_rewards"); }

  void TakeStock() {
    // Set before the waiting, so that a log-in or a failed request meanwhile can clear it again
    // and Play repeats this.
    m_IsTallied = true;
    // A payment that a kill has cut off has to be settled first, or it would change the amounts
    // after they were noted.
    Await([] { return Errands::IsSignedIn() && !Session().Client->Payments->AreUnderWay(); });
    TesselUserInventory& own = *Session().Inventory;
    if (!own.Heroes.Find(kHero)->IsUnlocked() && !Ask(Requests().ChooseInitialHero, {.heroId = kHero})) return;
    m_Has = {.playerId = LocalPlayerInfo::PlayerID().Str(),
             .claims = own.GetItemAmount("KE") / kKeysOfClaim,
             .chests = own.GetItemAmount(kChest),
             .matches = own.Heroes.Find(kHero)->trophy,
             .settings = Preferences::GetInt("setting"),
             .coins = own.Coins.Value};
    Note("found");
  }
  bool Claim() {
    auto item = [](const char* id, int amount) { return Shared<TheoreticalItem>::Make(id, amount); };
    return Ask(Requests().ClaimMissionReward,
               {.trackerId = kMission, .rewards = {item("CO", kCoinsOfClaim), item("KE", kKeysOfClaim)}}) &&
           Confirm(m_Has.claims);
  }
  bool Buy() {
    // Too few coins count as success, so the round goes on to the win without a purchase.
    return m_Has.DueCoins() < kChestPrice ||
           (Ask(Requests().PurchaseItem, {.storeShelf = "CHESTS", .storeId = 102}) && Confirm(m_Has.chests));
  }
  void Win() {
    Requests().GrantMatchReward.Insist({.heroId = kHero, .trophies = 1});
    Confirm(m_Has.matches);  // the result screen shows it from now on
    // Waits until the reward is no longer owed, so a kill finds one open win at most.
    Await(IsNothingOwed);
  }
  void ChangeSetting() {
    Preferences::SetInt("setting", m_Has.settings + 1);
    Frame();
    Confirm(m_Has.settings);
  }

  template <class TRequest>
  bool Ask(tessel::CloudRequest<TRequest>& operation, TRequest request) {
    // Stays empty until an answer comes. The callbacks refer to this local, so the method must not
    // return before one of them has run. A failure sets it to false, which also ends the waiting.
    std::optional<bool> isDone;
    operation.Execute(
        request, [&](const tessel::Response&) { isDone = true; },
        [&](const tessel::ErrorResponse&) { isDone = m_IsTallied = false; });
    Await([&] { return isDone.has_value(); });
    return *isDone;
  }
  bool Confirm(int& count) {
    ++count;
    Note("has");
    return true;
  }
  // The endl hands each line to the system at once; a line still in the stream's buffer would die
  // with the process.
  void Note(const char* word) {
    m_Journal << word << ' ' << m_Has.playerId << ' ' << m_Has.claims << ' ' << m_Has.chests << ' ' << m_Has.matches
              << ' ' << m_Has.settings << ' ' << m_Has.coins << std::endl;
  }

  void Await(const std::function<bool()>& test) {
    while (!test()) Frame();
  }
  // An outage passes quickly; a backend that is there gets the time that it needs.
  void Frame() {
    // The parent's id changes when the test that started this game is gone. The game then ends by
    // itself, as Play has no end.
    if (getppid() != m_Parent) _exit(1);
    Clock::SetUtc(std::time(nullptr) * 1000);
    m_World.Frame(m_IsShared ? kStep : 0.1);  // slower than any limit
    AwaitSockets();
    if (m_IsShared)
      std::this_thread::sleep_for(std::chrono::milliseconds(Session().Client->Client->Connected() ? 5 : 0));
  }

  World& m_World;
  std::ofstream m_Journal;
  const bool m_IsShared;
  const pid_t m_Parent = getppid();
  bool m_IsTallied = false;
  Tally m_Has;
};

// Not a test: the tests below start it as a program of its own.
TEST(KilledGame, DISABLED_Plays) {
  // Without a folder somebody is running the disabled tests by hand, and Play would never return.
  const char *folder = std::getenv("KILLED_FOLDER"), *endpoint = std::getenv("KILLED_ENDPOINT");
  if (!folder) GTEST_SKIP();
  WorldSettings settings = TestWorld::Settings();
  settings.data = Files::Path(folder) / "data";
  settings.seed = 0;
  World world(settings);
  // The endpoint's pointer serves as isShared: null, and so false, when the game brings its own
  // backend, which then dies with it.
  Spender spender(world, Files::Path(folder) / "journal", endpoint);
  std::optional<tessel::LocalBackend> own;
  WorldSettings::Current->arguments = {"-endpoint", endpoint ? endpoint : own.emplace().Endpoint().Str()};
  spender.Play();
}

// ---- Who kills it

struct KillTest : TestWorld {
  void NewDevice() { std::filesystem::create_directory(folder = Files::DataFolder() / std::to_string(++devices)); }

  void StartGame(std::optional<std::string> endpoint = {}) {
    game.emplace(ChildProcess::kOwnProgram,
                 ProcessPlan{.arguments = {"--gtest_filter=KilledGame.*", "--gtest_also_run_disabled_tests"},
                             .environment = {{"KILLED_FOLDER", folder}, {"KILLED_ENDPOINT", endpoint}}});
  }
  static void Kill(std::optional<ChildProcess>& process, Real::duration within) {
    // A random part of the time, in thousandths: of 100 ms, a draw of 370 waits 37 ms.
    std::this_thread::sleep_for(within * Random::Int(0, 1000) / 1000);
    EXPECT_TRUE(process->IsRunning());
    process->Kill();
    process.reset();
  }

  int Count(std::string_view word) const {
    std::ifstream journal(folder / "journal");
    int count = 0;
    for (std::string line; std::getline(journal, line);) count += line.starts_with(word);
    return count;
  }
  // How long it took.
  Real::duration AwaitLines(std::string_view word, int count) {
    auto start = Real::now();
    // Gives up early when the game has ended by itself; the check below then fails.
    while (Count(word) < count && game->IsRunning() && Real::now() < start + std::chrono::minutes(2))
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    EXPECT_GE(Count(word), count) << word;
    return Real::now() - start;
  }

  // One deed may have been done and not yet confirmed.
  void ExpectNothingLostOrDoubled() const {
    std::ifstream journal(folder / "journal");
    // Starts with zeros and no player, so the first "found" may show one deed of a kind at most.
    Tally last;
    for (std::string line; std::getline(journal, line);) {
      SCOPED_TRACE(line);
      Tally now;
      std::istringstream(line) >> now.word >> now.playerId >> now.claims >> now.chests >> now.matches >> now.settings >>
          now.coins;
      EXPECT_NE(now.word, "fault");
      if (now.word == "found") {
        EXPECT_TRUE(last.playerId.empty() || now.playerId == last.playerId);
        // After 3 confirmed claims, 3 or 4 may be found: 2 would be a loss, and 5 a deed done
        // twice.
        for (int Tally::*count : {&Tally::claims, &Tally::chests, &Tally::matches, &Tally::settings})
          EXPECT_TRUE(now.*count == last.*count || now.*count == last.*count + 1) << "after " << last.*count;
        EXPECT_EQ(now.coins, now.DueCoins());
      }
      if (now.word == "found" || now.word == "has") last = now;
    }
  }

  // On each device twice while it starts for the first time, then at work.
  void KillGames(int deviceCount, int killsAtWork) {
    NewDevice();
    StartGame();
    AwaitLines("born", 1);
    const Real::duration firstStart = AwaitLines("found", 1);
    Kill(game, {});
    for (int device = 0; device < deviceCount && !HasFailure(); ++device) {
      NewDevice();
      for (int start = 1; start <= 2; ++start) {
        StartGame();
        AwaitLines("born", start);
        // If the first start took 4 s, the first kill falls within 2 s and the second within 4 s.
        Kill(game, firstStart * start / 2);
      }
      for (int kill = 0; kill <= killsAtWork && !HasFailure(); ++kill) {  // the last one only looks
        int found = Count("found"), confirmed = Count("has");
        StartGame();
        AwaitLines("found", found + 1);
        // Waits for eight more deeds, then uses the time that they took as the range for the kill,
        // so it can hit any step of a round.
        Kill(game, AwaitLines("has", confirmed + 8));
      }
      ExpectNothingLostOrDoubled();
    }
  }

  void KillBackends(int kills) {
    NewDevice();
    uint16_t port = FreePort();
    std::optional<ChildProcess> backend;
    StartGame("127.0.0.1:" + std::to_string(port));
    for (int kill = 0; kill <= kills && !HasFailure(); ++kill) {
      // Counted before the backend starts, since a quick log-in would otherwise be counted already
      // and the wait be for one more.
      int found = Count("found");
      // The same port and folder each time, as the game runs on and has to find its account there
      // again.
      backend.emplace(GameProgram(), BackendPlan(port, folder / "shared"));
      AwaitLines("found", found + 1);
      AwaitLines("has", Count("has") + 4);
      Kill(backend, std::chrono::milliseconds(100));
    }
    Kill(game, {});
    ExpectNothingLostOrDoubled();
  }

  Files::Path folder;
  int devices = 0;
  std::optional<ChildProcess> game;
};

using KilledBackendTest = KillTest;

TEST_F(KillTest, TheGameStartsAgainWithAllThatItHadConfirmed) { KillGames(1, 5); }
TEST_F(KillTest, DISABLED_AHundredTimes) { KillGames(10, 8); }

TEST_F(KilledBackendTest, ItsPlayerComesBackWithAllThatItHadConfirmed) { KillBackends(4); }
TEST_F(KilledBackendTest, DISABLED_AHundredTimes) {
  for (int player = 0; player < 25; ++player) KillBackends(4);  // none wins faster than a shared backend believes
}

}  // namespace
}  // namespace game
