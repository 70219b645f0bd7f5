/*
 * Runs the play button and the search screen against a local backend whose answers can be delayed,
 * refused or lost, and compares what the player sees with the tickets the backend holds.
 * SearchTest opens the Modes screen, from which its helpers start a search alone, with ready mates
 * or through a broken line. Tests then set Backend().trouble, act, clear it, and wait until
 * tickets and screen agree; the trouble is shared by all players of a test and stays until it is
 * overwritten. HastyTest repeats quick taps under various events, and AnySearchTest draws its
 * steps by lot.
 */
#include <random>

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Matchmaker.h"
#include "backend/local/matches/LocalTickets.h"
#include "backend/protocol/Statuses.h"
#include "match/session/GameServerConnector.h"
#include "match/session/MatchHost.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/play/PlayButton.h"
#include "menu/social/rooms/Host.h"
#include "net/NetworkServer.h"
#include "online/Errands.h"
#include "online/MatchSearch.h"
#include "online/TesselAuth.h"
#include "online/ping/PingRegionManager.h"
#include "online/social/TesselTeams.h"
#include "support/Words.h"
#include "ui/localization/PlayerName.h"
#include "ui/windows/Attention.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

// What the player sees of his search is what the backend does, however badly they hear each other.
struct SearchTest : Host {
  // The region manager is ready before the Modes screen opens, so no test taps "Start" earlier
  // than that.
  void SetUp() override {
    Host::SetUp();
    Await([] { return PingRegionManager::Inst()->IsReady(); });
    Tap("Home/Play");
  }
  // True while the backend holds a ticket of anybody, a taken one included, so it speaks of the
  // whole backend and not of one player.
  bool IsSearchedFor() { return !Backend().tickets->all.empty(); }
  void Start() {
    TapText("Start");
    Await([&] { return CurrentScreen() == "Search"; });
  }
  MenuPlayer& LeadKim() {  // who is ready
    MenuPlayer& kim = Arrive("Kim");
    Lead({&kim});
    return kim;
  }
  // `me` goes first, which makes him the leader. Each mate sets himself ready in his own world,
  // but the wait is for the leader's session to see it, because his start is judged by what he
  // knows of them.
  void Lead(const std::vector<MenuPlayer*>& mates) {
    std::vector<MenuPlayer*> team{&me};
    team.insert(team.end(), mates.begin(), mates.end());
    FormTeam(team);
    for (MenuPlayer* mate : mates) {
      mate->In([] { PlayButton::Teams().SetReady(true); });
      Await([&] { return Session().Teams->GetMemberStatus(IdOf(*mate))->ImReady; });
    }
  }
  // Returns only when both stand on the search screen, as a mate gets there later than the leader.
  MenuPlayer& SearchWithKim() {
    MenuPlayer& kim = LeadKim();
    Start();
    Await([&] { return kim.CurrentScreen() == "Search"; });
    return kim;
  }
  // Answers are 1.5 s away and the line is cut straight after the tap, so no answer to it can have
  // come. `meanwhile` runs while he is offline. It returns once he is signed in, with answers 0.12
  // s away from then on, so a caller still has to wait for the search itself.
  void StartInAnOutage(const std::function<void()>& meanwhile) {  // it is asked for when he is back
    Backend().trouble.delay = 1.5;
    TapText("Start");
    Session().Client->Client->Disconnect();
    meanwhile();
    Frame();
    Await([] { return Errands::IsSignedIn(); });
    // Signing in again has taken more than 2 s, and the search still counts from his tap, not from
    // his return.
    EXPECT_GT(Clock::Real() - PlayButton::Search().StartedAt(), 2);
    Backend().trouble.delay = 0.12;
  }
  // Looks every 0.1 s, not just at the end, so that a search screen which comes and goes is caught
  // as well. The ASSERT leaves only this helper; the test that called it goes on.
  void ExpectNoSearch(double seconds) {
    for (double end = Clock::Real() + seconds; Clock::Real() < end; Run(0.1)) ASSERT_EQ(CurrentScreen(), "Modes");
    EXPECT_EQ(TextOf("Modes/Action"), "Start");
  }
};

// Two rounds for each kind of fault: first he takes the start back before its answer, then he
// cancels a search that already runs. In both the cancel meets the fault, and the ticket must
// still go without another tap.
TEST_F(SearchTest, ACancelIsRepeatedUntilItIsHeard) {
  auto& trouble = Backend().trouble;
  // The pointers lead into the one trouble object, so `trouble = {}` clears the fault they point
  // to. It clears the delay too, which is why that is set anew in each pass.
  for (int* fault : {&trouble.refused, &trouble.lost}) {
    SCOPED_TRACE(fault == &trouble.lost ? "lost" : "refused");
    trouble.delay = 0.8;
    TapText("Start");
    Tap("Modes/Action");  // before the answer
    // The ticket has to stand before the fault is set, or the fault could meet the start instead
    // of the cancel.
    Await([&] { return IsSearchedFor(); });
    *fault = 1;
    ExpectNoSearch(2);
    // For these two seconds he sees "Start" while the backend still searches: the screen follows
    // his wish, and the cancel is repeated behind it.
    EXPECT_TRUE(IsSearchedFor());
    trouble = {};
    // Being signed in is part of the condition, because a "Start" tapped without it brings only a
    // notice to wait.
    Await([&] { return !IsSearchedFor() && Errands::IsSignedIn(); });
    ExpectNoSearch(1);

    Start();
    *fault = 1;
    TapText("Cancel");
    // What he sees during this second is left open; Modes is required only after the ticket has
    // gone.
    Run(1);
    trouble = {};
    Await([&] { return !IsSearchedFor() && Errands::IsSignedIn(); });
    Run(1);
    ExpectNoSearch(1);
  }
}

// With answers 6 s away, taps one, three and five start the search and taps two and four take it
// back. After the third start a tap 0.5 s later is ignored, and one that comes 1.1 s after that
// counts again.
TEST_F(SearchTest, WhoInsistsCanStillTakeItBackBeforeTheAnswer) {
  Backend().trouble.delay = 6;
  for (int tap = 0; tap < 5; ++tap) Tap("Modes/Action");
  EXPECT_TRUE(PlayButton::ImReady()) << "he has started it for the third time";
  Run(0.5);
  Tap("Modes/Action");
  EXPECT_TRUE(PlayButton::ImReady()) << "his thumb goes on";
  Run(1.1);
  Tap("Modes/Action");
  EXPECT_FALSE(PlayButton::ImReady());
  // Seven seconds outlast the delay of six, so the late answer to his start falls into this time
  // and must not open the search.
  ExpectNoSearch(7);
  Await([&] { return !IsSearchedFor(); });
}

TEST_F(SearchTest, WhoTapsOnAndOnOverASlowLineGetsHisMatch) {
  for (const double pause : {0.45, 0.85}) {
    SCOPED_TRACE(pause);
    Backend().trouble.delay = 2;
    // Nobody else searches, so he ends up hosting a match with bots: his own server runs and no
    // scene is loading any more.
    auto isInMatch = [] { return net::NetworkServer::IsActive() && !UISceneLoader::IsLoading(); };
    // The button is clicked only on the Modes screen. Once the search is open the loop just waits,
    // until he is in the match or 30 s have passed.
    for (const double end = Clock::Real() + 30; Clock::Real() < end && !isInMatch(); Run(pause))
      if (CurrentScreen() == "Modes") MenuManager::Inst()->playButton->OnClicked();
    ASSERT_TRUE(isInMatch());
    // Cleared before he leaves, so that the way back to the menu isn't slowed; the tap on
    // "Home/Play" then restores the screen the next pass begins on.
    Backend().trouble = {};
    GameServerConnector::Inst()->ExitToMenu();
    Await([] { return !UISceneLoader::IsLoading(); });
    AwaitMenu();
    Tap("Home/Play");
  }
}

// What happens while he taps "Start" on and on: each second tap takes the search back, until he starts it for the third
// time before the first answer.
struct HastyTest : SearchTest, Tracked, testing::WithParamInterface<const char*> {
  // One side is a string_view, so the characters are compared and not the pointers.
  bool Is(std::string_view event) const { return GetParam() == event; }
  void SetUp() override {
    SearchTest::SetUp();
    // Whether such an error comes at all depends on the timing, so it is announced when it appears
    // and not beforehand. The return keeps a line with both codes from being announced twice.
    Log::OnLine->Add(this, [this](const Text& line, const Text&, Log::Kind kind) {
      for (const char* code : {"408", "423"})
        if (kind == Log::Kind::Error && line.Contains(code)) return ExpectLine(code);
    });
    if (!Is("team") && !Is("mate leaves")) return;
    m_Kim = &LeadKim();
  }
  // Called 0.1 s after each tap, counted from zero, so `tap == 1` is the second one, which takes
  // the first start back. The trouble is reset before each tap, so "refused" has to be set here
  // every time, while "lost" applies to that second tap alone.
  void Happen(int tap) {
    auto& tickets = Backend().tickets->all;
    if (Is("refused")) Backend().trouble.refused = 2;
    if (Is("lost")) Backend().trouble.lost = tap == 1;
    if (Is("cut") && tap == 1) Session().Client->Client->Disconnect();
    if (Is("mate leaves") && tap == 1) m_Kim->In([this] { m_Kim->Session().Teams->Leave(); });
    if (Is("match") && !tickets.empty()) tickets.back().isTaken = true;  // and can't be cancelled any more
  }
  // Keeps `isWanted` in step with what his tap means. Whether the search was on has to be read
  // before the click, which changes it. The first tap leads to Asked and gives true, the second
  // finds it on and gives false. Once he insists, a further tap doesn't count as taking it back,
  // and the state Asked keeps it true.
  void Tap(bool& isWanted) {
    if (CurrentScreen() == "Search") return;  // nothing lies there
    const bool wasOn = PlayButton::ImReady() && !PlayButton::Search().IsInsistedOn();
    MenuManager::Inst()->playButton->OnClicked();
    if (wasOn) isWanted = false;
    if (PlayButton::Search().State() == SearchState::Asked) isWanted = true;
  }
  void Wait(double seconds) {
    // Stops at 0.01 and not at zero, so that the rounding left by subtracting 0.1 again and again
    // can't add a step: 0.6 s are six steps.
    for (; seconds > 0.01; seconds -= 0.1) {
      GameServerConnector::Inst()->KeepSearching();
      Run(0.1);
    }
  }

  // Null for events without a team, which the test uses to choose its last pause.
  MenuPlayer* m_Kim = nullptr;
};
INSTANTIATE_TEST_SUITE_P(, HastyTest, testing::Values("", "refused", "lost", "cut", "team", "mate leaves", "match"));

// Eight rounds for each event: two delays, two pauses and two numbers of taps. A round has to
// leave no ticket, a team as before and the Modes screen, since the next one starts from there.
TEST_P(HastyTest, HisLastTapCounts) {
  // In the other cases the event may have the last word, so there the screen isn't required to
  // equal his wish, only to agree with the tickets.
  const bool isSure = Is("") || Is("team");
  for (const double delay : {0.12, 1.0})
    for (const double pause : {0.3, 0.7})
      for (const int taps : {4, 5}) {
        SCOPED_TRACE(Format("{0} taps, {1} s apart, answers after {2} s", taps, pause, delay).Str());
        bool isWanted = false;
        for (int tap = 0; tap < taps; ++tap) {
          Backend().trouble = {.delay = delay};
          Tap(isWanted);
          Wait(0.1);
          Happen(tap);
          Wait(pause - 0.1);
        }
        // Five taps always leave him wanting it, four may not. With answers after 1 s and taps 0.3
        // s apart the fourth comes at 0.9 s and takes the second start back; with answers after
        // 0.12 s the search is open by then and the tap does nothing.
        if (isSure && taps > 4) EXPECT_TRUE(isWanted);
        Backend().trouble = {};
        Await([] { return Errands::IsSignedIn(); });
        Wait(2.5);
        const bool isOn = CurrentScreen() == "Search";
        EXPECT_EQ(IsSearchedFor(), isOn);
        if (isSure) EXPECT_EQ(isOn, isWanted);
        // A search he doesn't want may stay open only where a match has taken the ticket, as that
        // can't be cancelled.
        if (!isWanted && !Is("match")) EXPECT_FALSE(isOn);
        if (isOn) {
          // The "match" event may have marked the ticket as taken, and then "Cancel" would not end
          // it.
          Backend().tickets->all.back().isTaken = false;
          TapText("Cancel");
        }
        Await([&] { return !IsSearchedFor() && CurrentScreen() != "Search"; });
        // Kim left in this round, so the team is formed and made ready again for the next.
        if (Is("mate leaves")) Lead({m_Kim});
        // Named in full because the Tap of this struct hides the one that takes a path.
        if (CurrentScreen() == "Home") MenuPlayer::Tap("Home/Play");
        Run(m_Kim ? 10 : 0.5);  // a team is told of so much and no more
      }
}

// A taken ticket can't be cancelled, so his "Cancel" has no lasting effect and the search screen
// stands a second later. Only when the backend ends the ticket does he come back to Modes. `held`
// is not to be used after End.
TEST_F(SearchTest, WhoCancelsTooLateSeesThatItGoesOn) {
  Start();
  tessel::LocalTicket& held = Backend().tickets->all.back();
  held.isTaken = true;  // a server starts for him
  TapText("Cancel");
  Run(1);
  EXPECT_EQ(CurrentScreen(), "Search");
  Backend().tickets->End(held);
  Await([&] { return CurrentScreen() == "Modes"; });
  ExpectNoSearch(1);
}

// The first Back ends the search. The second, made as soon as Modes appears, is swallowed so that
// it doesn't carry him on to Home; 0.4 s later Back works again.
TEST_F(SearchTest, BackTwiceInHasteEndsItAndNoMore) {
  Start();
  Back();
  Await([&] { return CurrentScreen() == "Modes"; });
  Back();
  EXPECT_EQ(CurrentScreen(), "Modes");
  Run(0.4);
  Back();
  EXPECT_EQ(CurrentScreen(), "Home");
}

// In the first half he signs out and his ticket goes with him. In the second a mate does, and the
// leader's ticket has to outlast it.
TEST_F(SearchTest, WhoSignsOutEndsHisOwnButNotHisMates) {
  Start();
  Session().Auth->ForgetAndReloadScene();
  Await([&] { return !IsSearchedFor(); });
  AwaitPart(me, "LogIn/Guest");
  Tap("LogIn/Guest");
  AwaitMenu();
  Tap("Home/Play");
  SearchWithKim().In([] { TesselManager::Inst()->Auth->ForgetAndReloadScene(); });
  Run(0.5);
  EXPECT_TRUE(IsSearchedFor());
}

// Bots wait for his answer, and then for her.
TEST_F(SearchTest, AFriendWhomHeLetsInLateIsntLeftForBots) {
  MenuPlayer& kim = Arrive("Kim");
  Befriend(me, kim);
  Session().Teams->Create();
  Await([&] { return TeamSize(me) == 1; });
  Backend().trouble.delay = 0.12;
  Start();
  kim.In([id = IdOf(me)] { Social::Teams().SendJoinRequest(id); });
  AwaitText(me, "Kim</color> wants to join your team");
  // One second longer than bots are due to take, so only the unanswered question can have kept
  // them away.
  Run(MatchHost::SecondsUntilBots() + 1);
  Answer(me, "Accept");
  AwaitText(me, PlayButton::teamHasChanged.Value());
  // Time enough for a match with bots to show itself, had the search not ended when the team
  // changed.
  Run(4);
  ExpectNoSearch(1);
  EXPECT_EQ(TeamSize(me), 2);
}

// The friend arrives one step later here, when the search has already turned to bots; the change
// of team still has to stop it.
TEST_F(SearchTest, AFriendWhoComesWhileBotsAreCalledIsntLeftForThem) {
  MenuPlayer& kim = Arrive("Kim");
  Session().Teams->Create();
  Await([&] { return TeamSize(me) == 1; });
  Backend().trouble.delay = 0.12;
  Start();
  Await([] { return PlayButton::Search().State() == SearchState::CallingBots; });
  // Its condition never becomes false, so his attention stays taken and the bots' match can't
  // begin before Kim has joined.
  Attention::Enter(MenuManager::Inst()->playButton.Get(), Attention::Prize, [] { return true; });
  Run(0.5);
  kim.In([id = Session().Teams->Current->GroupId] { Social::Teams().Join(id); });
  AwaitText(me, PlayButton::teamHasChanged.Value());
  ExpectNoSearch(1);
}

TEST_F(SearchTest, ALeaderWhoLeavesTakesItWithHim) {
  MenuPlayer& kim = SearchWithKim();
  Session().Teams->Leave();
  Await([&] { return !IsSearchedFor() && CurrentScreen() == "Modes" && kim.CurrentScreen() != "Search"; });
  ExpectNoSearch(1);
  // The readiness she gave as a mate must not pass for a start of her own.
  EXPECT_FALSE(kim.In(&PlayButton::ImReady)) << "she leads now";
}

TEST_F(SearchTest, AMateWhoTakesReadyBackAsItStartsIsntDrawnIn) {
  MenuPlayer& kim = LeadKim();
  Backend().trouble.delay = 0.5;
  // For a mate this button takes readiness back. With answers half a second away the leader still
  // sees her as ready when he taps, so his start gets as far as Asked and is ended afterwards.
  kim.Tap("Home/Play");
  TapText("Start");
  EXPECT_EQ(PlayButton::Search().State(), SearchState::Asked);
  AwaitText(me, Words("Not everyone is ready"));
  Await([&] { return !IsSearchedFor() && kim.CurrentScreen() == "Home"; });
  ExpectNoSearch(1);
  EXPECT_FALSE(kim.In(&PlayButton::ImReady));
  // The same button makes her ready again, and a new start goes through, so the failed one has
  // left nothing behind.
  kim.Tap("Home/Play");
  Await([&] { return Session().Teams->GetMemberStatus(IdOf(kim))->ImReady; });
  Start();
}

TEST_F(SearchTest, AMateWhoTakesReadyBackDuringItsLeadersOutageIsntDrawnIn) {
  MenuPlayer& kim = Arrive("Kim");
  Lead({&Arrive("Lou"), &kim});
  StartInAnOutage([&] { kim.Tap("Home/Play"); });
  AwaitText(me, Words("Not everyone is ready"));
  // The notice names Kim alone, though Lou is in the team as well: only those who aren't ready are
  // listed.
  EXPECT_EQ(UIPopup::Notification()->titleText->GetTextValue(),
            Words("Not everyone is ready") + "<br>" + PlayerName::Coloured("Kim"));
  Await([&] { return !IsSearchedFor() && kim.CurrentScreen() == "Home"; });
  ExpectNoSearch(1);
  EXPECT_FALSE(kim.In(&PlayButton::ImReady));
}

// The counterpart of the two tests above: some time after the start, a mate's readiness no longer
// decides whether the search goes on.
TEST_F(SearchTest, AMateWhoSeemsUnreadyLaterDoesntEndIt) {
  MenuPlayer& kim = LeadKim();
  StartInAnOutage([] {});
  Await([&] { return CurrentScreen() == "Search"; });
  Run(2.1);
  kim.In([] { PlayButton::Teams().SetReady(false); });  // as a broken line may say
  Await([&] { return !Session().Teams->GetMemberStatus(IdOf(kim))->ImReady; });
  Run(1);
  EXPECT_TRUE(IsSearchedFor());
  EXPECT_EQ(CurrentScreen(), "Search");
}

TEST_F(SearchTest, ALeaderWhoseLineBreaksAsItStartsFindsAllReadyAgain) {
  Lead({&Arrive("Kim"), &Arrive("Lou")});
  Run(6);  // after which a line is renewed at once
  Start();
  Backend().server.TransportDisconnect(*Backend().sessions.ConnectionOf(IdOf(me)));
  // First away from the search screen, then back to it. Without the first wait the second would be
  // met at once, before he has noticed the break. Nobody taps in between, so the return is the
  // search's own doing.
  Await([&] { return CurrentScreen() != "Search"; });
  Await([&] { return CurrentScreen() == "Search"; });
  Run(2);
  EXPECT_EQ(CurrentScreen(), "Search");
}

TEST_F(SearchTest, AStartThatIsLostWithTheLineIsAskedAgain) {
  Backend().trouble.lost = 1;
  TapText("Start");
  Session().Client->Client->Disconnect();
  // One frame passes while the fault is still set, and only then is the trouble cleared.
  Frame();
  Backend().trouble = {};
  const double start = Clock::Real();
  Await([&] { return CurrentScreen() == "Search"; });
  EXPECT_LT(Clock::Real() - start, 10);
  // Asking again must not leave a second ticket beside the first.
  EXPECT_EQ(Backend().tickets->all.size(), 1u);
}

// Unlike a start that was already asked for, a tap made while he is signed out isn't kept: the
// state stays None, and he has to tap again once he is back.
TEST_F(SearchTest, WhoIsntSignedInHearsThatHeMustWait) {
  Session().Client->Client->Disconnect();
  Frame();
  TapText("Start");
  EXPECT_EQ(PlayButton::Search().State(), SearchState::None);
  EXPECT_EQ(UIPopup::Notification()->titleText->GetTextValue(), Words("Wait a moment"));
  Await([] { return Errands::IsSignedIn(); });
  Start();
}

TEST_F(SearchTest, ItGoesOnInAMinimisedWindow) {
  MenuPlayer& kim = Arrive("Kim");
  auto minimise = [&](bool isMinimised) { kim.In([=] { World::Current().SetPaused(isMinimised); }); };
  // Counts the frames of her world over 0.2 s, so it tells whether her window still runs while it
  // is minimised.
  auto goesOn = [&] {
    const int before = kim.In(&Clock::Frames);
    Run(0.2);
    return kim.In(&Clock::Frames) > before;
  };
  minimise(true);
  EXPECT_FALSE(goesOn()) << "nobody waits for her";
  minimise(false);
  kim.Tap("Home/Play");
  kim.TapText("Start");
  minimise(true);
  // Her window is minimised all this time, so she can reach the match only if her frames go on
  // while she searches.
  Await([&] { return kim.In([] { return net::NetworkServer::IsActive() && !UISceneLoader::IsLoading(); }); });
  Run(0.5);
  EXPECT_FALSE(goesOn()) << "she has the bots for herself";
  Run(30);
  EXPECT_TRUE(Backend().sessions.IsLoggedIn(IdOf(kim))) << "the backend was told that she would be silent";
  minimise(false);
  EXPECT_TRUE(goesOn());
}

TEST_F(SearchTest, AMateComesHomeFromItThoughHisTeamIsGone) {
  MenuPlayer& kim = SearchWithKim();
  kim.Session().Client->Client->Disconnect();
  Await([&] { return kim.CurrentScreen() != "Search"; });
  EXPECT_EQ(kim.CurrentScreen(), "Home");
}

// The parameter seeds the lot. Range(0, 2) gives the seeds 0 and 1, so a failing run can be
// repeated with the same draws.
struct AnySearchTest : SearchTest, Tracked, testing::WithParamInterface<int> {};

// 120 ms away, and now and then an answer is refused or lost.
TEST_P(AnySearchTest, EndsAsHeSeesIt) {
  Log::OnLine->Add(this, [this](const Text& line, const Text&, Log::Kind kind) {
    for (const char* code : {"408", "423"})
      if (kind == Log::Kind::Error && line.Contains(code)) return ExpectLine(code);
  });
  std::mt19937 lot{unsigned(GetParam())};
  auto chance = [&](double share) { return std::uniform_real_distribution<>(0, 1)(lot) < share; };
  for (int bout = 0; bout < 12; ++bout) {
    Text story = "";
    auto tell = [&](const char* what) { story += Text(what) + "\n"; };
    // Up to eight steps in a bout; it ends early when the menu is gone, which means that a match
    // has begun.
    for (int step = 0; step < 8 && MenuManager::HasInstanceCheck(); ++step) {
      Backend().trouble = {.delay = 0.12, .refused = chance(0.2), .lost = chance(0.06)};
      // Three steps in four are taps. Of the rest 0.3 cut the line, which is 7.5 % of all; half of
      // what remains changes the team, about 8.75 %, and as many do nothing but wait.
      if (chance(0.75)) {
        tell(CurrentScreen() == "Search" ? "Cancel" : "Action");
        Ref<PlayButton> button = MenuManager::Inst()->playButton;
        CurrentScreen() == "Search" ? button->CancelIfAllowed() : button->OnClicked();
      } else if (chance(0.3)) {
        tell("Line"), Session().Client->Client->Disconnect();
      } else if (chance(0.5)) {
        tell("Team");
        Session().Teams->Current ? Session().Teams->Leave() : Session().Teams->Create();
      }
      Run(std::uniform_real_distribution<>(0, 0.5)(lot));
    }
    Backend().trouble = {};
    if (!MenuManager::HasInstanceCheck()) GameServerConnector::Inst()->ExitToMenu();
    Await([&] { return MenuManager::HasInstanceCheck() && MenuManager::IsReady->Value && Errands::IsSignedIn(); });
    SCOPED_TRACE(story.Str());
    bool isOn = false;
    // `isOn` is trusted only after 1.5 s without a state in between. If the search is still Asked
    // at 1.2 s, the end moves to 2.7 s.
    for (double end = Clock::Real() + 1.5; Clock::Real() < end; Run(0.1)) {
      const SearchState state = PlayButton::Search().State();
      isOn = state == SearchState::Searching;
      if (!isOn && state != SearchState::None) end = Clock::Real() + 1.5;
    }
    // The backend's tickets, the screen and the button's state have to tell the same story,
    // whatever the lot has drawn.
    EXPECT_EQ(IsSearchedFor(), isOn);
    EXPECT_EQ(CurrentScreen() == "Search", isOn);
    if (isOn) TapText("Cancel");
    Await([&] { return !IsSearchedFor() && CurrentScreen() != "Search"; });
    EXPECT_FALSE(PlayButton::ImReady());
    if (CurrentScreen() == "Home") Tap("Home/Play");
  }
}
INSTANTIATE_TEST_SUITE_P(, AnySearchTest, testing::Range(0, 2));

}  // namespace
}  // namespace game
