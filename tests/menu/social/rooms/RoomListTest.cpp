#include "backend/client/modules/UserRooms.h"
#include "backend/protocol/Statuses.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/rooms/Host.h"
#include "menu/social/rooms/RoomListEntryUI.h"
#include "menu/social/rooms/RoomListUI.h"
#include "menu/social/rooms/RoomScreens.h"
#include "models/TitleSettings.h"
#include "online/data/Title.h"

namespace game {
namespace {

struct RoomListTest : Host {
  void SetUp() override {
    Host::SetUp();
    RoomScreens::Requests().FetchMany.OnResponse.Add([this](const auto&) { ++fetches; });
  }
  static Text Listed() {
    Text codes;
    for (const auto& entry : MenuManager::Inst()->roomListUI->Spawned) codes += Social::CodeOf(entry->Room->id) + " ";
    return codes.Trim();
  }
  void AwaitList(const Text& codes) {
    Await([&] { return Listed() == codes && !Find("List/Loading"); });
  }

  int fetches = 0;
};
using RoomJoinTest = RoomListTest;
using RoomInvitesTest = Host;
using RoomWithTeamTest = Host;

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
  Backend().groups->all.erase("R:A");
  Drag("RoomList/List", {0, -380});
  Back();
  OpenList(me);
  EXPECT_EQ(Listed(), "A B");
  EXPECT_EQ(fetches, 2);

  Run(5);
  RefuseNextRequest();
  Tap("Pages/Next");
  Answer(me, "Ok");
  RefuseNextRequest();
  Drag("RoomList/List", {0, -380});
  Answer(me, "Ok");
  Run(1);
  Drag("RoomList/List", {0, -380});
  AwaitList("B C");
}

TEST_F(RoomListTest, FiltersNarrowIt) {
  Stranger("A");
  Stranger("B").voiceChat = VoiceChatOption::On;
  Stranger("C").mode = "crown";
  Stranger("D").scene = "SoccerYard";
  Stranger("E").privacy = RoomPrivacy::Private;
  Stranger("F").state = RoomState::InMatch;
  OpenList(me);
  AwaitList("A B C D");
  EXPECT_FALSE(Find("Filter/Badge/Mark"));

  for (auto [list, option, codes] : {std::tuple("Mode", 1, "A B D"), {"Arena", 1, "A B"}, {"Voice", 2, "B"}}) {
    Tap("Column/Filter");
    Choose(me, list, option);
    Tap("Filters/Search");
    AwaitList(codes);
  }
  EXPECT_EQ(TextOf("Filter/Badge"), "3");
  Tap("Column/Filter");
  Choose(me, "Mode", 2);
  Back();
  AwaitText(me, "#rooms_none");
  Tap("Column/Filter");
  Choose(me, "Voice", 0);
  RefuseNextRequest();
  Tap("Filters/Search");
  Answer(me, "Ok");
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
  EXPECT_EQ(TextOf("Entry/Count"), "6/6");
  Tap("Entry/Join");
  EXPECT_TRUE(Shows("#room_is_full"));

  Stranger("A");
  Run(RoomScreens::Rules().searchCacheMaxAge);
  Drag("RoomList/List", {0, -380});
  Await([&] { return TextOf("Entry/Count") == "1/6"; });
  Backend().groups->all.clear();
  Stranger("B", "ppppbb");
  Run(0.5);
  Tap("Entry/Join");
  AwaitList("B");
  EXPECT_EQ(TextOf("Entry/Count"), "4/6");
  Run(0.3);
  Tap("Entry/Join");
  AwaitRoom(me);
  AwaitSeat(me, "1_1", "Robin");

  Back();
  EXPECT_EQ(CurrentScreen(), "Home");
  Tap("Home/Play");
  EXPECT_EQ(CurrentScreen(), "Room");
}

TEST_F(RoomJoinTest, ACodeIsAskedForUntilItFits) {
  Stranger("SECRET").privacy = RoomPrivacy::Private;
  OpenList(me);
  Tap("Column/ByCode");
  for (const char* wrong : {"se", "secretsecrets", "nosuch"}) {
    EnterCode(me, wrong);
    AwaitPart(me, "Dark/Input");
    EXPECT_TRUE(Shows(wrong));
  }
  EnterCode(me, "secret");
  AwaitRoom(me);
  EXPECT_EQ(TextOf("Code/Letters"), "SECRET");
}

TEST_F(RoomInvitesTest, FriendsAreInvitedOrAskToComeIn) {
  MenuPlayer& kim = Arrive("Kim");
  Befriend(me, kim);
  OpenRoom();
  for (const char* answer : {"Reject", "Accept"}) {
    Tap(Seat("1_0", "Open"));
    Await([&] { return TextOf(IdOf(kim) + "/State") == "in the menus"; });
    Tap(IdOf(kim) + "/Ask");
    EXPECT_FALSE(Find("AddMember"));
    AwaitText(kim, "Robin</color> invites you to a room");
    Answer(kim, answer);
    AwaitText(me, answer == std::string("Reject") ? "declined your invite" : "joined the room");
  }
  AwaitRoom(kim);

  kim.Tap("Head/Leave");
  Answer(kim, "Yes");
  Await([&] { return kim.CurrentScreen() == "RoomList"; });
  kim.Back();
  kim.Tap("Home/Team");
  for (bool accepts : {false, true}) {
    Await([&] { return kim.TextOf(IdOf(me) + "/State") == "in a room (1/6)"; });
    kim.Tap(IdOf(me) + "/Ask");
    AwaitText(me, "Kim</color> wants to join your room");
    Run(0.3);
    accepts ? TapText("Accept") : Back();
    accepts ? AwaitRoom(kim) : AwaitText(kim, "declined your invite");
  }
}

TEST_F(RoomWithTeamTest, OnlyATeamsLeaderTakesOthersAlong) {
  MenuPlayer &kim = Arrive("Kim"), &lou = Arrive("Lou");
  FormTeam({&me, &kim});
  OpenList(lou);
  Create(lou);
  Text kimId = IdOf(kim);
  lou.In([&] { Social::Rooms().SendInvite(kimId, true); });
  Answer(kim, "Reject");
  EXPECT_EQ(TeamSize(kim), 2);

  OpenRoom();
  AwaitRoom(kim);
  EXPECT_EQ(RoomOf(kim)->id, RoomOf(me)->id);
  Await([&] { return TeamSize(me) + TeamSize(kim) == 0; });
}

}  // namespace
}  // namespace game
