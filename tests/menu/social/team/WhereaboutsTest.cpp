/*
 * Checks what friends and mates are told about a player who leaves a match early, loses the
 * connection or restarts the game. The fixture brings Robin, Kim and Lou into a running match;
 * then each test takes somebody out and looks at the others' clients. Two views are compared: the
 * state that a friend sees and the readiness that a mate sees. Kim's data lies in a folder of its
 * own, so that she can be removed and started again as the same player.
 */
#include "backend/client/TesselClient.h"
#include "backend/client/messaging/NetworkClient.h"
#include "backend/local/matches/LocalMatches.h"
#include "backend/protocol/Statuses.h"
#include "match/players/PlayerData.h"
#include "match/rules/ModeManagerBase.h"
#include "match/session/GameServerConnector.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/play/PlayButton.h"
#include "menu/social/rooms/Host.h"
#include "online/Errands.h"
#include "online/ping/PingRegionManager.h"
#include "online/records/HostedModes.h"
#include "support/ServerWorld.h"

namespace game {
namespace {

// Robin leads a team with Kim, who knows him and Lou. All three are in a match, and some leave it early.
struct WhereaboutsTest : Host {
  // The process id keeps test processes that run side by side out of each other's folders.
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("whereabouts-" + std::to_string(getpid()));  // Kim's
  MenuPlayer *kim = nullptr, *lou = nullptr;

  ~WhereaboutsTest() override {
    // Kim's game has to end before the folder it uses is deleted.
    RemovePlayer(*kim);
    std::filesystem::remove_all(folder);
  }

  void SetUp() override {
    Host::SetUp();
    Backend().matches->Open(std::make_unique<WorldLauncher>(), HostedModes(Backend().rules.titleData));
    kim = &Arrive(AddPlayer(folder), "Kim");
    lou = &Arrive("Lou");
    Befriend(*lou, *kim);
    Befriend(me, *kim);
  }
  // Asks the player's own game. The menu has no ModeManagerBase, so its existence is checked
  // before its status is read.
  static bool IsFighting(MenuPlayer& player) {
    return player.In([] {
      return PlayerData::FindById(LocalPlayerInfo::PlayerID()) && ModeManagerBase::HasInstance() &&
             ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active;
    });
  }
  // Reads what the friend's client holds, not the truth at the backend. The two have to be
  // friends, since the lookup has no answer for anybody else.
  static tessel::GameState StateOf(MenuPlayer& friendOfHis, MenuPlayer& player) {
    return friendOfHis.Session().Friends->States[IdOf(player)]->playerStatus->gameState;
  }
  // A mate whose status isn't known yet counts as not ready.
  static bool SeesReady(MenuPlayer& player, MenuPlayer& mate) {
    auto status = player.Session().Teams->GetMemberStatus(IdOf(mate));
    return status && status->ImReady;
  }
  static void Start(MenuPlayer& leader) {
    leader.In([] { MenuManager::Inst()->playButton->OnClicked(); });
  }
  void PlayTogether() {
    // Stays in force for the rest of the test, so that messages are still under way when the next
    // thing happens.
    Backend().trouble.delay = 0.12;
    FormTeam({&me, kim});
    for (MenuPlayer* player : {&me, kim, lou})
      Await([&] { return player->In([] { return PingRegionManager::Inst()->IsReady(); }); });
    kim->Tap("Home/Play");
    // The leader must not start before Kim's readiness has reached him. Lou starts for himself.
    Await([&] { return SeesReady(me, *kim); });
    Start(me);
    Start(*lou);
    Await([&] { return IsFighting(me) && IsFighting(*kim) && IsFighting(*lou); });
    Run(1);
  }
  void GoHome(MenuPlayer& player) {
    player.In([] { GameServerConnector::Inst()->ExitToMenu(); });
    player.AwaitMenu();
  }
};

// Each is a suite of its own, so that they run side by side.
using BrokenLineTest = WhereaboutsTest;
using CallToRoomTest = WhereaboutsTest;
using RestartedMateTest = WhereaboutsTest;

TEST_F(WhereaboutsTest, WhoLeavesAMatchEarlyIsFreeForAllElse) {
  PlayTogether();
  // A failure inside a helper returns from that helper alone. This ends the test as well, before
  // it draws conclusions from a match that never began.
  ASSERT_FALSE(HasFailure());
  EXPECT_EQ(StateOf(*lou, *kim), tessel::GameState::Brawling);
  GoHome(*kim);
  Await([&] { return StateOf(*lou, *kim) == tessel::GameState::InMenu; });
  ASSERT_TRUE(IsFighting(me)) << "it goes on";
  // Back in the menu she counts as ready again, although her leader is still fighting.
  Await([&] { return SeesReady(me, *kim); });

  me.In([] { Social::Teams().Leave(); });
  // With Robin gone she leads a team of one. Her readiness was meant for him and must fall away,
  // or else her button couldn't start a search.
  Await([&] { return kim->In(&PlayButton::IsLeader) && TeamSize(*kim) == 1; });
  EXPECT_FALSE(kim->In(&PlayButton::ImReady));
  kim->Tap("Home/Play");
  kim->TapText("Start");
  Await([&] { return kim->CurrentScreen() == "Search"; });
}

TEST_F(BrokenLineTest, WhoLosesItAsHeGoesHomeIsSeenThereAllTheSame) {
  PlayTogether();
  ASSERT_FALSE(HasFailure());
  kim->In([&] {
    // The line is cut in the same step in which she leaves, so the news of her return can't go out
    // over it and has to be made up for after she has signed in again.
    kim->Session().Client->Client->Disconnect();
    GameServerConnector::Inst()->ExitToMenu();
  });
  kim->AwaitMenu();
  Await([&] { return kim->In(&Errands::IsSignedIn); });
  Await([&] { return StateOf(*lou, *kim) == tessel::GameState::InMenu; });
  // Leaves time for an outdated status to arrive late and overwrite the right one.
  Run(2);
  EXPECT_TRUE(SeesReady(me, *kim)) << "as after any match";
  EXPECT_EQ(StateOf(*lou, *kim), tessel::GameState::InMenu);
  EXPECT_TRUE(IsFighting(me) && !IsFighting(*kim));
}

TEST_F(CallToRoomTest, WhoHasLeftAMatchEarlyFollowsHisLeaderIntoARoom) {
  PlayTogether();
  ASSERT_FALSE(HasFailure());
  GoHome(*kim);
  GoHome(me);
  OpenRoom();
  AwaitRoom(*kim);
  // The match was still going on for Lou, so Kim wasn't freed by its end.
  EXPECT_TRUE(IsFighting(*lou));
}

TEST_F(RestartedMateTest, WhoIsOnHisWayBackToAMatchIsNotReadyForTheNext) {
  PlayTogether();
  ASSERT_FALSE(HasFailure());
  GoHome(me);
  bool wasReady = false;
  Text kimId = IdOf(*kim);
  // Listens to each status as it arrives. A readiness that is reported for a moment and then
  // withdrawn would escape the check at the end.
  Session().Teams->OnMemberStatusChanged.Add(
      [&](const Text& id, const auto& status) { wasReady |= id == kimId && status && status->ImReady; });
  RemovePlayer(*kim);  // the system has ended her game
  // The same folder makes her the same player, who finds her way back into the running match.
  kim = &AddPlayer(folder);
  kim->Launch();
  Await([&] { return IsFighting(*kim); });
  Run(1);
  EXPECT_FALSE(wasReady || SeesReady(me, *kim));
  // Going home is what makes her ready, not the restart.
  GoHome(*kim);
  Await([&] { return SeesReady(me, *kim); });
}

}  // namespace
}  // namespace game
