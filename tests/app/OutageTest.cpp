/*
 * Plays a client against a backend that is stopped, refuses, or answers late, and looks whether
 * the player gets back to a usable menu with the right balances. Begin starts a trouble and End
 * lifts it, waits for the sign-in and closes a popup. Both must get the same Trouble, because a
 * stopped backend has to be started again. The tests at the result screen share FinishAMatchWhile,
 * which compares the coins stored at the backend before and after a match.
 */
#include "backend/client/messaging/NetworkClient.h"
#include "backend/local/matches/LocalMatches.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "match/rules/ModeManagerBase.h"
#include "menu/economy/Shopper.h"
#include "net/NetworkServer.h"
#include "online/Errands.h"
#include "online/MatchSearch.h"
#include "online/ping/PingRegionManager.h"
#include "online/records/HostedModes.h"
#include "support/ServerWorld.h"

namespace game {
namespace {

// A player whose backend is in trouble, wherever he is. He only presses what he sees.
struct OutageTest : Shopper {
  enum Trouble { Away, Refusing, Late };

  OutageTest() {
    Log::OnLine->Add([this](const Text& line, const Text&, Log::Kind kind) {
      auto isIn = [&](const char* part) { return line.Contains(part); };
      // An error line is passed to ExpectLine when it contains one of the listed parts; an error
      // with any other wording isn't excused here.
      if (kind == Log::Kind::Error && std::ranges::any_of(kOfTheTrouble, isIn)) ExpectLine(line);
    });
  }

  void Begin(Trouble trouble) {
    if (trouble == Away) return StopBackend();
    // Late gives a delay of 17 without refusal, Refusing gives no delay. Away never gets here, as
    // its backend doesn't run.
    Backend().trouble = {.delay = trouble == Late ? 17.0 : 0, .refused = trouble == Refusing};
  }
  // Until nothing is under way any more.
  void End(Trouble trouble) {
    if (trouble == Away) StartBackend();
    Backend().trouble = {};
    // 18 outlasts the 17 of Late, so an answer held back when the trouble ends can still arrive
    // before the sign-in is awaited.
    Run(trouble == Refusing ? 6 : 18);
    Await(Errands::IsSignedIn);
    Dismiss();
  }
  void Dismiss() {
    if (!UIPopup::Main()->IsOpen()) return;
    Run(0.3);
    TapText("Ok");
    Run(0.3);
  }

  // Works from Home and from Modes, where an interrupted search leaves him: only at Home is the
  // extra tap on Play needed. The calls go through player, so a second player can search as well.
  void Search(MenuPlayer& player) {
    Await([&] { return player.In([] { return PingRegionManager::Inst()->IsReady(); }); });
    if (player.CurrentScreen() == "Home") player.Tap("Home/Play");
    Run(0.5);
    player.Tap("Modes/Action");
  }
  static bool IsFighting() {
    // HasInstance comes first, because Inst() is meant for a loaded match and this is also asked
    // from the menu.
    return ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active;
  }
  void GoHomeFromTheResult() {
    Run(4);
    for (const char* button : {"Continue", "Earnings/Exit"}) {
      // A popup about the trouble may lie over the button, so it goes before each tap; without
      // one, Dismiss returns at once.
      Dismiss();
      Tap(button);
      Run(0.5);
    }
    AwaitMenu();
  }

  // From the match's last moment until he is back at home.
  void FinishAMatchWhile(Trouble trouble) {
    Search(*this);
    Await(IsFighting);
    Run(7);  // the introductions
    // Read before the trouble and the reward. With 100 coins and a reward of 20 the backend must
    // end at exactly 120, so a lost reward fails as well as one that is booked twice.
    int coins = AtBackend().currency["CO"];
    Begin(trouble);
    Run(0.2);
    ModeManagerBase::Inst()->FinishMatch();
    Await([] { return FinalResultUI::lastReward->has_value(); });
    int reward = (*FinalResultUI::lastReward)->coins;
    ASSERT_GT(reward, 0);
    GoHomeFromTheResult();
    End(trouble);
    EXPECT_EQ(AtBackend().currency["CO"], coins + reward);
    ExpectTrueBalances();
    EXPECT_EQ(CurrentScreen(), "Home");
  }

  static constexpr const char* kOfTheTrouble[] = {"Refused, as it was told", "(408)", "[408]", "has no listener"};
};

// Each is a suite of its own, so that they run side by side.
using MenuOutageTest = OutageTest;
using SearchOutageTest = OutageTest;
using AwayAtTheResultTest = OutageTest;
using RefusingAtTheResultTest = OutageTest;
using LateAtTheResultTest = OutageTest;

// Opens matches at the backend, so that a search leads to a server launched there and not to one
// in the player's own world.
struct MatchOutageTest : OutageTest {
  MatchOutageTest() {
    Backend().matches->Open(std::make_unique<WorldLauncher>(), HostedModes(Backend().rules.titleData));
  }
};

TEST_F(MenuOutageTest, APriceComesBackAtOnceWhenTheBackendRefuses) {
  Give({{"CO", 1000}});
  Tap("Home/Shop");
  Run(0.6);
  Begin(Refusing);
  Buy("Chests/c_wooden");
  Run(6);
  // Compared before End: the price has to be back while the backend still refuses, not after the
  // next sign-in.
  EXPECT_EQ(Inventory().Coins, AtBackend().currency["CO"]);
  End(Refusing);
  ExpectTrueBalances();
}

// A line "Nobody is logged in" would fail it.
TEST_F(MenuOutageTest, NothingIsAskedWhileTheSignInIsRefused) {
  Begin(Refusing);
  // Cutting the connection forces a new sign-in, and that is what gets refused.
  Session().Client->Client->Disconnect();
  Await([&] { return Shows("#error_busy"); });
  Backend().trouble = {};
  Scenes::Load("MainMenu");
  Run(11);
  // The backend has stopped refusing, but the client isn't signed in yet after 11 s. The menu was
  // loaded within this gap, so a request sent too early would show here.
  EXPECT_FALSE(Errands::IsSignedIn());
  Await(Errands::IsSignedIn);
}

TEST_F(MenuOutageTest, TheNewsOfItEndsWithIt) {
  Begin(Away);
  Await([&] { return UIPopup::Toast()->IsOpen(); });
  double told = Clock::Now();
  StartBackend();
  Await(Errands::IsSignedIn);
  // The toast closes by itself after a while, so its absence means something only if the sign-in
  // came back in less than 5 s.
  ASSERT_LT(Clock::Now() - told, 5) << "it would have gone by itself";
  Run(0.5);
  EXPECT_FALSE(Shows("#unable_to_connect"));
}

TEST_F(SearchOutageTest, HeCanSearchAgain) {
  for (Trouble trouble : {Away, Refusing}) {
    Search(*this);
    ASSERT_TRUE(Session().Search->IsAwaitingMatch());
    Begin(trouble);
    Run(3);
    // After Away the search is over and he stands at Modes, ready for the next round. After
    // Refusing nothing is ended: the same search goes on and must reach a match once the trouble
    // is lifted.
    if (trouble == Away) {
      End(trouble);
      EXPECT_EQ(CurrentScreen(), "Modes");
    }
  }
  Backend().trouble = {};
  Await(IsFighting);
}

TEST_F(AwayAtTheResultTest, TheRewardComesOnce) { FinishAMatchWhile(Away); }
TEST_F(RefusingAtTheResultTest, TheRewardComesOnce) { FinishAMatchWhile(Refusing); }
TEST_F(LateAtTheResultTest, TheRewardComesOnce) { FinishAMatchWhile(Late); }

TEST_F(MatchOutageTest, WhenTheServersGoWithTheirBackendHeIsAtHomeAndPlaysOn) {
  MenuPlayer& kim = AddPlayer();
  kim.Enter();
  Search(kim);
  Search(*this);
  Await(IsFighting);
  ASSERT_FALSE(net::NetworkServer::IsActive());
  // The other player leaves first, so that only this one lives through the loss of the server.
  RemovePlayer(kim);
  Begin(Away);
  Await([&] { return CurrentScreen() == "Home"; });
  End(Away);
  Search(*this);
  Await(IsFighting);
}

}  // namespace
}  // namespace game
