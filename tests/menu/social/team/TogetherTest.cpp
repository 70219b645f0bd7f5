/*
 * Follows three players along one long path made almost entirely of taps: they find each other,
 * form a team, chat, play a match and return to the menu. Each step needs the one before, so the
 * test waits on one player's screen for what another has caused. The match runs in a ServerWorld
 * in the same process, which lets the test end it from inside.
 */
#include "backend/local/LocalBackend.h"
#include "backend/local/matches/LocalMatches.h"
#include "backend/protocol/Statuses.h"
#include "engine/canvas/Label.h"
#include "match/players/PlayerData.h"
#include "match/rules/ModeManagerBase.h"
#include "match/session/GameServerConnector.h"
#include "online/ping/PingRegionManager.h"
#include "online/records/HostedModes.h"
#include "support/ServerWorld.h"
#include "support/Words.h"
#include "support/menu/SocialTest.h"

namespace game {
namespace {

using TogetherTest = SocialTest;

// All by taps. Robin knows Kim and Lou, who meet in his team and become friends after the match.
TEST_F(TogetherTest, ThreeFindEachOtherChatAndPlay) {
  // Opens the backend for real matches, played in worlds that the WorldLauncher makes.
  Backend().matches->Open(std::make_unique<WorldLauncher>(), HostedModes(Backend().rules.titleData));
  Backend().rules.offers.joinedFriendReward.Resize(1);  // without the chest
  Arrive(me, "Robin");
  MenuPlayer &kim = Arrive("<b>Kim"), &lou = Arrive("Lou");
  Tap("Home/Friends");
  // The screen is there before the code is, so its letters have to be awaited before Kim can type
  // them.
  Await([&] { return !TextOf("Code/Letters").IsEmpty(); });
  kim.Tap("Home/Friends");
  kim.Tap("Column/Add");
  EnterCode(kim, TextOf("Code/Letters"));
  Answer(me, "Confirm");
  kim.Back();
  Back();
  lou.Tap("Home/Friends");
  OpenLink(me, ShareInvite(lou));
  Answer(lou, "Claim reward");
  Await([&] { return lou.CurrentScreen() == "Reward"; });
  // The taps have to land in Lou's game, hence In. Twenty are the limit in case the screen never
  // closes.
  for (int taps = 0; taps < 20 && lou.CurrentScreen() == "Reward"; ++taps) {
    lou.In([] { Input::Press(1, {100, 360}), Input::Release(1); });
    Run(0.5);
  }
  lou.Back();

  Tap("Free/Add");
  for (MenuPlayer* mate : {&kim, &lou}) {
    Await([&] { return TextOf(IdOf(*mate) + "/State") == Words("in menus"); });
    Tap(IdOf(*mate) + "/Ask");
    Answer(*mate, "Accept");
    // The button goes away once the mate has joined. Lou is asked only after that.
    Await([&] { return !Find(IdOf(*mate) + "/Ask"); });
  }
  Back();
  kim.Tap("Home/Chat");
  kim.Tap("Lines/Write");
  Write(kim, "<sprite name=gem> go!");
  kim.Tap("TypingLine/Send");
  kim.Back();
  AwaitText(lou, Label::Harmless("<sprite name=gem> go!"));

  for (MenuPlayer* player : {&me, &kim, &lou})
    Await([&] { return player->In([] { return PingRegionManager::Inst()->IsReady(); }); });
  kim.Tap("Home/Play");
  lou.Tap("Home/Play");
  // Robin starts when both are seen as ready on his own screen, since their taps take a while to
  // reach him.
  Await([&] { return Find("Left/Ready") && Find("Right/Ready"); });
  Tap("Home/Play");
  TapText("Start");
  Text kimId = IdOf(kim), louId = IdOf(lou);
  for (MenuPlayer* player : {&me, &kim, &lou})
    Await([&] {
      // Each client loads the match for itself, so each is asked whether it knows both mates and
      // whether the match is active.
      return player->In([&] {
        return PlayerData::FindById(kimId) && PlayerData::FindById(louId) &&
               ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active;
      });
    });
  EXPECT_EQ(PlayerData::FindById(kimId)->TeamID(), PlayerData::FindById(louId)->TeamID());
  EXPECT_FALSE(Social::Teams().GetMemberStatus(kimId)->ImReady) << "or Robin could pull her out of the result";

  Run(6);  // the introductions
  // The cast holds because the matches were opened with a WorldLauncher. The newest match is the
  // last one.
  static_cast<ServerWorld&>(*Backend().matches->All().back().server).In([] { ModeManagerBase::Inst()->FinishMatch(); });
  AwaitPart(kim, "Result/Befriend");
  Run(1.5);
  EXPECT_FALSE(Find("Befriend")) << "for friends, bots or himself";
  // Kim and Lou have shared a team but aren't friends yet, so she is offered the button that Robin
  // isn't.
  kim.Tap("Befriend");
  Await([&] { return !kim.Find("Befriend"); });
  lou.In([] { GameServerConnector::Inst()->ExitToMenu(); });
  // Lou has gone back to the menu by now, and there he gets her question.
  Answer(lou, "Confirm");
  Await([&] { return Knows(kim, lou); });
  EXPECT_TRUE(lou.Find("Left/Member") && lou.Find("Right/Member"));
}

}  // namespace
}  // namespace game
