/*
 * Checks that mates follow their leader into the room he opens, even if they are in practice or
 * reading a reward at the time. The fixture puts Kim and Lou into Robin's team. Practise takes one
 * of them out of the menu and ComeBack returns him, and only then is he called or told what he has
 * missed. The tests change room or team in between and check where he ends up.
 */
#include "backend/client/TesselClient.h"
#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/UserGroups.h"
#include "backend/local/matches/LocalMatches.h"
#include "match/rules/ModeManagerBase.h"
#include "match/session/GameServerConnector.h"
#include "match/session/PracticeRoomManager.h"
#include "menu/economy/rewards/RewardDescription.h"
#include "menu/social/rooms/Host.h"
#include "models/Currency.h"
#include "models/GD.h"
#include "online/records/HostedModes.h"
#include "support/ServerWorld.h"
#include "support/Words.h"

namespace game {
namespace {

// Robin leads a team, and takes it into a room while the others are somewhere.
struct FollowTest : Host {
  // Not owned here; SetUp fills them after Robin has arrived.
  MenuPlayer *kim = nullptr, *lou = nullptr;

  void SetUp() override {
    Host::SetUp();
    kim = &Arrive("Kim");
    lou = &Arrive("Lou");
    FormTeam({&me, kim, lou});
  }
  // The way leads through a hero's page, so a player who comes back and isn't called anywhere is
  // expected on the "Hero" screen.
  void Practise(MenuPlayer& player) {
    for (const char* button : {"Home/Heroes", "Heroes/h_bulldog", "Hero/Try"}) player.Tap(button);
    Await([&] { return player.In(&PracticeRoomManager::HasInstanceCheck); });
    Run(1);
  }
  void ComeBack(MenuPlayer& player) {
    player.In([] { PracticeRoomManager::Inst()->Exit(); });
    player.AwaitMenu();
  }
};
using LateFollowTest = FollowTest;
using MatchFollowTest = FollowTest;

TEST_F(FollowTest, MatesComeFromWhereverTheyAre) {
  Practise(*kim);
  lou->In([] {
    auto coins = Shared<TheoreticalItem>::Make(GD::ToTheoretical(Currency::CO, 5));
    RewardDescription::Create({coins}).Reward();
  });
  Await([&] { return lou->CurrentScreen() == "Reward"; });
  OpenRoom();
  AwaitRoom(*lou);
  Run(1);
  EXPECT_FALSE(kim->Session().Rooms->Current) << "or he would sit there without knowing it";

  // The prize waits behind the room, and nobody's question waits for it.
  Text louId = IdOf(*lou);
  Social::Rooms().AskToSwapSpots(louId);
  AwaitText(*lou, "Robin</color> wants to swap");
  Answer(*lou, "Reject");
  lou->Back();
  Await([&] { return lou->CurrentScreen() == "Reward"; });

  // His line breaks before he comes home, so the call to the room has to survive a new log-in.
  kim->In([&] { kim->Session().Client->Client->Disconnect(); });
  ComeBack(*kim);
  AwaitRoom(*kim);
  Run(1);
  EXPECT_EQ(kim->CurrentScreen(), "Room");
  EXPECT_EQ(RoomOf(me)->id, RoomOf(*kim)->id);
}

// Whoever leads the team next calls the rest to the same room.
TEST_F(LateFollowTest, TwoCallsToOneRoomAreOne) {
  Backend().trouble.delay = 0.12;
  OpenRoom();
  for (MenuPlayer* mate : {kim, lou}) AwaitRoom(*mate);
  Run(1);  // no error
  // Three members: Robin and each mate once, however the calls overlapped.
  EXPECT_EQ(Session().Rooms->Current->Members.Count(), 3);
}

// Both miss the call for the room, and for each the reason to follow it goes away in another
// manner: Kim leaves the team, and Robin leaves the room while Lou is still away.
TEST_F(LateFollowTest, NobodyIsTakenWhereHeHasNothingLeftToDo) {
  Practise(*kim);
  Practise(*lou);
  OpenRoom();
  Run(1);
  kim->In([] { Social::Teams().Leave(); });
  Run(0.5);
  ComeBack(*kim);
  Run(1);
  EXPECT_EQ(kim->CurrentScreen(), "Hero") << "he is no mate any more";

  Social::Rooms().Leave();
  Run(0.5);
  ComeBack(*lou);
  Run(1);
  EXPECT_EQ(lou->CurrentScreen(), "Hero") << "the room is gone";
  EXPECT_FALSE(lou->Find("Toast/Window") || lou->Find("Main/Window"));
  EXPECT_EQ(TeamSize(*lou), 1);
}

TEST_F(LateFollowTest, WhoIsRemovedMeanwhileReadsItWhenHeComesHome) {
  Practise(*kim);
  // The team's id is copied now, as Kim has no team to read it from when the message is checked.
  const Text kimId = IdOf(*kim), team = Social::Teams().Current->GroupId;
  Social::Groups().KickMember(team, kimId);
  Await([&] { return TeamSize(*kim) == 0; });
  // He is out of the team already, but the news must not show during practice; it is kept until he
  // is back in the menu.
  Run(1);
  EXPECT_FALSE(kim->Find("Toast/Window"));
  ComeBack(*kim);
  AwaitText(*kim, Words("You got kicked out from {0}", Social::CodeOf(team)));
}

TEST_F(MatchFollowTest, WhoComesBackDuringTheRoomsMatchWaitsForItsEnd) {
  // The room's match needs somebody to host it, so this is opened before anyone starts.
  Backend().matches->Open(std::make_unique<WorldLauncher>(), HostedModes(Backend().rules.titleData));
  Befriend(me, *kim);
  Practise(*kim);
  OpenRoom();
  AwaitRoom(*lou);
  Move(*lou, "1_0");
  // Robin has to see Lou on the other side before he starts the match.
  AwaitSeat(me, "1_0", "Lou");
  Run(1);
  Tap("Room/Action");
  for (MenuPlayer* player : {&me, lou}) Await([&] { return player->In(&ModeManagerBase::HasInstance); });
  ComeBack(*kim);
  // The room is still his to join, but its members are playing. He is left where he is, without a
  // message, until they return.
  Run(2);
  EXPECT_EQ(kim->CurrentScreen(), "Hero");
  EXPECT_FALSE(kim->Find("Toast/Window"));
  for (MenuPlayer* player : {&me, lou}) player->In([] { GameServerConnector::Inst()->ExitToMenu(); });
  AwaitRoom(*kim);
  Run(1);
  EXPECT_TRUE(Session().Rooms->HasMember(IdOf(*kim)));
}

}  // namespace
}  // namespace game
