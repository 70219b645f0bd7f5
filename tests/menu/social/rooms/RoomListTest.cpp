/*
 * Checks the list of rooms and the ways into one: by entry, code, invitation or request, alone or
 * out of a team. Rooms are put straight into the backend, so the list may be older than the truth,
 * and several tests rest on that gap. The fixture reads the listed codes as one text and counts
 * the answers to the list's requests, which shows whether a page was fetched or kept. The tests
 * with friends run two or three players and check both ends of a question.
 */
#include "backend/client/modules/UserRooms.h"
#include "backend/local/matches/LocalTickets.h"
#include "backend/protocol/Statuses.h"
#include "menu/shared/dropdown/DropdownSceneUI.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/rooms/Host.h"
#include "menu/social/rooms/RoomListEntryUI.h"
#include "menu/social/rooms/RoomListUI.h"
#include "menu/social/rooms/RoomScreens.h"
#include "menu/social/rooms/RoomSearchUI.h"
#include "models/TitleSettings.h"
#include "online/Errands.h"
#include "online/data/FirstSteps.h"
#include "online/data/Title.h"
#include "online/ping/PingRegionManager.h"
#include "support/Words.h"
#include "support/menu/Newcomer.h"
#include "ui/core/Clickable.h"
#include "ui/core/UIElement.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

struct RoomListTest : Host {
  void SetUp() override {
    Host::SetUp();
    // Counts answers, not requests, so nothing is added while the backend is silent.
    RoomScreens::Requests().FetchMany.OnResponse.Add([this](const auto&) { ++fetches; });
  }
  // Codes in the order of the list, with one space between them, as in "A B".
  static Text Listed() {
    Text codes;
    for (const auto& entry : MenuManager::Inst()->roomListUI->Spawned) codes += Social::CodeOf(entry->Room->id) + " ";
    return codes.Trim();
  }
  void AwaitList(const Text& codes) {
    // The loading sign has to be gone too, or an old list with the same codes would pass for the
    // new one.
    Await([&] { return Listed() == codes && !Find("List/Loading"); });
  }

  void ChooseRoof() {  // wherever it stands among the arenas
    Tap("Lists/Arena");
    auto roof = Scenes::FindAll<RoomSearchUI>().First()->sceneDropdown->FindOption("Rooftop");
    Tap("Arena/List/" + roof->Name().Str());
  }

  int fetches = 0;
};
using RoomJoinTest = RoomListTest;
using RoomInvitesTest = Host;
using RoomWithTeamTest = Host;

// With two rooms to a page and pages kept for 5 s, looking at both pages costs two fetches. Going
// back, pulling the list and opening it again cost none.
TEST_F(RoomListTest, PagesAreKeptForSomeSeconds) {
  Title::Settings->Room.Value->searchResultPerPage = 2;
  Title::Settings->Room.Value->searchCacheMaxAge = 5;
  for (const char* code : {"A", "B", "C", "D"}) Stranger(code);
  OpenList(me);
  AwaitList("A B");
  EXPECT_FALSE(Find("Pages/Previous"));
  Tap("Pages/Next");
  AwaitList("C D");
  EXPECT_FALSE(Find("Pages/Next"));
  Tap("Pages/Previous");
  // Deleted behind the list's back: as long as the page is kept, A is still shown.
  Backend().groups->all.erase("R:A");
  Drag("RoomList/List", {0, -380});
  Back();
  OpenList(me);
  EXPECT_EQ(Listed(), "A B");
  EXPECT_EQ(fetches, 2);

  // Now the kept pages are too old, so turning the page and pulling the list both ask the backend,
  // and each refusal is told.
  Run(5);
  RefuseNextRequest();
  Tap("Pages/Next");
  Answer(me, "Ok");
  RefuseNextRequest();
  Drag("RoomList/List", {0, -380});
  Answer(me, "Ok");
  Run(1);
  Drag("RoomList/List", {0, -380});
  // A is gone, so the first page now holds B and C.
  AwaitList("B C");
}

TEST_F(RoomListTest, SearchesAgainWhenTheLineIsBack) {
  Run(2);  // his arrival has had its answers
  StopBackend();
  Await([] { return !Errands::IsSignedIn(); });
  OpenList(me);
  Run(17);
  // He waits 17 s without a line and gets no error, because the list sends nothing until he is
  // signed in. Then it asks by itself, once.
  EXPECT_FALSE(UIPopup::Main()->IsOpen()) << "nobody was asked who could be late";
  StartBackend();
  Stranger("A");
  AwaitList("A");
  EXPECT_EQ(fetches, 1);
}

TEST_F(RoomListTest, FiltersNarrowIt) {
  Stranger("A");
  Stranger("B").voiceChat = VoiceChatOption::On;
  Stranger("C").mode = "crown";
  Stranger("D").scene = "SoccerYard";
  // E is private and F is already playing, so neither is listed, whatever the filter.
  Stranger("E").privacy = RoomPrivacy::Private;
  Stranger("F").state = RoomState::InMatch;
  OpenList(me);
  AwaitList("A B C D");
  EXPECT_FALSE(Find("Filter/Badge/Mark"));

  auto search = [&](auto choose, const char* codes) {
    Tap("Column/Filter");
    choose();
    Tap("Filters/Search");
    AwaitList(codes);
  };
  // The filters add up: the mode drops C, the roof then drops D, and voice leaves only B. The
  // badge counts the three.
  search([&] { Choose(me, "Mode", 1); }, "A B D");
  search([&] { ChooseRoof(); }, "A B");
  search([&] { Choose(me, "Voice", 2); }, "B");
  EXPECT_EQ(TextOf("Filter/Badge"), "3");
  Tap("Column/Filter");
  Choose(me, "Mode", 2);
  // Leaving the filters with Back applies them just as "Search" does. C has this mode but no voice
  // chat, so nothing is left.
  Back();
  AwaitText(me, "#rooms_none");
  Tap("Column/Filter");
  Choose(me, "Voice", 0);
  RefuseNextRequest();
  Tap("Filters/Search");
  Answer(me, "Ok");
  // The retry has to keep the chosen filters: only C has the second mode on the roof.
  Tap("Failed/Button");
  AwaitList("C");
  Tap("Column/Filter");
  Tap("Filters/Reset");
  Tap("Filters/Search");
  AwaitList("A B C D");
  EXPECT_FALSE(Find("Filter/Badge/Mark"));
}

TEST_F(RoomJoinTest, OnlyRoomsWithASeatAreJoined) {
  Stranger("A", "pppppf");
  OpenList(me);
  AwaitList("A");
  // A fixed seat counts as filled: five players and one fixed make 6/6.
  EXPECT_EQ(TextOf("Entry/Count"), "6/6");
  Stranger("A");  // the others have gone since
  Tap("Entry/Join");
  // The list still shows the room as full, so he is told so, and the entry is then brought up to
  // date.
  EXPECT_TRUE(Shows("#room_is_full"));
  Await([&] { return TextOf("Entry/Count") == "1/6"; });
  Backend().groups->all.clear();
  Stranger("B", "ppppbb");
  Run(0.5);
  // Room A no longer exists when he taps its entry, so the list is fetched again instead.
  Tap("Entry/Join");
  AwaitList("B");
  EXPECT_EQ(TextOf("Entry/Count"), "4/6");
  Run(0.3);
  Tap("Entry/Join");
  AwaitRoom(me);
  // Bots don't count as members and give way to a player. The first of them sat at index 4, which
  // is side 1, place 1.
  AwaitSeat(me, "1_1", "Robin");

  // Back leaves the screen but not the room, so "Play" leads him into it again.
  Back();
  EXPECT_EQ(CurrentScreen(), "Home");
  Tap("Home/Play");
  EXPECT_EQ(CurrentScreen(), "Room");
}

TEST_F(RoomJoinTest, ARefusalIsToldOnceAndInPlainWords) {
  Stranger("A");
  OpenList(me);
  AwaitList("A");
  // Here the list shows a free seat and the backend has none, so the refusal comes from the
  // backend. It must reach him once, in words of the game and not as the bare status.
  Stranger("A", "pppppp");
  Run(0.3);
  Tap("Entry/Join");
  AwaitText(me, "#error_full");
  EXPECT_FALSE(Find("Main/Window") || Shows("MemberLimitReached"));
}

TEST_F(RoomJoinTest, ACodeIsAskedForUntilItFits) {
  Stranger("SECRET").privacy = RoomPrivacy::Private;
  OpenList(me);
  Tap("Column/ByCode");
  // One too short, one too long and one that no room has. Each time the input comes back with what
  // he typed, so that he can correct it.
  for (const char* wrong : {"se", "secretsecrets", "nosuch"}) {
    EnterCode(me, wrong);
    AwaitPart(me, "Dark/Input");
    EXPECT_TRUE(Shows(wrong));
  }
  EnterCode(me, "secret");
  AwaitRoom(me);
  // Small letters will do for a code in capitals.
  EXPECT_EQ(TextOf("Code/Letters"), "SECRET");
}

TEST_F(RoomJoinTest, ACodeIsNotAskedForAgainWhereHeTypesHisName) {
  OpenList(me);
  Tap("Column/ByCode");
  // The answer comes 2 s later, when he has gone on to his profile, where the same kind of input
  // asks for his name. The refused code must not put its own question there.
  Backend().trouble.delay = 2;
  EnterCode(me, "nosuch");
  for (int step = 0; step < 3 && CurrentScreen() != "Home"; ++step) Back();
  Tap("Home/Profile");
  Run(3);
  EXPECT_TRUE(Shows("#possible_to_change_name_later"));
}

// His join is still under way, 0.8 s from its answer, when he starts a search. The room wins: for
// 3 s he has to stay in it, and no ticket may be left.
TEST_F(RoomJoinTest, WhoStartsASearchBeforeHeIsInStaysWithTheOthers) {
  MenuPlayer& kim = Arrive("Kim");
  OpenList(kim);
  Create(kim);
  Await([] { return PingRegionManager::Inst()->IsReady(); });
  Backend().trouble.delay = 0.8;
  Social::Rooms().Join(RoomOf(kim)->id);
  Tap("Home/Play");
  TapText("Start");
  AwaitRoom(me);
  for (int time = 0; time < 30; ++time, Run(0.1)) ASSERT_EQ(CurrentScreen(), "Room");
  EXPECT_TRUE(Backend().tickets->all.empty());
}

TEST_F(RoomInvitesTest, TheGuideLeavesANewPlayerInHisFriendsRoom) {
  OpenRoom();
  Newcomer kim(*this);
  kim.me = &AddPlayer();
  // Both are set before the launch, so that he comes into the menu with the tutorial behind him
  // and the guide on.
  kim.me->isGuided = true;
  kim.me->In([] { FirstSteps::IsTutorialFinished.SetValue(true); });
  kim.me->Launch();
  kim.PlayUntilStep(4);
  kim.me->In([id = RoomOf(me)->id] { Social::Rooms().Join(id); });
  AwaitRoom(*kim.me);
  // The guide moves on to its next step while he is in the room, without taking him out of it. He
  // goes home only when it leads him to the spot for playing.
  kim.PlayUntilStep(5);
  Run(1);
  EXPECT_EQ(kim.me->CurrentScreen(), "Room");
  kim.PlayUntilSpot("spot_play");
  EXPECT_EQ(kim.me->CurrentScreen(), "Home");
}

TEST_F(RoomInvitesTest, FriendsAreInvitedOrAskToComeIn) {
  MenuPlayer& kim = Arrive("Kim");
  Befriend(me, kim);
  OpenRoom();
  for (const char* answer : {"Reject", "Accept"}) {
    // The invitation is made from a certain seat, and it has to keep that side until the answer
    // comes.
    Tap(Seat("1_0", "Open"));
    Await([&] { return TextOf(IdOf(kim) + "/State") == Words("in menus"); });
    Tap(IdOf(kim) + "/Ask");
    EXPECT_FALSE(Find("AddMember"));
    AwaitText(kim, Words("{0} invited you to join a room", "Robin</color>"));
    Answer(kim, answer);
    AwaitText(me, answer == std::string("Reject") ? "declined your invite" : "joined the room");
    PassMinute(kim);
  }
  AwaitRoom(kim);
  AwaitSeat(me, "1_0", "Kim");  // on the side that was tapped

  kim.Tap("Head/Leave");
  Answer(kim, "Yes");
  Await([&] { return kim.CurrentScreen() == "RoomList"; });
  kim.Back();
  kim.Tap("Home/Team");
  // The other way round: Kim asks to come in. Robin declines by Back, which has to reach Kim as an
  // answer just as a button would.
  for (bool accepts : {false, true}) {
    Await([&] { return kim.TextOf(IdOf(me) + "/State") == "in a room (1/6)"; });
    kim.Tap(IdOf(me) + "/Ask");
    AwaitText(me, Words("{0} wants to join your room", "Kim</color>"));
    Run(kBreath);
    accepts ? TapText("Accept") : Back();
    accepts ? AwaitRoom(kim) : AwaitText(kim, "declined your invite");
    PassMinute(me);
  }
}

TEST_F(RoomInvitesTest, WhoWantsQuietIsNotAskedAndNeverAnswers) {
  MenuPlayer& kim = Arrive("Kim");
  Befriend(me, kim);
  // `come` counts what reaches Robin, `answered` what goes back to Kim. Waiting for the first
  // makes sure that a missing window isn't merely a late one.
  int come = 0, answered = 0;
  Social::Rooms().OnInvite.Add([&](const auto&...) { ++come; });
  Social::Rooms().OnJoinRequest.Add([&](const auto&...) { ++come; });
  kim.Session().Rooms->OnInviteResponse.Add([&](const auto&...) { ++answered; });
  kim.Session().Rooms->OnJoinResponse.Add([&](const auto&...) { ++answered; });
  Tap("Home/Team");
  Tap("Quiet/Toggle");
  Back();

  OpenList(kim);
  Create(kim);
  kim.Tap(Seat("1_0", "Open"));
  Text id = IdOf(me);
  Await([&] { return kim.TextOf(id + "/State") == "do not disturb"; });
  EXPECT_FALSE(kim.Find(id + "/Ask")->Get<Clickable>()->Interactable());
  // Sent without the button, which can't be used while he wants quiet, as an invitation may still
  // be under way when he turns it on.
  kim.In([&] { Social::Rooms().SendInvite(id, false); });
  Await([&] { return come == 1; });
  EXPECT_FALSE(Find("Main/Window"));

  OpenRoom();
  kim.In([&] { Social::Rooms().SendJoinRequest(id); });
  Await([&] { return come == 2; });
  Run(0.5);
  EXPECT_FALSE(Find("Main/Window"));
  EXPECT_EQ(answered, 0);
}

TEST_F(RoomWithTeamTest, AMateIsAskedBeforeHeJoinsAFriendsRoom) {
  MenuPlayer &kim = Arrive("Kim"), &lou = Arrive("Lou");
  Befriend(kim, lou);
  FormTeam({&me, &kim});
  OpenList(lou);
  Create(lou);
  int requests = 0;
  lou.Session().Rooms->OnJoinRequest.Add([&](const auto&...) { ++requests; });
  kim.Tap("Home/Team");
  Await([&] { return kim.TextOf(IdOf(lou) + "/State") == "in a room (1/6)"; });
  // "Cancel" must send nothing and keep the team; only "Yes" sends the request. So Lou counts one
  // request after both passes.
  for (const char* answer : {"Cancel", "Yes"}) {
    kim.Tap(IdOf(lou) + "/Ask");
    EXPECT_TRUE(kim.Shows("#confirm_leave_team_join_room"));
    EXPECT_FALSE(kim.Shows("Request Sent")) << "not before he has agreed";
    Answer(kim, answer);
    Run(0.3);
  }
  EXPECT_TRUE(kim.Shows("Request Sent"));
  Answer(lou, "Accept");
  AwaitRoom(kim);
  // Kim leaves the team only once he is let in, and Robin stays behind in it alone.
  Await([&] { return TeamSize(me) == 1 && TeamSize(kim) == 0; });
  EXPECT_EQ(requests, 1);
  EXPECT_FALSE(RoomOf(me)) << "only a leader takes others along";
}

TEST_F(RoomWithTeamTest, AMateIsAskedBeforeHeOpensARoom) {
  MenuPlayer& kim = Arrive("Kim");
  FormTeam({&me, &kim});
  kim.In([] { MenuManager::Inst()->roomListUI->uiElement->Show(); });  // no way leads there for a mate
  Run(0.5);
  kim.Tap("Column/New");
  for (const char* answer : {"Cancel", "Yes"}) {
    // Holds in the second pass as well: "Cancel" has left the team as it was.
    EXPECT_EQ(TeamSize(kim), 2);
    kim.Tap("Create/Confirm");
    EXPECT_TRUE(kim.Shows("#confirm_leave_team_join_room"));
    Answer(kim, answer);
    Run(0.3);
  }
  AwaitRoom(kim);
  Await([&] { return TeamSize(me) == 1 && TeamSize(kim) == 0; });
}

TEST_F(RoomWithTeamTest, WhoJoinsATeamGoesHomeFromTheListOfRooms) {
  MenuPlayer& kim = Arrive("Kim");
  Befriend(me, kim);
  FormTeam({&kim});
  Text id = IdOf(me);
  // Done twice, so that nothing kept from the first time stops the list from closing the second
  // time.
  for (const char* time : {"first", "again"}) {
    SCOPED_TRACE(time);
    OpenList(me);
    kim.In([&] { Social::Teams().SendInvite(id); });
    Answer(me, "Accept");
    Await([&] { return CurrentScreen() == "Home"; });
    EXPECT_TRUE(Shows("Joined the team"));
    Run(3);
    Tap("Side/Leave");
    Answer(me, "Yes");
    Await([&] { return TeamSize(me) == 0; });
  }
}

TEST_F(RoomWithTeamTest, OnlyATeamsLeaderTakesOthersAlong) {
  MenuPlayer &kim = Arrive("Kim"), &lou = Arrive("Lou");
  Befriend(lou, kim);
  FormTeam({&me, &kim});
  OpenList(lou);
  Create(lou);
  Text kimId = IdOf(kim);
  lou.In([&] { Social::Rooms().SendInvite(kimId, true); });
  // Kim is only a mate, so Lou's room would cost him his team; he declines and both are still in
  // it.
  Answer(kim, "Reject");
  EXPECT_EQ(TeamSize(kim), 2);

  OpenRoom();
  // He isn't asked this time, because his own leader opened the room. Once both are inside, the
  // team is dissolved.
  AwaitRoom(kim);
  EXPECT_EQ(RoomOf(kim)->id, RoomOf(me)->id);
  Await([&] { return TeamSize(me) + TeamSize(kim) == 0; });
}

}  // namespace
}  // namespace game
