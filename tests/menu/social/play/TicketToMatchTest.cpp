/*
 * Follows a ticket from the search to whatever match comes of it: one with bots on his own
 * machine, one on an assigned server, or that of his room. The tests change the tickets held by
 * the local backend directly, then watch the loading window, the active scene and
 * LocalPlayerInfo::TicketID. Search makes a ticket, GiveMatch assigns it a server, and FindMatch
 * does both and pushes the news to the client. As nobody listens at that address, a join begins
 * but never arrives.
 */
#include "backend/client/modules/Matchmaker.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/matches/LocalTickets.h"
#include "backend/protocol/PushMessages.h"
#include "engine/world/Clock.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "match/session/GameServerConnector.h"
#include "menu/economy/rewards/RewardDescription.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/shell/MenuManager.h"
#include "models/Currency.h"
#include "models/GD.h"
#include "models/RoomExtensions.h"
#include "models/TitleSettings.h"
#include "net/Connection.h"
#include "net/NetworkClient.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "online/data/MenuState.h"
#include "online/data/Title.h"
#include "online/social/TesselRooms.h"
#include "support/Words.h"
#include "support/menu/MenuTest.h"
#include "ui/windows/Attention.h"
#include "ui/windows/UILoadingWindow.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

constexpr const char* kServer = "127.0.0.1:9";  // nobody listens

struct TicketToMatchTest : MenuTest {
  tessel::Matchmaker& Matchmaker() { return *Session().Client->Matchmaker; }

  // Asks the Matchmaker directly, without the play button, and waits until the client knows its
  // ticket. The reference is to the backend's own entry and holds only as long as that entry
  // exists. The player must have entered the menu before.
  tessel::LocalTicket& Search() {
    *MenuState::SelectedModes = {"chess", "practice", "brawl"};
    Matchmaker().CreateTicket({}, {});
    Await([&] { return bool(Matchmaker().Ticket()); });
    return Backend().tickets->all.back();
  }

  // Changes the backend's ticket and sends nothing. A client learns of it from a push, as in
  // FindMatch, or at its next log-in.
  static void GiveMatch(tessel::LocalTicket& held) {
    held.isTaken = true;
    held.ticket->assignedMatch = Shared<tessel::AssignedMatch>::Make(tessel::AssignedMatch{.endpoint = kServer});
  }

  tessel::LocalTicket& FindMatch() {
    Enter();
    tessel::LocalTicket& held = Search();
    GiveMatch(held);
    Backend().sessions.Push(LocalPlayerInfo::PlayerID(), tessel::MatchCreatedMessage{.ticket = held.ticket});
    return held;
  }

  // A join shows the loading window while it connects, with no scene loading yet. That tells it
  // from a match with bots, which goes straight to loading a scene.
  static bool IsJoining() { return UILoadingWindow::Inst()->IsVisible() && !UISceneLoader::IsLoading(); }
};

// With no matches finished the bots are tried after 2.0 s, with 6 after 4.93 s, and with 40 after
// the full 12 s of the setting.
TEST_F(TicketToMatchTest, TheWaitForOthersGrowsWithTheMatchesPlayed) {
  Enter();
  Title::Settings->Other.Value->startLocalMatchDelay = 12;
  for (auto [matches, delay] : {std::pair{0, 2.0}, {6, 4.93}, {40, 12.0}}) {
    MatchEventsHistory::MatchesFinished.SetValue(matches);
    Search().isTaken = true;  // so that it can't be cancelled
    double start = Clock::Real();
    Await([&] { return GameServerConnector::tryingToStartALocalMatch(); });
    EXPECT_NEAR(Clock::Real() - start, delay, 0.05);
    // To start with bots he must first give up his ticket. A taken one can't be given up, so the
    // attempt ends, no scene loads and he stays in the menu for the next row.
    Await([&] { return !GameServerConnector::tryingToStartALocalMatch(); });
    EXPECT_FALSE(UISceneLoader::IsLoading());
    Backend().tickets->End(Backend().tickets->all.back());
    Await([&] { return !Matchmaker().Ticket(); });
  }
  // This ticket isn't taken, so it is cancelled and the match with bots does begin.
  Search();
  Await([] { return Scenes::ActiveName() != "MainMenu"; });
  EXPECT_TRUE(Backend().tickets->all.empty());
}

TEST_F(TicketToMatchTest, WhoWaitsForNobodySeesHisPrizeFirst) {
  Enter();
  Title::Settings->Other.Value->startLocalMatchDelay = 12;
  Search();
  auto coins = Shared<TheoreticalItem>::Make(GD::ToTheoretical(Currency::CO, 5));
  RewardDescription::Create({coins}).Reward();
  // Longer than the 2.0 s that a player without finished matches waits for bots, so it is the
  // prize that holds them back.
  Run(5);
  EXPECT_EQ(CurrentScreen(), "Reward") << "a late answer has brought it";
  Await([] {
    // Goes on through the prize only while it holds his attention; the bots' match may start as
    // soon as that is free.
    if (Attention::IsTaken(Attention::Prize)) MenuManager::Inst()->rewardManager->Next();
    return Scenes::ActiveName() != "MainMenu";
  });
}

TEST_F(TicketToMatchTest, TheBotsWaitForTheEndOfAnAdvertisement) {
  Enter();
  bool isWatching = true;
  // The condition is asked again and again, so clearing `isWatching` is enough to free his
  // attention. It is captured by reference and has to live until then.
  Attention::Enter(MenuManager::Inst().Get(), Attention::Ad, [&] { return isWatching; });
  Search();
  Run(5);
  EXPECT_EQ(Scenes::ActiveName(), "MainMenu");
  isWatching = false;
  Await([] { return Scenes::ActiveName() != "MainMenu"; });
}

TEST_F(TicketToMatchTest, AMatchThatComesInTimeIsJoinedAndKept) {
  tessel::LocalTicket& held = FindMatch();
  Await(IsJoining);
  EXPECT_EQ(*LocalPlayerInfo::TicketID, held.ticket->id);
  // Checked in every frame for three seconds, because a server that is slow to answer must not
  // make him turn to bots.
  for (double end = Clock::Real() + 3; Clock::Real() < end; Frame())
    ASSERT_FALSE(GameServerConnector::tryingToStartALocalMatch());
}

TEST_F(TicketToMatchTest, WhoSignsOutOnHisWayInGoesNowhereAndIsFree) {
  FindMatch();
  Await(IsJoining);
  // The sign-out comes while another scene is on its way. The load must not win: after the pause
  // he still has to be in "Start", and his ticket has to be gone although it was taken.
  UISceneLoader::LoadScene("Rooftop");
  Session().Auth->ForgetAndReloadScene();
  Await([&] { return Backend().tickets->all.empty(); });
  Run(0.5);
  EXPECT_EQ(Scenes::ActiveName(), "Start");
  Tap("LogIn/Guest");
  AwaitMenu();
  EXPECT_EQ(CurrentScreen(), "Home");
}

TEST_F(TicketToMatchTest, WhoHasAnotherVersionThanTheServerMaySearchAgain) {
  FindMatch();
  Await(&net::NetworkClient::IsActive);
  // Ends the connection with the reason a server of another version would give. Client and backend
  // both have to drop the ticket, or he couldn't search again.
  net::NetworkClient::Connection()->Disconnect(net::EndReason::OtherVersion);
  Await([&] { return !Matchmaker().Ticket(); });
  EXPECT_TRUE(Backend().tickets->all.empty());
  EXPECT_EQ(UIPopup::Toast()->titleText->GetTextValue(), Words("#otherVersion"));
}

TEST_F(TicketToMatchTest, ARunningMatchIsJoinedAgainOnceTheMenuStands) {
  Enter();
  GiveMatch(Search());
  int reconnects = 0;
  // Adds 1 when the menu is ready and 100 when it isn't, so a sum of 1 proves both that it came
  // once and that it came in time. One early and one late call would give 101.
  GameEvents::OnMatchReconnect->Add([&] { reconnects += MenuManager::IsReady->Value ? 1 : 100; });
  // Takes down the whole online session before "Start" is loaded, so he learns of his match from
  // the new log-in, as after a relaunch.
  DestroyNow(Session().GetTransform()->Parent()->GetObject());
  Scenes::Load("Start");
  Await([&] { return reconnects > 0; });
  EXPECT_EQ(reconnects, 1);
  EXPECT_TRUE(IsJoining());
}

TEST_F(TicketToMatchTest, ARoomIsFollowedIntoItsMatchOnce) {
  Enter();
  Search();
  Text me = LocalPlayerInfo::PlayerID();
  // Puts him into a new room with the given state and expected player. The loading window is
  // hidden first, so the result tells whether this very update began a join.
  auto joins = [&](RoomState state, Text expected) {
    auto room = Shared<RoomModel>::Make();
    room->groups = {Shared<RoomMemberGroup>::Make(1), Shared<RoomMemberGroup>::Make(1)};
    RoomExtensions::TrySetSpot(room->groups, me, 1);
    room->state = state;
    room->assignedMatch =
        Shared<RoomAssignedMatch>::Make(RoomAssignedMatch{.endpoint = kServer, .userIds = {expected}});
    UILoadingWindow::Inst()->Hide();
    Session().Rooms->Room.UpdateValue(room);
    return IsJoining();
  };
  // He follows only when the match is running and he is among those expected; either one alone is
  // not enough.
  EXPECT_FALSE(joins(RoomState::InMatch, "ANOTHER"));
  EXPECT_FALSE(joins(RoomState::Allocating, me));
  EXPECT_TRUE(joins(RoomState::InMatch, me));
  // After a log-in his ticket says the same, before the connection has begun.
  GameEvents::OnMatchReconnect->Add([] { ADD_FAILURE() << "he is on his way"; });
  Shared<tessel::Ticket> ticket = Matchmaker().Ticket();
  ticket->assignedMatch = Shared<tessel::AssignedMatch>::Make(tessel::AssignedMatch{.endpoint = kServer});
  Matchmaker().OnTicketAssigned.Raise(ticket);
  // He is already on his way to this match, so neither the room nor the ticket may start a second
  // join; only the ID he will show may change.
  EXPECT_FALSE(joins(RoomState::InMatch, me));
  EXPECT_EQ(*LocalPlayerInfo::TicketID, ticket->id) << "the server lets him in with that, wherever he sits by now";
  // Without a match on the ticket, the ID comes from the room again, and it is emptied when the
  // room goes.
  ticket->assignedMatch = nullptr;
  EXPECT_FALSE(joins(RoomState::InMatch, me));
  EXPECT_EQ(*LocalPlayerInfo::TicketID, "room:1");
  Session().Rooms->Room.UpdateValue(nullptr);
  EXPECT_TRUE(LocalPlayerInfo::TicketID->IsEmpty());
}

}  // namespace
}  // namespace game
