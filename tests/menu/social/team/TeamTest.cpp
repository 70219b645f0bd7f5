/*
 * Plays the life of a team through the menus of several simulated players: joining by code or
 * link, invitations, the podiums in the menu and the chat. Each player has a client of his own,
 * and all of them share one local backend, so an action of one is checked on the screen of
 * another, mostly after waiting for it to arrive. Backend().trouble slows the backend down to show
 * what happens between sending and receiving. The helpers publish a status, hand out emotes, write
 * chat lines and turn the chat into plain text that can be compared.
 */
#include <regex>

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/UserGroups.h"
#include "backend/local/LocalBackend.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/Rooms.h"
#include "backend/protocol/Statuses.h"
#include "engine/canvas/Label.h"
#include "engine/world/Clock.h"
#include "match/session/GameServerConnector.h"
#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/friends/PotentialTeammateList.h"
#include "menu/social/team/CreateTeamsUI.h"
#include "menu/social/team/TeamMemberVisualizer.h"
#include "models/GD.h"
#include "online/TesselUserInventory.h"
#include "online/data/FirstSteps.h"
#include "online/social/TesselRooms.h"
#include "support/Words.h"
#include "support/menu/SocialTest.h"
#include "telemetry/links/FirebaseDynamicLinks.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIToggle.h"

namespace game {
namespace {

struct TeamTest : SocialTest {
  void SetUp() override { Arrive(me, "Robin"); }

  // Slots count from the player himself: in these tests 0 is his own podium and 1 the one that the
  // menu calls Left.
  static ShowcaseRagdollVisualizer& Stand(int slot) {
    return *MenuManager::Inst()->teamMemberVisualizers[slot]->ragdoll;
  }
  // Publishes the status directly instead of going through the hero screens, so that a test can
  // also send ids which no screen would offer, such as "../Shadow".
  static void Dress(MenuPlayer& player, const Text& heroId, const List<Text>& skinIds) {
    player.In([&] {
      Social::Teams().MyStatus->SetCharacterId(heroId).SetSkinIds(skinIds);
      Social::Teams().PublishMyStatus();
    });
  }
  // Takes the first count entries of EMOTE_IDS, so count must not exceed their number. The amounts
  // change in the client's inventory, which is enough for the buttons to appear.
  static void GiveEmotes(MenuPlayer& player, int count) {
    player.In([&] {
      for (int i = 0; i < count; ++i)
        player.Session().Inventory->ModifyItemAmountLocally(GD::IDs::EMOTE_IDS[i], GD::ItemClass::EMOTE, 1, 0);
    });
  }
  // Needs the chat screen to be open already.
  void Say(MenuPlayer& player, const Text& text) {
    player.Tap("Lines/Write");
    Write(player, text);
    player.Tap("TypingLine/Send");
  }
  // Joins all visible labels and keeps "|" where an alignment ended, since the tags that mark the
  // ends are removed afterwards. So "<b>Robin</b></align>one</align>" becomes "Robin|one|". A
  // blank that stands alone in a size tag goes too, and so do the invisible marks U+2068 and
  // U+2069 that isolate text direction; otherwise the comparisons would fail on characters nobody
  // sees.
  static Text LinesOf(MenuPlayer& player) {
    Text all;
    for (const Ref<Label>& line : player.Find("Lines/Content")->GetAllInChildren<Label>(ActiveOnly)) all += line->text;
    return std::regex_replace(all.Replace("</align>", "|").Replace("> </size>", ">").Str(),
                              std::regex("<[^>]*>|\u2068|\u2069"), "");
  }
  // Waits until the old menu is no longer ready. Without that, AwaitMenu could be content with the
  // menu that is just being left.
  void ReloadMenu() {
    GameServerConnector::Inst()->ExitToMenu();
    Await([] { return !MenuManager::IsReady->Value; });
    AwaitMenu();
  }
};

using TeamInvitesTest = TeamTest;
using TeamSlotsTest = TeamTest;
using TeamChatTest = TeamTest;

TEST_F(TeamTest, MatesComeByCodeAndByLinkAndLeave) {
  MenuPlayer& kim = Arrive("Kim");
  Tap("Home/Team");
  Tap("Column/Create");
  AwaitText(me, "Team code created");
  Text link = ShareLink(me, "Column/Share");
  Tap("Code/Copy");

  kim.Tap("Home/Team");
  kim.Tap("Column/Join");
  // One code is too short and one too long. Both are refused at once, with no wait for the
  // backend, unlike "nosuch" below.
  for (const char* code : {"ab", "1234567890123"}) {
    EnterCode(kim, code);
    EXPECT_TRUE(kim.Shows("Invalid Code"));
  }
  EnterCode(kim, "nosuch");
  // A code of a possible length has to be looked up first. The field must still be open then and
  // hold what was typed, so that it can be corrected.
  Await([&] { return kim.Find("Dark/Input") && kim.Shows("nosuch"); });
  EXPECT_TRUE(kim.Shows("Invalid Code"));
  EnterCode(kim, ClipboardOf(me));
  Await([&] { return kim.CurrentScreen() == "Home"; });
  AwaitText(me, Words("{0} joined the team", "Kim</color>"));

  kim.Tap("Side/Leave");
  Answer(kim, "Yes");
  Await([&] { return TeamSize(me) == 1 && !kim.Find("Side/Leave"); });
  kim.Tap("Home/Team");
  kim.Tap("Column/Create");
  AwaitPart(kim, "Column/Share");
  Text herLink = ShareLink(kim, "Column/Share");
  OpenLink(kim, link);  // alone in her own, she follows it
  Await([&] { return TeamSize(me) == 2; });

  // Robin has a mate now, so a link must not pull him out of his team. The half second gives a
  // wrong move time to happen.
  OpenLink(me, herLink);
  Run(0.5);
  EXPECT_EQ(TeamSize(me), 2);
  EXPECT_TRUE(FirebaseDynamicLinks::Inst()->GetLinksWithParameter("").IsEmpty());
  MenuPlayer& lou = Arrive("Lou");
  FormTeam({&lou});
  lou.Tap("Home/Team");
  Text third = ShareLink(lou, "Column/Share");
  OpenLink(me, third);
  kim.In([] { Social::Teams().Leave(); });
  Await([&] { return TeamSize(me) == 1; });
  // Opened again now that he is alone, the same link takes him to Lou.
  OpenLink(me, third);
  Await([&] { return TeamSize(lou) == 2; });
}

TEST_F(TeamTest, ANewPlayerFollowsALinkOnceHeHasAHero) {
  Tap("Home/Team");
  Tap("Column/Create");
  AwaitPart(me, "Column/Share");
  Text link = ShareLink(me, "Column/Share");
  MenuPlayer& kim = AddPlayer();
  kim.isGuided = true;
  // Both settings have to be made before Launch, so that she starts as a new player who is past
  // the tutorial but has yet to log in and pick a hero.
  kim.In([] { FirstSteps::IsTutorialFinished.SetValue(true); });
  kim.Launch();
  AwaitPart(kim, "LogIn/Guest");
  Run(0.5);
  kim.Tap("LogIn/Guest");
  AwaitPart(kim, "FirstHero/Middle");
  OpenLink(kim, link);
  Run(1);
  // The link was opened too early and must wait. It isn't opened again: picking the hero has to be
  // enough to bring her into the team.
  EXPECT_EQ(TeamSize(me), 1);
  kim.Tap("FirstHero/Middle");
  Run(0.5);
  kim.Tap("FirstHero/Pick");
  Await([&] { return TeamSize(me) == 2; });
}

TEST_F(TeamTest, WhoWasKickedOutReadsWhyHeCannotComeBack) {
  MenuPlayer& kim = Arrive("Kim");
  FormTeam({&kim, &me});
  // Read while he is still a member, since Current goes away with the kick. Kim comes first in
  // FormTeam and therefore leads, so she may remove him.
  Text id = IdOf(me), team = Social::Teams().Current->GroupId;
  kim.In([&] { Social::Groups().KickMember(team, id); });
  Await([&] { return TeamSize(me) == 0; });
  Tap("Home/Team");
  Tap("Column/Join");
  EnterCode(me, Social::CodeOf(team));
  AwaitText(me, "Its leader has removed you.");
}

TEST_F(TeamInvitesTest, AFriendWhoHasFoundHisNameIsListedByIt) {
  MenuPlayer& kim = Arrive("Kim");
  Befriend(me, kim);
  // Changes the name in the backend's record after the two have become friends, so a list that
  // kept the name from that time would still say Kim.
  Backend().Transact("a name", [&] {
    Backend().users.Find(IdOf(kim))->data->displayName = "Kimberly";
    return true;
  });
  Tap("Home/Team");
  AwaitText(me, "Kimberly");
}

TEST_F(TeamInvitesTest, AStrangerDeclinesNothing) {
  MenuPlayer& kim = Arrive("Kim");
  Text id = IdOf(me);
  // Robin has asked for nothing, yet both answers must reach him. Counting them proves that they
  // came; without it, the absence of a message would prove nothing.
  int answers = 0;
  Social::Teams().OnInviteResponse.Add([&](const auto&, const auto&) { ++answers; });
  Social::Teams().OnJoinResponse.Add([&](const auto&, const auto&) { ++answers; });
  kim.In([&] {
    Social::Teams().RespondToInvite(id, {}, false);
    Social::Teams().SendJoinResponse(id, false);
  });
  Await([&] { return answers == 2; });
  Run(0.1);
  EXPECT_FALSE(Shows("declined"));
}

TEST_F(TeamInvitesTest, FriendsAskEachOtherUnlessOneWantsQuiet) {
  MenuPlayer& kim = Arrive("Kim");
  Befriend(me, kim);
  Await([&] { return TextOf("Suggestion/Name") == "Kim"; });
  Tap("Free/Add");
  Tap("List/Ask");
  AwaitText(kim, "Robin</color> invites you");
  Run(kBreath);
  // Leaving the question with Back counts as a refusal, and Robin is told so.
  kim.Back();
  AwaitText(me, "Kim</color> declined");

  Tap("Quiet/Toggle");
  kim.Tap("Home/Team");
  AwaitText(kim, "do not disturb");
  Text id = IdOf(me);
  // Sent past Kim's list, which already shows that he wants quiet. His own client has to keep the
  // question away as well, and the handler below makes sure the request has arrived before the
  // window is looked for.
  kim.In([&] { Social::Teams().SendJoinRequest(id); });
  bool hasCome = false;
  Social::Teams().OnJoinRequest.Add([&](const auto&...) { hasCome = true; });
  Await([&] { return hasCome; });
  EXPECT_FALSE(Find("Main/Window"));

  // The wish for quiet must survive a new menu scene, and so must his team of one, which Kim's
  // list then shows as 1/3.
  ReloadMenu();
  Tap("Home/Team");
  EXPECT_TRUE(Find("Quiet/Toggle")->Get<UIToggle>()->IsOn());
  Tap("Quiet/Toggle");
  AwaitText(kim, "in a team (1/3)");
  kim.Tap("List/Ask");
  Answer(me, "Accept");
  Await([&] { return TeamSize(me) == 2; });
  EXPECT_TRUE(Shows("#no_friends_online")) << "though the team is older than the scene";
}

TEST_F(TeamInvitesTest, AFullTeamInvitesNobody) {
  MenuPlayer &kim = Arrive("Kim"), &lou = Arrive("Lou"), &max = Arrive("Max");
  Befriend(me, max);
  FormTeam({&me, &kim, &lou});
  Tap("Home/Team");
  Tap(IdOf(max) + "/Ask");
  // The refusal comes from his own client at once; the second that follows makes sure that nothing
  // reached Max after all.
  EXPECT_TRUE(Shows("#own_team_is_full"));
  Run(1);
  EXPECT_FALSE(max.Find("Main/Window"));
  kim.In([] { Social::Teams().Leave(); });
  Await([&] { return TeamSize(me) == 2; });
  // The same button works again as soon as a place is free.
  Tap(IdOf(max) + "/Ask");
  Answer(max, "Accept");
  Await([&] { return TeamSize(me) == 3; });
}

TEST_F(TeamInvitesTest, ARoomChangesWhatTheListsButtonsDo) {
  MenuPlayer& kim = Arrive("Kim");
  Befriend(me, kim);
  auto side = [] { return Shared<RoomMemberGroup>::Make(2); };
  tessel::UpdateRoomSettings settings{.mode = "brawl", .scene = "Rooftop"};
  Social::Rooms().Create({.settings = Shared<tessel::UpdateRoomSettings>::Make(settings), .groups = {side(), side()}});
  // Counts two things together: the request that reaches Robin's room and the invitation that
  // reaches Kim. Since he is in a room, her button asks to join it and his invites into it, so the
  // sum must be 2, with no team involved.
  int asked = 0;
  Social::Rooms().OnJoinRequest.Add([&](const auto&...) { ++asked; });
  kim.Session().Rooms->OnInvite.Add([&](const auto&...) { ++asked; });
  kim.Tap("Home/Team");
  AwaitText(kim, "in a room (1/");
  kim.Tap("List/Ask");
  MenuManager::Inst()->potentialTeammateList->InviteOrJoin(IdOf(kim));
  Await([&] { return asked == 2; });

  Text roomId = Social::Rooms().Current->GroupId;
  kim.In([&] { Social::Rooms().Join(roomId); });
  // Kim was the one friend on the list, and in the room there is nobody left to ask.
  Await([] { return MenuManager::Inst()->potentialTeammateList->Spawned.IsEmpty(); });
  // Nobody can be in a room and a team at once, so creating the team first asks whether to leave
  // the room.
  MenuManager::Inst()->createTeamsUI->CreateTeam();
  EXPECT_TRUE(Shows("#confirm_leave_room_join_team"));
  Answer(me, "Yes");
  Await([&] { return TeamSize(me) == 1 && !Social::Rooms().Current; });
}

TEST_F(TeamSlotsTest, PodiumsFollowTheMembers) {
  MenuPlayer& kim = Arrive("<color=#FF0000>Kim");
  FormTeam({&me, &kim});
  EXPECT_EQ(TextOf("Left/Member/Name"), Label::Harmless("<color=#FF0000>Kim"));
  EXPECT_EQ(TextOf("Left/Plate/Level"), "1");
  // Everybody stands in the middle of his own menu. Robin's sign of the leader is therefore in the
  // middle for him and at the left for Kim.
  EXPECT_TRUE(Find("Middle/Leader") && !Find("Left/Leader") && !Find("Right/Member") && kim.Find("Left/Leader"));

  Text hat = GD::IDs::SKIN_IDS().First();
  // One hat is named twice, and the third id is a path to something that is no skin. Just one skin
  // may be applied in the end.
  Dress(kim, "h_wolf", {hat, hat, "../Hud/PlayerCard"});
  Await([&] { return Stand(1).Maker()->Name() == "h_wolf"; });
  ASSERT_EQ(Stand(1).SkinTarget()->Applied.Count(), 1);
  // Turns false when the hat is destroyed, which shows below whether the figure was left alone or
  // made anew.
  auto worn = Stand(1).SkinTarget()->Applied.First();
  // Whatever a mate publishes is only a string from outside. An id that leads out of the heroes'
  // folder must change nothing on the podium, and the hat in place stays as it is.
  Dress(kim, "../Shadow", {hat});
  kim.Tap("Home/Play");
  EXPECT_TRUE(kim.Find("Middle/Ready"));
  Await([&] { return Find("Left/Ready") && TextOf("Left/Speech") == "Ready"; });
  EXPECT_TRUE(worn) << "neither he nor his hat was made anew";
  // Lets the bubble with "Ready" run out, so that the last check can tell whether the new hero
  // brought it back.
  Run(3.6);
  Dress(kim, "h_bulldog", {});
  Await([&] { return !worn; });
  EXPECT_FALSE(Find("Left/Speech"));

  kim.Tap("Left/Member");
  // Robin leads, so Kim can open his options but not remove him.
  EXPECT_FALSE(kim.Find("Options/Kick")->Get<UIButton>()->Interactable());
  kim.Back();
  EXPECT_FALSE(kim.Find("Left/Options") || kim.Find("Main/Window"));
  Tap("Left/Member");
  Tap("Options/Befriend");
  Answer(kim, "Confirm");
  Tap("Left/Member");
  Tap("Options/Promote");
  AwaitText(kim, "You became the leader");
  Await([&] { return Find("Left/Leader") && !Find("Middle/Leader"); });

  Tap("Home/Team");
  EXPECT_FALSE(Stand(1).IsVisible());
  // Kept for later: once he has been kicked out, his menu no longer has the code that the message
  // must name.
  Text code = TextOf("Code/Letters");
  Back();
  kim.Tap("Left/Member");
  EXPECT_FALSE(kim.Find("Options/Befriend")->Get<UIButton>()->Interactable());
  kim.Tap("Options/Kick");
  AwaitText(me, Words("You got kicked out from {0}", code));
  // Robin is without a team now: Kim's podium is cleared and the sign of the leader is gone, while
  // his own figure stays.
  EXPECT_FALSE(Stand(1).Maker() || Find("Left/Member") || Find("Middle/Leader"));
  EXPECT_TRUE(Stand(0).Maker() && Stand(0).IsVisible());
}

TEST_F(TeamChatTest, BubblesShowDotsThenWords) {
  MenuPlayer& kim = Arrive("Kim");
  FormTeam({&me, &kim});
  auto awaitBubble = [&](const Text& text) { Await([&] { return TextOf("Left/Speech") == text; }); };
  kim.Tap("Home/Chat");
  kim.Tap("Lines/Write");
  // The dots run in a circle, so these three can be awaited from any point. Seeing one dot after
  // three shows that the circle starts over.
  for (const char* dots : {"..", "...", "."}) awaitBubble(Format("<size=40>Typing{0}</size>", dots));
  double deadline = Clock::Now() + 15;  // the dots would end by themselves after 20 s
  kim.Tap("TypingLine/Send");           // nothing
  Await([&] { return !Find("Left/Speech"); });
  EXPECT_LT(Clock::Now(), deadline);

  kim.Tap("Lines/Write");
  Write(kim, std::string(150, 'a'));
  // Closes the typing line but not the chat, and what was written stays in it. The b's are
  // therefore added to the a's.
  kim.Back();
  EXPECT_EQ(kim.CurrentScreen(), "Chat");
  kim.Tap("Lines/Write");
  Write(kim, std::string(150, 'b'));
  Backend().trouble.delay = 1;
  kim.Tap("TypingLine/Send");
  EXPECT_EQ(LinesOf(kim), "") << "until it comes back";
  Backend().trouble = {};
  awaitBubble(std::string(40, 'a') + "...");
  // 150 a's and 150 b's make 300 characters, of which the message keeps the first 200: all the a's
  // and 50 b's. The bubble shows 40 of them and three dots.
  EXPECT_EQ(Social::Teams().ChatMessages.Last().textMessage, std::string(150, 'a') + std::string(50, 'b'));

  Say(kim, "<size=900>shit</size>");
  // The mate sees the word masked and the tag as plain text, so nobody can blow up his letters on
  // another's screen.
  awaitBubble(Label::Harmless("<size=900>****</size>"));
  // Counts the long line and this one. Opening the chat once marks both as read.
  EXPECT_EQ(TextOf("Home/Chat/Badge"), "2");
  Tap("Home/Chat");
  Back();
  EXPECT_FALSE(Find("Home/Chat/Mark"));
}

TEST_F(TeamChatTest, TheHistoryNamesWhoSaidWhat) {
  MenuPlayer& kim = Arrive("Kim");
  GiveEmotes(me, 1);
  Tap("Home/Chat");
  Say(me, "shit");
  // Without a team nobody else reads it, so the word isn't masked.
  EXPECT_EQ(LinesOf(me), "Robin|shit|") << "to himself";

  // The chat of a team starts empty: what he said to himself before doesn't appear in the lines
  // expected below.
  FormTeam({&me});
  Say(me, "one");
  Tap("Emotes/" + GD::IDs::EMOTE_IDS[0]);
  Find("Emotes/" + GD::IDs::EMOTE_IDS[0])->Get<UIButtonBase>()->OnPointerClick(nullptr);  // a double tap
  Say(me, "two");
  // "one", the emote and "two" make three. The second click on the emote came too soon and must
  // not count.
  Await([] { return Social::Teams().ChatMessages.Count() == 3; });
  FormTeam({&me, &kim});
  Await([&] { return kim.Session().Teams->ChatMessages.Count() == 3; });
  // Kim receives the three older messages, but they are no news to her, so nothing is marked as
  // unread.
  EXPECT_FALSE(kim.Find("Home/Chat/Mark"));
  kim.Tap("Home/Chat");
  Say(kim, "three");
  AwaitText(kim, "three");
  // A name is written once above all consecutive lines of one speaker. The emote stands between
  // "one" and "two" but adds no text.
  EXPECT_EQ(LinesOf(kim), "Robin|one|two|Kim|three|");

  ReloadMenu();
  Tap("Home/Chat");
  kim.In([] { Social::Teams().Leave(); });
  AwaitText(kim, "#chat_empty");
  AwaitText(me, "left the chat");
  // Kim has left, but her lines must keep her name, even in a menu that was loaded after she wrote
  // them.
  EXPECT_EQ(LinesOf(me), "Robin|one|two|Kim|three|Kim left the chat|");
  EXPECT_TRUE(Find("Content/video_3"));
}

TEST_F(TeamTest, IsNoNewsToWhoComesHomeBeforeHisLineIsBack) {
  FormTeam({&me, &Arrive("Kim")});
  Run(5);
  // Keeps the connection from coming back before the new menu is there, so that the menu starts
  // without the team. The ASSERT below makes sure that this really was the case.
  Backend().trouble.delay = 5;
  Session().Client->Client->Disconnect();
  ReloadMenu();
  ASSERT_EQ(TeamSize(me), 0);
  Backend().trouble = {};
  Await([&] { return TeamSize(me) == 2; });
  // He returns to a team he already had, so the message for a new one would be wrong.
  EXPECT_FALSE(Shows("Team code created"));
}

TEST_F(TeamChatTest, WhatIsWrittenDuringAnOutageReachesTheMates) {
  MenuPlayer& kim = Arrive("Kim");
  FormTeam({&me, &kim});
  GiveEmotes(kim, 1);
  kim.Tap("Home/Chat");
  Say(kim, "one");
  AwaitText(kim, "one");
  Backend().trouble.delay = 2;
  kim.In([&] { kim.Session().Client->Client->Disconnect(); });
  // Waits until her client has noticed the loss. What she writes from here on has no team to go to
  // and must be kept until the line is back.
  Await([&] { return !kim.Session().Teams->Current; });
  Say(kim, "two");
  kim.Tap("Emotes/" + GD::IDs::EMOTE_IDS[0]);
  EXPECT_EQ(LinesOf(kim), "");
  Backend().trouble = {};
  AwaitText(kim, "two");
  Run(1);
  EXPECT_EQ(LinesOf(kim), "Kim|one|two|");
  // Robin must get both in the order in which she sent them: "two" right after "one", and the
  // emote last.
  EXPECT_EQ(Social::Teams().ChatMessages[1].textMessage, "two");
  EXPECT_EQ(Social::Teams().ChatMessages.Last().type, ChatMessageType::Video);
}

// Compares nothing but saves pictures to look at, so GoogleTest skips it unless disabled tests are
// asked for. The tags in Lou's name, the long lines and the Arabic text strain the layout. Each
// round has to end on the screens where it began, as the next language walks the same path.
TEST_F(TeamTest, DISABLED_Pictures) {
  MenuPlayer &kim = Arrive("Kim"), &lou = Arrive("Lou <b>the Loud");
  FormTeam({&me, &kim, &lou});
  Dress(kim, "h_wolf", {"s_top_hat"});
  Dress(lou, GD::IDs::HERO_IDS[5], {});
  GiveEmotes(me, 20), GiveEmotes(lou, 3);
  kim.Tap("Home/Play");
  kim.Tap("Home/Chat");
  lou.Tap("Home/Chat");
  for (std::string language : {"en", "de", "ar"}) {
    SetLanguage(language);
    Tap("Home/Team");
    SaveShapes("team-" + language);
    Back();
    Tap("Home/Chat");
    Say(me, language == "ar" ? "مرحبا يا فريق" : "Hello, team!");
    Say(kim, "One more round on the roof, and then I really have to <b>go</b> to bed, you two");
    lou.Tap("Emotes/" + GD::IDs::EMOTE_IDS[1]);
    SaveShapes("chat-" + language);
    Tap("Lines/Write");
    Write(me, "Wait for me, 2 minutes");
    Save("typing-" + language);
    Tap("TypingLine/Send");
    Back();
    Say(kim, "One more round on the roof, and then I really have to go");
    lou.Tap("Emotes/" + GD::IDs::EMOTE_IDS[2]);
    SaveShapes("full-team-" + language);
    Run(4);
    kim.Tap("Lines/Write");
    Tap("Right/Member");
    Save("mate-" + language);
    Back();
    kim.Back();
  }
}

}  // namespace
}  // namespace game
