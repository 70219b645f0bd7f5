/*
 * Checks the room screen from both sides: what the leader does must show at the guests', and what
 * a guest may not do must be refused. The tests cover seats and bots, handing over and kicking,
 * the chat, and the settings. Each opens a room as `me`, lets Kim join on the next seat of the
 * same side, 0_1, and then acts on either screen. As news of a change takes time to arrive, the
 * other screen is awaited rather than read at once.
 */
#include "backend/client/modules/UserRooms.h"
#include "backend/protocol/Statuses.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Label.h"
#include "menu/social/rooms/Host.h"
#include "menu/social/rooms/RoomScreens.h"
#include "online/voice/VivoxManager.h"
#include "online/voice/VivoxMute.h"
#include "support/Words.h"

namespace game {
namespace {

struct RoomTest : Host {
  // Gives the buttons that are present in the order of this list, with single spaces between them.
  // Expected texts must keep to that order, as in "Promote Befriend Kick"; no buttons give an
  // empty text.
  static Text Offered(MenuPlayer& player) {
    Text names;
    for (const char* name : {"Swap", "Promote", "Mute", "Befriend", "Kick"})
      if (player.Find(std::string("MemberOptions/") + name)) names += Text(name) + " ";
    return names.Trim();
  }
  // A grey button is told by the material set on its image. The path must lead to a part that has
  // an image.
  static bool IsGrey(MenuPlayer& player, std::string_view path) {
    return bool(player.Find(path)->Get<Image>()->material);
  }
  static float HeightOf(const Ref<UiRect>& rect) { return rect->Position().y; }
};
using RoomChatTest = Host;
using RoomSettingsTest = Host;

TEST_F(RoomTest, SeatsAreTakenSwappedAndGivenToBots) {
  OpenRoom();
  Tap("Code/Copy");
  // A room's id is "R:" and its code in capitals, while the code is copied in small letters:
  // xk42pa stands for R:XK42PA.
  EXPECT_EQ("R:" + ClipboardOf(me).ToUpper(), RoomOf(me)->id);
  EXPECT_EQ(ClipboardOf(me), TextOf("Code/Letters").ToLower());
  EXPECT_EQ(TextOf("team_1"), Words("Team {0}", 2));
  // Three seats side by side must fill more than nine tenths of the row.
  EXPECT_GT(Find("member_0_0")->Size().x * 3, Find("Room/Seats")->Size().x * 0.9f);
  EXPECT_NEAR(HeightOf(Find("team_0")), HeightOf(Find("member_0_2")), 0.5f);
  EXPECT_NEAR(HeightOf(Find("team_1")), HeightOf(Find("member_1_0")), 0.5f);

  MenuPlayer& kim = Guest("Kim");
  AwaitSeat(me, "0_1", "Kim");
  // Kept to compare later: after the swap with the bot, this very object must stand at the new
  // seat.
  Ref<UiRect> view = Find("member_0_1");
  kim.Tap(Seat("0_2", "Open"));
  EXPECT_FALSE(kim.Find("AddMember/Take")) << "his own side";
  EXPECT_TRUE(IsGrey(kim, "AddBot"));
  kim.Tap("AddBot");
  EXPECT_TRUE(kim.Shows("#only_the_room_leader_can_do_this_action") && kim.Find("AddMember"));
  kim.Back();
  EXPECT_EQ(kim.CurrentScreen(), "Room");

  Tap(Seat("1_1", "Open"));
  EXPECT_EQ(TextOf("AddMember/Title"), Words("Team {0}", 2));
  EXPECT_FALSE(Find("RemoveBot") || IsGrey(me, "AddBot"));
  Tap("AddBot");
  AwaitPart(kim, Seat("1_1", "Bot"));
  EXPECT_EQ(RoomOf(kim)->groups[1]->members[1]->id.Size(), 18);

  // The bot gets his former seat, and his view goes with him without a jump.
  kim.Tap(Seat("1_1", "Open"));
  Backend().trouble.delay = 0.3;
  kim.Tap("AddMember/Take");
  AwaitSeat(me, "1_1", "Kim");
  Backend().trouble.delay = 0;
  Run(0.04);
  // The same object at full scale means that the view was moved there, not made afresh and grown.
  EXPECT_EQ(Find("member_1_1"), view);
  EXPECT_EQ(view->LocalScale().x, 1);
  Tap(Seat("0_1", "Open"));
  Tap("RemoveBot");
  AwaitPart(kim, Seat("0_1", "Plus"));

  // The refusal comes first because it must change nothing: the second round still needs Robin at
  // 0_0.
  for (const char* answer : {"Reject", "Swap"}) {
    kim.Tap(Seat("0_0", "Player"));
    kim.Tap("MemberOptions/Swap");
    AwaitText(me, "Kim</color> wants to swap");
    EXPECT_EQ(TextOf(Seat("0_0", "Player/Name")), "Robin");
    Answer(me, answer);
    PassMinute(me);
  }
  AwaitSeat(kim, "0_0", "Kim");
  AwaitSeat(kim, "1_1", "Robin");
  // The leader's mark goes with Robin to his new seat and doesn't stay at the old one.
  EXPECT_TRUE(kim.Find(Seat("1_1", "Leader")) && !kim.Find(Seat("0_0", "Leader")));

  // Three sides of one seat each for two players: Robin can't stay at 1_1, and the third side
  // remains free.
  RoomScreens::Requests().ModifyGroups.Execute({.id = RoomOf(me)->id, .membersPerGroup = {1, 1, 1}});
  Await([&] { return Find("team_2") && !Find("member_0_1"); });
  EXPECT_TRUE(Shows("Kim") && Find(Seat("2_0", "Plus")));
}

TEST_F(RoomTest, AFreeSeatsPanelIsForThatSeat) {
  OpenRoom();
  MenuPlayer& kim = Guest("Kim");
  AwaitSeat(me, "0_1", "Kim");
  Tap(Seat("0_2", "Open"));
  Move(kim, "1_0");
  AwaitSeat(me, "1_0", "Kim");
  // Kim's move may or may not have closed the panel. If it is still open, its bot must go to 0_2,
  // the seat it was opened for, and not to the one she left.
  if (Find("AddMember")) Tap("AddBot"), AwaitPart(me, Seat("0_2", "Bot"));
  Run(0.3);
  Tap(Seat("0_1", "Open"));
  Move(kim, "0_1");
  AwaitSeat(me, "0_1", "Kim");
  Run(0.3);
  EXPECT_FALSE(Find("AddMember")) << "it would ask her to swap";
}

TEST_F(RoomTest, TheLeaderHandsOverAndKicks) {
  OpenRoom();
  MenuPlayer& kim = Guest("Kim");
  Tap(Seat("0_0", "Player"));
  EXPECT_TRUE(Offered(me).IsEmpty() && Shows("#room_no_options"));
  Save("room-no-options");
  Back();
  kim.Tap(Seat("0_0", "Player"));
  EXPECT_EQ(Offered(kim), "Befriend");
  EXPECT_TRUE(IsGrey(kim, "Room/Action"));
  Tap(Seat("0_1", "Player"));
  EXPECT_EQ(Offered(me), "Promote Befriend Kick");
  Tap("MemberOptions/Promote");
  AwaitText(kim, "You became the leader");
  // Kim opened this panel as a guest, when it offered only Befriend. It must gain the leader's
  // options while it stays open.
  EXPECT_EQ(Offered(kim), "Promote Befriend Kick");
  Await([&] { return IsGrey(me, "Room/Action") && Find(Seat("0_1", "Leader")); });
  EXPECT_FALSE(IsGrey(kim, "Room/Action"));
  kim.Tap("MemberOptions/Befriend");
  Answer(me, "Confirm");

  // Left open for the kick, so that the check for Talk in the next room has something to find if
  // it weren't closed.
  Tap("Room/Chat");
  kim.Tap(Seat("0_0", "Player"));
  kim.Tap("MemberOptions/Kick");
  Await([&] { return CurrentScreen() == "RoomList"; });
  AwaitPart(kim, Seat("0_0", "Plus"));

  // Options don't pass to whoever gets the seat next, and no panel waits in the next room.
  Backend().groups->all.begin()->second.barredUntil = {};  // ten minutes later
  Tap("Column/ByCode");
  EnterCode(me, kim.TextOf("Code/Letters"));
  AwaitRoom(me);
  EXPECT_FALSE(Find("Talk"));
  AwaitSeat(kim, "0_0", "Robin");
  kim.Tap(Seat("0_0", "Player"));
  Tap("Head/Leave");
  Answer(me, "Yes");
  Await([&] { return CurrentScreen() == "RoomList" && !kim.Find("MemberOptions"); });
}

TEST_F(RoomChatTest, MembersChatAndMarkUpStaysPlain) {
  OpenRoom();
  MenuPlayer& kim = Guest("<size=99>Kim");
  Text name = Label::Harmless("<size=99>Kim"), words = "<sprite name=gem> go!";
  AwaitSeat(me, "0_1", name);
  // The name is shown in colour, so the closing tag belongs to the game and only Kim's own markup
  // is made harmless.
  AwaitText(me, Words("{0} joined the room", name + "</color>"));
  Run(1);
  kim.Tap("Room/Chat");
  kim.Tap("Lines/Write");
  Await([&] { return TextOf(Seat("0_1", "Bubble")).Contains("Typing"); });
  Write(kim, words);
  kim.Tap("TypingLine/Send");
  Await([&] { return TextOf(Seat("0_1", "Bubble")) == Label::Harmless(words); });
  // Only what Kim wrote counts as unread, not the word that she joined.
  EXPECT_EQ(TextOf("Room/Chat/Badge"), "1");
  Tap("Room/Chat");
  EXPECT_TRUE(Find("Lines/msg_3") && TextOf("Lines/msg_3").Contains(Label::Harmless(words)));
  Back();
  EXPECT_FALSE(Find("Room/Chat/Badge/Mark"));
  Tap(Seat("0_1", "Player"));
  EXPECT_EQ(TextOf("MemberOptions/Title"), name);
  Back();

  // Neither do ids that the game doesn't know become pictures or texts.
  kim.In([] {
    // The level is shown one higher than it is sent, so INT_MAX is the extreme case for it.
    Social::Rooms().MyStatus->SetCharacterId("MainMenu").SetCharacterLevel(INT_MAX);
    Social::Rooms().PublishMyStatus();
  });
  Await([&] { return !Find(Seat("0_1", "Hero")); });
  Social::Rooms().Update({.mode = "<b>", .scene = "MainMenu"});
  kim.Back();
  Await([&] { return RoomOf(kim)->mode == "<b>"; });
  EXPECT_FALSE(kim.Find("Match/Arena")->Get<Image>()->sprite);
  kim.Tap("Match/Change");
  EXPECT_FALSE(kim.Shows("<b>"));
}

TEST_F(RoomSettingsTest, TheLeaderSetsThemForAll) {
  OpenRoom();
  MenuPlayer& kim = Guest("Kim");
  kim.In([] {
    Social::Rooms().MyStatus->SetCharacterLevel(4);
    Social::Rooms().PublishMyStatus();
  });
  // Levels are sent from zero and shown from one: 4 reads as 5.
  Await([&] { return TextOf(Seat("0_1", "Level")) == "5"; });
  EXPECT_FALSE(Find(Seat("0_1", "Voice/Icon")));
  kim.Tap("Match/Change");
  kim.Tap("Lists/Mode");
  EXPECT_TRUE(kim.Shows("#only_the_room_leader_can_do_this_action") && !kim.Find("Mode/List"));

  Tap("Match/Change");
  Tap("Lists/Mode");
  TapText("<sprite name=football>  Football");
  Choose(me, "Voice", 1);
  Choose(me, "Level", 2);
  Choose(me, "Privacy", 1);
  Tap("Settings/Confirm");
  Await([&] { return kim.TextOf("Match/Name") == "Football"; });
  EXPECT_TRUE(RoomOf(kim)->scene.Contains("Soccer") || RoomOf(kim)->scene.Contains("Football"));
  EXPECT_EQ(RoomOf(kim)->privacy, RoomPrivacy::Private);
  EXPECT_EQ(kim.TextOf("Lists/Level"), Words("#level_X", 3));
  // The chosen level is an upper limit: with option 2, shown as 3, Kim's 5 becomes 3 and Robin's 1
  // stays.
  EXPECT_EQ(TextOf(Seat("0_1", "Level")), "3");
  EXPECT_EQ(TextOf(Seat("0_0", "Level")), "1");

  EXPECT_TRUE(Find(Seat("0_1", "Voice/Icon")));
  Tap(Seat("0_1", "Player"));
  Tap("MemberOptions/Mute");
  EXPECT_TRUE(VivoxManager::Inst()->mute->GetMuted(IdOf(kim)));
}

TEST_F(RoomSettingsTest, WhatTheLeaderIsChoosingStaysWhenSomebodyComes) {
  OpenRoom();
  Tap("Match/Change");
  Choose(me, "Mode", 2);
  MenuPlayer& kim = Guest("Kim");
  // Her arrival must have reached the leader's room before he confirms, or the test wouldn't show
  // that his choice outlives the change.
  Await([&] { return bool(RoomExtensions::TryGetSpot(RoomOf(me)->groups, IdOf(kim))); });
  Tap("Settings/Confirm");
  Await([&] { return RoomOf(kim)->mode == "crown"; });
}

TEST_F(RoomSettingsTest, RefusedOnesAreTakenBackAndEqualOnesNotSent) {
  OpenRoom();
  int answers = 0;
  // Counts the updates that succeed. One at the end means that neither the unchanged settings nor
  // the refused ones were answered here.
  RoomScreens::Requests().Update.OnResponse.Add([&](const auto&) { ++answers; });
  Tap("Match/Change");
  Tap("Settings/Confirm");
  for (bool isRefused : {true, false}) {
    Tap("Match/Change");
    // In the second round this also shows that the refused mode was taken back in the panel.
    EXPECT_TRUE(TextOf("Lists/Mode").Contains("Brawl"));
    Choose(me, "Mode", 2);
    // The answer is held back for half a second, so the new name seen right after the tap can't
    // come from the backend.
    Backend().trouble.delay = 0.5;
    if (isRefused) RefuseNextRequest();
    Tap("Settings/Confirm");
    EXPECT_EQ(TextOf("Match/Name"), "Crown Keeper") << "at once";
    if (isRefused) Answer(me, "Ok");
    Await([&] { return isRefused ? TextOf("Match/Name") == "Brawl" : answers > 0; });
  }
  EXPECT_EQ(answers, 1);
  EXPECT_EQ(Backend().groups->FindRoom(RoomOf(me)->id)->room->mode, "crown");
}

}  // namespace
}  // namespace game
