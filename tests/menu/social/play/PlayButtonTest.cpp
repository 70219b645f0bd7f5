/*
 * Tests the way from the play button to a match, alone and in a team: choosing modes, getting
 * ready, searching, cancelling and landing in a scene. The players tap on their own screens while
 * the tests look into the local backend's tickets, delay or break its answers, or assign a match
 * by hand. Much of it is about bad moments, such as double taps, lost connections and a computer
 * that slept, after which screen, readiness and ticket must still agree. A ticket exists only once
 * the backend has handled the request, so tests wait for it before they touch it.
 */
#include "menu/social/play/PlayButton.h"

#include <numeric>

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Group.h"
#include "backend/client/modules/Matchmaker.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/matches/LocalTickets.h"
#include "backend/protocol/Statuses.h"
#include "devtools/selfplay/Finger.h"
#include "engine/canvas/UiRect.h"
#include "engine/input/Input.h"
#include "match/rules/GameplaySettings.h"
#include "match/rules/SceneData.h"
#include "match/rules/modes/football/BallTransform.h"
#include "match/rules/modes/football/FootballModeManager.h"
#include "match/session/GameServerConnector.h"
#include "match/session/MatchHost.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/play/EventsUI.h"
#include "models/TrophyRoad.h"
#include "net/Connection.h"
#include "net/NetworkClient.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/ping/PingRegionManager.h"
#include "online/records/SceneSettings.h"
#include "online/social/TesselTeams.h"
#include "support/menu/MenuTest.h"
#include "ui/windows/Attention.h"

namespace game {
namespace {

struct PlayTest : MenuTest {
  // A ticket carries the measured pings, so a player counts as arrived only when they are there.
  void Arrive(MenuPlayer& player) {
    player.Enter();
    Await([&] { return player.In([] { return PingRegionManager::Inst()->IsReady(); }); });
  }

  // The team's id can be read only after the team has come into being, hence the wait. The mate's
  // joining may still be under way on return, so callers wait for what they need of it.
  MenuPlayer& ArriveWithMate() {  // of a team that he leads
    MenuPlayer& mate = AddPlayer();
    Arrive(*this);
    Arrive(mate);
    Session().Teams->Create();
    Await([] { return PlayButton::InTeam(); });
    Text teamId = Session().Teams->Current->GroupId;
    mate.In([&] { PlayButton::Teams().Join(teamId); });
    return mate;
  }
  // Only her id is taken from her side. The status is the one that the first player holds, so it
  // lags behind hers, and a mate of whom nothing is known yet counts as not ready.
  bool IsReady(MenuPlayer& mate) {  // as the first one knows
    auto status = Session().Teams->GetMemberStatus(mate.In(&LocalPlayerInfo::PlayerID));
    return status && status->ImReady;
  }

  // Whatever arenas the game has, these modes have one.
  void SetProgress(int claimedTrophies, List<Text> modesWithArena) {
    // Each other scene loses its modes, so a mode has an arena here exactly if it is in the list.
    // The event comes last, when both arenas and trophies are set.
    for (const Shared<SceneSettings>& scene : MatchHost::Inst()->gameplaySettings->allScenes)
      scene->supportedModes = scene->id == "Rooftop" ? modesWithArena : List<Text>::Empty();
    Session().User->Data.Value->playerInfo->trophyRoad->maxRewardClaimedTrophies = claimedTrophies;
    Session().User->Data.RaiseOnUpdated();
  }

  // The set gives a fixed order whatever the order of choosing, and the ids are joined without a
  // gap: crown and chicken become "chickencrown".
  static std::string Selected() {
    std::set<std::string> sorted;
    for (const Text& id : *EventsUI::SelectedGameEvents) sorted.insert(id.Str());
    return std::accumulate(sorted.begin(), sorted.end(), std::string());
  }

  // Presses a place and not a named button, so it hits whatever lies there at that moment. That is
  // what the tests of hasty tapping need.
  void TapAt(Vector2 place, double pause) {
    Input::Press(1, place);
    Run(0.05);
    Input::Release(1);
    Run(pause);
  }
  void AwaitScreen(MenuPlayer& player, const Text& name) {
    Await([&] { return player.CurrentScreen() == name; });
  }
  // The latest ticket. There must be one, so wait for the search to begin before calling this.
  const tessel::Ticket& Ticket() { return *Backend().tickets->all.back().ticket; }
  // Gives out an address at which no connection can succeed, so the players are sent to a match
  // that they never reach. The entry returned is the backend's own, and a test can end the match
  // with it.
  tessel::LocalTicket& MakeMatch() {  // for the latest search, where nobody listens
    tessel::LocalTicket& held = Backend().tickets->all.back();
    held.isTaken = true;
    Backend().tickets->Assign(held, "127.0.0.1:9");
    return held;
  }
};

using PlayButtonTest = PlayTest;
using ModesTest = PlayTest;
using TicketFieldsTest = TestWorld;

TEST_F(PlayButtonTest, SearchesCancelsAndLandsInAMatch) {
  Arrive(*this);
  Tap("Home/Play");
  Tap("Modes/Action");
  AwaitScreen(*this, "Search");
  EXPECT_EQ(Ticket().searchFields->tags, List<Text>{"brawl"});
  EXPECT_TRUE(Ticket().searchFields->doubleArgs.Contains("local-ping"));
  // Going back is a cancellation too: the ticket must be gone from the backend and not just the
  // screen from view.
  Back();
  AwaitScreen(*this, "Modes");
  EXPECT_TRUE(Backend().tickets->all.empty());

  TapText("Start");
  // The instance is asked for first, since there is no SceneData to read before the scene has
  // loaded.
  Await([] { return SceneData::HasInstanceCheck() && SceneData::Inst()->selectedGameMode == "brawl"; });
}

// "Play" and "Start" lie in one place, "Cancel" over "Rooms".
TEST_F(PlayButtonTest, ADoubleTapPressesOnlyWhatItWasMeantFor) {
  Arrive(*this);
  auto tapTwice = [&](std::string_view path) {
    // The place is worked out once, before the first tap, because that tap may replace the button.
    // The second falls on the same spot 0.2 seconds later, on whatever is there by then.
    Vector2 place = Finger::Middle(*Find(path));
    for (int tap = 0; tap < 2; ++tap) TapAt(place, 0.15);
    Run(1);
  };
  tapTwice("Home/Play");
  EXPECT_EQ(CurrentScreen(), "Modes");
  tapTwice("Modes/Action");
  EXPECT_EQ(CurrentScreen(), "Search");
  tapTwice("Search/Action");
  EXPECT_EQ(CurrentScreen(), "Modes");

  Back();
  AwaitScreen(*this, "Home");
  Vector2 place = Finger::Middle(*Find("Home/Play"));
  // Press and release fall into one frame here. The second tap is made right after the first frame
  // and handled in one that lasts a whole second, and it still mustn't start a search.
  for (double frame : {kStep, 1.0}) {  // a weak computer takes a second to open the screen
    Input::Press(1, place);
    Input::Release(1);
    world.Frame(frame);
  }
  Run(1);
  EXPECT_EQ(CurrentScreen(), "Modes");
  EXPECT_TRUE(Backend().tickets->all.empty());
}

// As small children do.
TEST_F(PlayButtonTest, WhoKeepsTappingInOnePlaceGetsHisMatch) {
  Arrive(*this);
  const Vector2 place = Finger::Middle(*Find("Home/Play"));
  // Twelve taps at 0.55 seconds each give him less than seven seconds. The guard against double
  // taps may swallow some of them, but not so many that he never gets on.
  for (int tap = 0; tap < 12 && !SceneData::HasInstanceCheck(); ++tap) TapAt(place, 0.5);
  EXPECT_TRUE(SceneData::HasInstanceCheck());
}

TEST_F(PlayButtonTest, AFailedRequestLeavesAButtonThatWorks) {
  Arrive(*this);
  Tap("Home/Play");
  // The request fails outright, so his readiness has to be taken back, or the button would go on
  // offering to cancel a search that doesn't exist.
  Backend().trouble.refused = 1;
  TapText("Start");
  Await([&] { return !PlayButton::ImReady(); });
  EXPECT_EQ(TextOf("Modes/Action"), "Start");

  Backend().trouble = {};
  Run(3);
  // This time the request arrives and only the answer is lost. The backend has a ticket of which
  // the player hasn't heard, so the test waits for the ticket itself before it ends the trouble.
  Backend().trouble.lost = 1;
  MenuManager::Inst()->playButton->OnClicked();
  Await([&] { return !Backend().tickets->all.empty(); });
  Backend().trouble = {};
  AwaitScreen(*this, "Search");  // the ticket was made, and is found at the next log-in
  TapText("Cancel");
  AwaitScreen(*this, "Modes");
  EXPECT_EQ(TextOf("Modes/Action"), "Start");
}

TEST_F(PlayButtonTest, WhatHeDoesBeforeTheTicketComesIsNotLost) {
  Arrive(*this);
  SetProgress(20, {"brawl", "chicken"});
  Tap("Home/Play");
  Backend().trouble.delay = 0.8;
  TapText("Start");
  // The second tap cancels while the ticket is still on its way. For three seconds, far longer
  // than the delay, the search screen mustn't appear, and no ticket may be left over.
  Tap("Modes/Action");
  for (int time = 0; time < 30; ++time, Run(0.1)) ASSERT_EQ(CurrentScreen(), "Modes");
  EXPECT_TRUE(Backend().tickets->all.empty());

  TapText("Start");
  // What he had chosen when he tapped "Start" is noted before he adds another mode. The search
  // must show the first choice, since that is what was asked for.
  const Text wanted = EventsUI::ModeIcons();
  Tap("Chicken/Card");
  AwaitScreen(*this, "Search");
  EXPECT_TRUE(TextOf("Search/Text").Contains(wanted) && !TextOf("Search/Text").Contains("chicken"));
}

// Its server has died, or the backend has begun anew.
TEST_F(PlayButtonTest, ATeamIsReadyAgainAfterAMatchThatNobodyReached) {
  MenuPlayer& kim = ArriveWithMate();
  kim.Tap("Home/Play");
  Tap("Home/Play");
  // In the second round both are cut off when the match ends, so they can't be told of it and have
  // to find out after connecting again.
  for (bool isCutOff : {false, true}) {
    SCOPED_TRACE(isCutOff);
    Await([&] { return Session().Teams->Current && IsReady(kim); });
    TapText("Start");
    // Each client must hold the ticket before the match is made. The check after it stops the test
    // if the wait has failed, as MakeMatch() needs a ticket to take.
    Await([&] { return Session().Client->Matchmaker->Ticket() && kim.Session().Client->Matchmaker->Ticket(); });
    ASSERT_FALSE(HasFailure());
    tessel::LocalTicket& held = MakeMatch();
    Await([&] { return !IsReady(kim); });
    for (MenuPlayer* player : {(MenuPlayer*)this, &kim})
      if (isCutOff) player->In([&] { player->Session().Client->Client->Disconnect(); });
    Backend().tickets->End(held);
    // She becomes ready again without a tap, because she had said so before the match. The leader
    // doesn't, as his readiness would start a new search, so he taps "Start" himself at the end.
    Await([&] { return IsReady(kim); });
    EXPECT_FALSE(kim.In([] { return Attention::IsTaken(Attention::Loading); })) << "or she couldn't follow at once";
    EXPECT_EQ(kim.TextOf("Home/Play/Label"), "Cancel");
    Await([] { return !Attention::IsTaken(Attention::Loading); });
    EXPECT_FALSE(PlayButton::ImReady());
  }
  TapText("Start");
  AwaitScreen(kim, "Search");
}

TEST_F(PlayButtonTest, ABrokenLineChangesNobodysMind) {
  MenuPlayer& kim = ArriveWithMate();
  Await([&] { return Session().Teams->Statuses.Count() == 2 && kim.In(&PlayButton::InTeam); });
  for (bool isReady : {false, true}) {
    SCOPED_TRACE(isReady);
    if (isReady) kim.Tap("Home/Play");
    Await([&] { return IsReady(kim) == isReady; });
    for (int times = 0; times < 2; ++times) {  // the second time before she knows who else is there
      kim.In([&] { kim.Session().Client->Client->Disconnect(); });
      // First the loss has to be noticed, then the return. Waiting for the return alone would
      // succeed at once, with the state from before the break.
      Await([&] { return !kim.In(&PlayButton::InTeam); });
      Await([&] { return kim.In(&PlayButton::InTeam); });
    }
    Run(0.5);
    EXPECT_EQ(IsReady(kim), isReady);
    EXPECT_EQ(kim.TextOf("Home/Play/Label"), isReady ? "Cancel" : "I'm ready");
  }
  // Her wish to leave is still held up when the connection breaks, and so it is dropped. She finds
  // herself in the team again, but must not count as ready there.
  Backend().trouble.delay = 2;  // it heeds nobody who has gone by then
  kim.In([&] {
    PlayButton::Teams().Leave();
    kim.Session().Client->Client->Disconnect();
  });
  Await([&] { return !kim.In(&PlayButton::InTeam); });
  Backend().trouble.delay = 0;
  Await([&] { return kim.In(&PlayButton::InTeam); });
  Run(0.5);
  EXPECT_FALSE(IsReady(kim)) << "she wanted to leave";
}

// Or he would lose it, and those whom he was to meet would wait in vain.
TEST_F(PlayButtonTest, WhoWakesAndTapsStartKeepsTheMatchThatWasMadeMeanwhile) {
  Arrive(*this);
  Tap("Home/Play");
  TapText("Start");
  AwaitScreen(*this, "Search");
  // Copied now, because the client's ticket may be another one by the time of the comparison.
  const Text id = MakeMatch().ticket->id;
  // A single frame of twenty seconds is how a computer that has slept looks to the game. On waking
  // it shows the modes and not the search.
  world.Frame(20);
  AwaitScreen(*this, "Modes");
  Session().Client->Matchmaker->FetchTicket();  // as after an outage
  TapText("Start");
  Await([] { return Attention::IsTaken(Attention::Loading); });
  Run(1);
  // A new search would have replaced the ticket. Holding the same id shows that "Start" led him to
  // the match that was already made.
  ASSERT_TRUE(Session().Client->Matchmaker->Ticket());
  EXPECT_EQ(Session().Client->Matchmaker->Ticket()->id, id);
}

TEST_F(PlayButtonTest, WhoHasBeenAwakeForAMomentGoesToHisMatchAtOnce) {
  Arrive(*this);
  // The same long frame as above, but before the search, and with a second of normal running after
  // it. By then the caution after waking must be over, so the match is followed without another
  // tap.
  world.Frame(20);
  Run(1);
  Tap("Home/Play");
  TapText("Start");
  AwaitScreen(*this, "Search");
  MakeMatch();
  AwaitScreen(*this, "Modes");
  EXPECT_TRUE(Attention::IsTaken(Attention::Loading));
}

// Her line has broken on the way there, and she hasn't come back to it.
TEST_F(PlayButtonTest, WhoComesToLeadWhileAMatchAwaitsHerCanStartAnother) {
  MenuPlayer& kim = ArriveWithMate();
  kim.Tap("Home/Play");
  Tap("Home/Play");
  Await([&] { return Session().Teams->Current && IsReady(kim); });
  TapText("Start");
  AwaitScreen(kim, "Search");
  MakeMatch();
  // The connection to the match must have been begun before it can be broken. Once it is lost, the
  // loading screen has to go, or she couldn't tap anything.
  Await([&] { return kim.In(&net::NetworkClient::IsActive); });
  kim.In([] { net::NetworkClient::Connection()->Disconnect(net::EndReason::Lost); });
  Await([&] { return !kim.In([] { return Attention::IsTaken(Attention::Loading); }); });
  // His leaving makes her the leader while she still holds the ticket of the old match. That
  // ticket mustn't keep her from a new search.
  Session().Teams->Leave();
  Await([&] { return kim.In(&PlayButton::IsLeader); });
  ASSERT_TRUE(kim.Session().Client->Matchmaker->Ticket());
  kim.Tap("Home/Play");
  kim.TapText("Start");
  AwaitScreen(kim, "Search");
}

TEST_F(PlayButtonTest, ATeamSearchesWhenAllAreReady) {
  MenuPlayer& kim = ArriveWithMate();
  SetProgress(20, {"brawl", "chicken"});
  Tap("Home/Play");
  Tap("Chicken/Card");
  // The leader's choice and her membership reach the two sides separately, so both are awaited.
  // Before that, the refusal below might have another cause.
  Await([&] {
    return kim.TextOf("Home/Play/Modes").Contains("chicken") && Session().Teams->Current->Members.Count() == 2;
  });
  TapText("Start");
  EXPECT_TRUE(Shows("Not everyone is ready"));

  kim.TapText("I'm Ready");
  Run(3);
  TapText("Start");
  AwaitScreen(kim, "Search");
  EXPECT_EQ(Ticket().users.Count(), 2);
  EXPECT_TRUE(kim.TextOf("Search/Text").Contains("chicken"));
  // The same button that cancels for the leader only explains itself to her. The search goes on,
  // which is why he can still cancel it afterwards.
  kim.Tap("Search/Action");
  EXPECT_TRUE(kim.Shows("Only the leader can cancel"));
  Run(3);
  Tap("Search/Action");  // a team isn't given to the bots meanwhile
  AwaitScreen(kim, "Home");
  EXPECT_EQ(kim.TextOf("Home/Play/Label"), "Cancel") << "she is still ready";
}

TEST_F(TicketFieldsTest, ATeamsTicketHasTheMeansOfWhatAllHave) {
  List<Shared<PlayButton::Status>> statuses;
  // Means are cut to whole numbers: trophies of 100, 101 and 104 give 101.67 and so 101, pings of
  // 50, 51 and 54 give 51.
  for (int trophies : {100, 101, 104}) {
    statuses.Add(Shared<PlayButton::Status>::Make());
    statuses.Last()->SetCharacterTrophies(trophies).SetMatchmakerArg("east-ping", trophies - 50);
    // The third member has no ping for this region, so it is left out of the ticket altogether and
    // not averaged over the other two.
    if (trophies < 104) statuses.Last()->SetMatchmakerArg("west-ping", 80);
  }
  EXPECT_EQ(ToJson(PlayButton::SearchFieldsOf(statuses)->doubleArgs),
            ToJson(Map<Text, double>{{"trophies", 101}, {"east-ping", 51}}));
}

TEST_F(ModesTest, OnlyWhatCanBePlayedIsChosenAndTheChoiceStays) {
  Arrive(*this);
  // Football has no arena in this list, and race needs 220 trophies where he has 115. The two
  // locked cards thus show different reasons, and the playable crown comes before football.
  SetProgress(115, {"brawl", "chicken", "crown", "race"});
  Tap("Home/Play");
  EXPECT_EQ(TextOf("Football/Unlock"), "Coming soon");
  EXPECT_TRUE(TextOf("Race/Unlock").Contains("220"));
  EXPECT_LT(Find("Cards/Crown")->SiblingIndex(), Find("Cards/Football")->SiblingIndex());
  Tap("Brawl/Card");
  EXPECT_EQ(Selected(), "brawl") << "the last one stays";

  // A newly unlocked mode replaces the choice, but only if it can be played: crown does so, while
  // football has no arena and changes nothing.
  for (const char* id : {"game_event_crown", "game_event_football"}) {
    TrophyRoadRewardItem step{.id = id};
    GameEvents::OnTrophyRoadItemClaimed->Raise(&step);
    EXPECT_EQ(Selected(), "crown");
  }
  Tap("Chicken/Card");
  GameServerConnector::Inst()->ExitToMenu();
  // The old menu has to be gone first, or the choice would be read from it and not from what was
  // kept.
  Await([] { return !MenuManager::IsReady->Value; });
  AwaitMenu();
  EXPECT_EQ(Selected(), "chickencrown");

  // Neither of the chosen modes can be played any more, so the choice falls back to brawl and
  // isn't left empty.
  SetProgress(0, {"brawl"});
  EXPECT_EQ(Selected(), "brawl");
}

TEST_F(ModesTest, FootballIsPlayedOnAField) {
  Arrive(*this);
  // SetProgress() isn't used here because it would take the scenes' own modes away, and this test
  // needs the game's real field.
  Session().User->Data.Value->playerInfo->trophyRoad->maxRewardClaimedTrophies = 80;
  Session().User->Data.RaiseOnUpdated();
  Tap("Home/Play");
  Tap("Football/Card");
  // Brawl was chosen from the start. It can be tapped away only after football has been added,
  // since the last mode stays.
  Tap("Brawl/Card");
  ASSERT_EQ(Selected(), "football");
  Tap("Modes/Action");
  Await([] { return BallTransform::HasInstanceCheck() && FootballModeManager::Instance(); });
}

TEST_F(ModesTest, ARaceBeginsOnATrack) {
  Arrive(*this);
  // Exactly the number that the locked card names, so reaching it must be enough.
  Session().User->Data.Value->playerInfo->trophyRoad->maxRewardClaimedTrophies = 220;
  Session().User->Data.RaiseOnUpdated();
  Tap("Home/Play");
  for (const char* card : {"Race/Card", "Brawl/Card"}) Tap(card);
  EXPECT_EQ(Selected(), "race");
  TapText("Start");
  Await([] { return SceneData::HasInstanceCheck() && SceneData::Inst()->selectedGameMode == "race"; });
  EXPECT_TRUE(SceneData::Inst()->Id().StartsWith("RaceLevel"));
}

TEST_F(ModesTest, DISABLED_Pictures) {
  Arrive(*this);
  SetProgress(115, {"brawl", "chicken", "crown", "race"});
  Tap("Home/Play");
  Tap("Chicken/Card");
  Back();
  for (std::string language : {"en", "ar"}) {
    SetLanguage(language);
    Save("play-" + language);
    Tap("Home/Play");
    SaveShapes("modes-" + language);
    Tap("Crown/Info");
    Save("mode-info-" + language);
    Back();
    Tap("Modes/Action");
    AwaitScreen(*this, "Search");
    // Taking the ticket holds the search open while the picture is made. Ending it afterwards
    // brings back the modes, from where the next language starts over.
    Backend().tickets->all.back().isTaken = true;
    SaveShapes("search-" + language);
    Backend().tickets->End(Backend().tickets->all.back());
    AwaitScreen(*this, "Modes");
    Back();
  }
}

}  // namespace
}  // namespace game
