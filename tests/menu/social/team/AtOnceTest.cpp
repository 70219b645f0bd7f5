/*
 * Puts Robin into moments when two things happen together: an invitation or a cancel during a
 * search, several questions in a row, a flood of invitations or emotes. The helpers start a search
 * and send invitations as another player, and they read the backend's own records, so a test can
 * compare what the screen shows with what the backend holds. Bare calls such as Tap and Find act
 * for Robin, while other players act through their own object or inside its In. The aliases of the
 * one fixture put its tests into separate suites.
 */
#include "backend/local/LocalBackend.h"
#include "backend/local/matches/LocalTickets.h"
#include "match/session/GameServerConnector.h"
#include "menu/social/friends/AddFriendsUI.h"
#include "menu/social/rooms/Host.h"
#include "models/GD.h"
#include "models/TitleSettings.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "online/ping/PingRegionManager.h"
#include "ui/core/UIButtonBase.h"
#include "ui/windows/IncomingQuestions.h"

namespace game {
namespace {

// What comes while something else goes on. Robin is the one to whom it happens.
struct AtOnceTest : Host {
  // Returns only once the search screen is up, so a test can interfere on its very next line.
  void Search() {
    Await([] { return PingRegionManager::Inst()->IsReady(); });
    Tap("Home/Play");
    TapText("Start");
    Await([&] { return CurrentScreen() == "Search"; });
  }
  // Asks for tickets of anybody at the backend, not for a screen. A ticket that outlived its
  // search screen would still be noticed here.
  bool IsAnySearched() { return !Backend().tickets->all.empty(); }
  // Sends the invitations back to back, with no time passing between them; FloodTest relies on
  // that.
  void Invite(MenuPlayer& sender, int times = 1) {
    Text id = IdOf(me);
    for (int i = 0; i < times; ++i) sender.In([&] { Social::Teams().SendInvite(id); });
  }
  int CoinsOfBackend() { return Backend().users.Find(IdOf(me))->inventory->currency["CO"]; }
};
using LoneSearchTest = AtOnceTest;
using TeamSearchTest = AtOnceTest;
using FloodTest = AtOnceTest;

TEST_F(LoneSearchTest, WhoFollowsAnInvitationSearchesNoMore) {
  MenuPlayer& kim = Arrive("Kim");
  Befriend(me, kim);
  Search();
  Invite(kim);
  Answer(me, "Accept");
  Await([&] { return TeamSize(me) == 2 && CurrentScreen() == "Home"; });
  EXPECT_FALSE(IsAnySearched());
  // Back to being alone, so that the second round starts like the first, this time with a room in
  // place of a team.
  Tap("Side/Leave");
  Answer(me, "Yes");
  Await([&] { return TeamSize(me) == 0; });

  OpenList(kim);
  Create(kim);
  Search();
  Text id = IdOf(me);
  kim.In([&] { Social::Rooms().SendInvite(id, false); });
  Answer(me, "Accept");
  AwaitRoom(me);
  EXPECT_FALSE(IsAnySearched());
  // A match that was started wrongly would need time to show, so a check right after the room
  // opens would prove little.
  Run(3);
  EXPECT_EQ(CurrentScreen(), "Room") << "and in no match with bots";
}

TEST_F(LoneSearchTest, TheBotsDontAnswerForHim) {
  MenuPlayer& kim = Arrive("Kim");
  Befriend(me, kim);
  Search();
  Invite(kim);
  AwaitText(me, "Kim</color> invites you");
  // The question stays open for five seconds of the search. Were a match with bots to begin
  // meanwhile, the Accept below would find nothing to answer.
  Run(5);
  Answer(me, "Accept");
  Await([&] { return TeamSize(me) == 2; });
  EXPECT_FALSE(kim.Find("Toast/Window"));
  Tap("Side/Leave");
  Answer(me, "Yes");
  Await([&] { return TeamSize(me) == 0; });

  // The question comes as they are called.
  Search();
  // Now the question arrives at the latest moment, when the local match is already being started.
  // It may hold the match up, but once it is rejected the match has to go on, which is why the
  // scene must change at the end.
  Await([&] { return GameServerConnector::tryingToStartALocalMatch(); });
  IncomingQuestions::Inst()->Ask({.text = "And now?"});
  Run(2);
  EXPECT_TRUE(Shows("And now?"));
  Answer(me, "Reject");
  Await([] { return Scenes::ActiveName() != "MainMenu"; });
}

TEST_F(LoneSearchTest, WhoCancelsAsTheBotsAreCalledStaysInTheMenu) {
  Search();
  Await([&] { return GameServerConnector::tryingToStartALocalMatch(); });
  // The delay holds just for the tap, so that the cancel is slow on its way while the bots are
  // already being called.
  Backend().trouble.delay = 0.5;
  TapText("Cancel");
  Backend().trouble = {};
  Run(3);
  EXPECT_EQ(CurrentScreen(), "Modes");
  EXPECT_EQ(TextOf("Modes/Action"), "Start");
}

TEST_F(AtOnceTest, QuestionsWaitUntilTheOneOnTheScreenIsAnswered) {
  Backend().rules.offers.joinedFriendReward.Resize(1);  // without the chest
  MenuPlayer &kim = Arrive("Kim"), &lou = Arrive("Lou"), &max = Arrive("Max");
  Befriend(me, lou);
  Tap("Home/Friends");
  Text link = ShareInvite(me);
  Back();
  FormTeam({&kim, &me});
  Text id = IdOf(me);

  // This opens a question of its own, which stays on the screen until the Yes below. Meanwhile
  // Lou, Max and Kim cause three more, with pauses between them that fix their order, and they
  // must then appear in that same order.
  Tap("Side/Leave");
  Invite(lou);
  Run(0.2);
  max.In([&] { AddFriendsUI::AddFriend(id); });
  Run(0.2);
  OpenLink(kim, link);
  Run(1);
  TapText("Yes");
  Await([&] { return TeamSize(me) == 0; });
  AwaitText(me, "Lou</color> invites you");
  Answer(me, "Accept");
  Await([&] { return TeamSize(me) == 2; });
  AwaitText(me, "Max</color> wants to be your friend");
  Answer(me, "Confirm");
  AwaitText(me, "Kim</color> joined the game through your invite");
  Answer(me, "Claim reward");
  Await([&] { return CurrentScreen() == "Reward"; });
  // Taps through the reward, at most 20 times, so that a screen that never closes can't hang the
  // test.
  for (int taps = 0; taps < 20 && CurrentScreen() == "Reward"; ++taps) {
    Input::Press(1, {100, 360}), Input::Release(1);
    Run(0.5);
  }
  // A reward that was credited on one side alone would show up as a difference here.
  EXPECT_EQ(Session().Inventory->Coins.Value, CoinsOfBackend());
  Await([&] { return Knows(me, max) && Knows(me, kim); });
}

TEST_F(AtOnceTest, WhoIsRefusedElsewhereStaysWithHisMates) {
  MenuPlayer &kim = Arrive("Kim"), &lou = Arrive("Lou");
  Befriend(me, lou);
  FormTeam({&kim, &me});
  Invite(lou);
  AwaitText(me, "Lou</color> invites you");
  lou.In([] { Social::Teams().Leave(); });
  // Lou's team has to be gone before Robin accepts, or else he would simply join it.
  Await([&] { return TeamSize(lou) == 0; });
  Answer(me, "Accept");
  AwaitText(me, "#error_gone");
  EXPECT_FALSE(Find("Main/Window"));
  Run(0.5);
  // The failed move must not have cost him his old place, neither in his own eyes nor in Kim's.
  EXPECT_EQ(TeamSize(me), 2);
  EXPECT_EQ(TeamSize(kim), 2);
}

TEST_F(TeamSearchTest, WhoComesMeanwhileEndsIt) {
  MenuPlayer& kim = Arrive("Kim");
  FormTeam({&me});
  Text code = Social::CodeOf(Session().Teams->Current->GroupId);
  Search();
  kim.Tap("Home/Team");
  kim.Tap("Column/Join");
  EnterCode(kim, code);
  AwaitText(me, "#search_team_changed");
  Await([&] { return !IsAnySearched() && CurrentScreen() != "Search"; });
  EXPECT_EQ(TeamSize(me), 2);
  EXPECT_EQ(kim.CurrentScreen(), "Home");
}

TEST_F(FloodTest, ManyInvitationsAreOneQuestion) {
  MenuPlayer &kim = Arrive("Kim"), &stranger = Arrive("Stranger");
  Befriend(me, kim);
  Invite(stranger);
  Run(0.5);
  EXPECT_FALSE(Find("Main/Window")) << "of somebody whom he doesn't know";

  int come = 0;
  // Counts what reaches Robin, whether it is shown or not. It is added after the stranger's
  // invitation, so it starts with Kim's.
  Social::Teams().OnInvite.Add([&](const auto&...) { ++come; });
  Invite(kim);
  Await([&] { return come == 1; });
  Invite(kim, 15);
  // Kim has sent 16 by now, and more than five must have come. The one Reject has to do for them
  // all, and for her next one too, until PassMinute.
  Await([&] { return come > 5; });
  Answer(me, "Reject");
  Invite(kim);
  Run(1);
  EXPECT_FALSE(Find("Main/Window"));
  PassMinute(me);
  Invite(kim);
  AwaitText(me, "Kim</color> invites you");
}

TEST_F(FloodTest, TooManyEmotesAreNotTalkedAbout) {
  FormTeam({&me});
  Session().Inventory->ModifyItemAmountLocally(GD::IDs::EMOTE_IDS[0], GD::ItemClass::EMOTE, 1, 0);
  AwaitQuiet(me);
  Tap("Home/Chat");
  Ref<UIButtonBase> emote = Find("Emotes/" + GD::IDs::EMOTE_IDS[0])->Get<UIButtonBase>();
  // Raises the click event itself 40 times with no time in between. Fewer than 40 may end up in
  // the chat, and the rest must be dropped without a window or a toast.
  for (int i = 0; i < 40; ++i) emote->onClickKadraEvent.Raise();
  Run(1);
  EXPECT_FALSE(Find("Main/Window") || Find("Toast/Window"));
  EXPECT_LT(Social::Teams().ChatMessages.Count(), 40);
}

}  // namespace
}  // namespace game
