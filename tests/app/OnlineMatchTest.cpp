/*
 * Plays online matches with the players' worlds, a local backend and the match servers it launches
 * all in one process, and checks what each side sees. Players come together by tickets or by a
 * room, the backend opens a server for them, and their games connect to it. A typical test awaits
 * IsFighting, disturbs one part, and awaits the recovery or the server's end. Since a server is a
 * world like the players' own, a test can step into it to finish the match or to listen to its
 * log.
 */
#include "app/OnlineMatch.h"

#include "backend/client/modules/Group.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/matches/LocalMatches.h"
#include "backend/local/matches/LocalTickets.h"
#include "backend/local/social/LocalGroups.h"
#include "backend/protocol/Rooms.h"
#include "engine/world/App.h"
#include "engine/world/Device.h"
#include "engine/world/Resources.h"
#include "match/players/DamageInfo.h"
#include "match/players/GSTesselManager.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/Teams.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "match/session/GameNetworkManager.h"
#include "match/session/GameServerConnector.h"
#include "missions/MissionContainer.h"
#include "missions/MissionManager.h"
#include "net/Connection.h"
#include "net/NetworkClient.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselUserData.h"
#include "online/ping/PingRegionManager.h"
#include "online/records/HostedModes.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "support/ServerWorld.h"
#include "support/Words.h"
#include "support/menu/MenuTest.h"
#include "ui/core/UIElement.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

// The matches are opened in the constructor, before the members of derived fixtures are
// initialised, so those may already add players.
struct OnlineMatchTest : OnlineMatch {
  OnlineMatchTest() {
    Backend().matches->Open(std::make_unique<WorldLauncher>(), HostedModes(Backend().rules.titleData));
  }

  bool HasServer() { return !Backend().matches->All().empty(); }
  // The cast holds because the constructor hands the backend a WorldLauncher. This takes the last
  // match in the list, so one must exist: check HasServer() first where it may not.
  ServerWorld& Server() { return static_cast<ServerWorld&>(*Backend().matches->All().back().server); }
  void StartMatch(OnlinePlayer& one, OnlinePlayer& other) {
    // Two tickets of one player each, not one ticket for both, so the two don't search as a team.
    Search({&one});
    Search({&other});
    Await([&] { return IsFighting(one) && IsFighting(other); });
  }
  void FinishMatch() {
    // This ends the match on the server's side alone. Rewards, tickets and result screens follow
    // later, so tests await them.
    Server().In([] { ModeManagerBase::Inst()->FinishMatch(); });
  }
  void AwaitServersOwnEnd() {
    Await([&] { return !HasServer(); });
    // That the server is gone is not enough. A line with these words is taken as the sign that it
    // didn't end by itself.
    EXPECT_TRUE(std::ranges::none_of(lines, [](const Text& line) { return line.Contains("The match server at"); }));
  }

  void SetLevel(OnlinePlayer& player, int level) {
    // The level is written straight into the backend's record, for the first hero only. Do it
    // before the match is made, as the tests then compare it with what other players see.
    Backend().Transact("training", [&] {
      Backend().users.Find(player.id)->inventory->heroes.First()->lvl = level;
      return true;
    });
  }
};

// Each is a suite of its own, so that they run side by side.
using OnlineTeamTest = OnlineMatchTest;
using OnlineRoomTest = OnlineMatchTest;
using OnlineTroubleTest = OnlineMatchTest;

// Kim's room, with Lou on the other side.
struct OnlineLeaverTest : OnlineMatchTest {
  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou");

  void SetUp() override {
    FormRoom({&kim});
    // Index 1 is the second side, which the match knows as team 2.
    lou->Rooms->Join({.id = kim->Rooms->Current->GroupId, .groupIdx = 1});
    Settle();
  }
  const PlayerData* FindAtServer(OnlinePlayer& player) {
    // Null stands both for no server and for no record yet, so this can be polled from the start.
    // Ask again rather than keep the pointer, for the record belongs to the server's world.
    return HasServer() ? Server().In([&] { return PlayerData::FindById(player.id).Get(); }) : nullptr;
  }
};
// Each test of this suite runs twice, with false and with true.
struct OnlineSideTest : OnlineLeaverTest, testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(, OnlineSideTest, testing::Bool());

TEST_F(OnlineTeamTest, PlaysWithAStrangerToTheResult) {
  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou"), &max = AddPlayer("Max");
  SetLevel(kim, 4);
  FormTeam({&kim, &lou});
  Search({&kim, &lou});
  Search({&max});
  Await([&] { return IsFighting(kim) && IsFighting(lou) && IsFighting(max); });
  // A failure inside a helper doesn't end the test body. This stops it before SeenBy dereferences
  // records that may never have come.
  ASSERT_FALSE(HasFailure());
  EXPECT_EQ(SeenBy(max, kim.id).PlayerName(), "Kim");
  EXPECT_EQ(SeenBy(max, kim.id).Level(), 4);
  EXPECT_EQ(SeenBy(max, lou.id).Level(), 0);
  EXPECT_EQ(SeenBy(max, kim.id).TeamID(), SeenBy(max, lou.id).TeamID());

  // Read before the match is finished, so that the reward shows as growth over it.
  int coins = Coins(max);
  Run(6);  // the introductions
  FinishMatch();
  // The tickets are given back while the server still runs, so players could search again before
  // it ends.
  Await([&] { return Coins(max) > coins && !HasTicket(kim) && !HasTicket(lou) && !HasTicket(max); });
  EXPECT_TRUE(Server().IsRunning()) << "they still look at the result";
  AwaitServersOwnEnd();
  EXPECT_TRUE(
      max.In([] { return GameUI::HasInstanceCheck() && GameUI::Inst()->finalResultUI->uiElement->IsVisible(); }));
}

TEST_F(OnlineRoomTest, MeetsItsBotsUnderItsLevelCap) {
  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou");
  SetLevel(kim, 8);
  SetLevel(lou, 1);
  FormRoom({&kim, &lou});
  RoomModel& room = *Backend().groups->all.begin()->second.room;
  // The bot takes the third place on the second side, which is why it is seen in team 2 below.
  room.groups[1]->members[2]->Set("m.bot");
  kim->Rooms->Update({.heroMaxLvl = 4});
  kim->Rooms->AssignMatch();
  Await([&] { return IsFighting(kim) && IsFighting(lou); });
  ASSERT_FALSE(HasFailure());
  // Kim, Lou and the one bot: the other empty places of the room are not filled up.
  EXPECT_EQ(lou.In([] { return PlayerData::Created->Count(); }), 3);
  // Kim's 8 is brought down to 3, one below the cap of 4, while Lou's 1 is under it and stays.
  EXPECT_EQ(SeenBy(lou, kim.id).Level(), 3);
  EXPECT_EQ(SeenBy(lou, lou.id).Level(), 1);
  EXPECT_EQ(SeenBy(lou, "m.bot").TeamID(), 2);

  FinishMatch();
  // The room is idle again before the server has ended. The server goes once both have left it.
  Await([&] { return lou->Rooms->Room.Value->state == RoomState::Idle; });
  EXPECT_TRUE(Server().IsRunning());
  LeaveMatch(kim);
  LeaveMatch(lou);
  AwaitServersOwnEnd();
}

TEST_F(OnlineRoomTest, TakesAlongWhoIsStillOnHisWayToTheMenu) {
  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou");
  FormRoom({&kim, &lou});
  // Set before the match is assigned, so that the news of it finds Lou with his menu still
  // opening.
  lou.In([] { *MenuState::IsOpening = true; });
  kim->Rooms->AssignMatch();
  Await([&] { return lou->Rooms->Room.Value->state == RoomState::InMatch; });
  // Gives a connection begun too early the time to show itself. Without it the next check could
  // pass merely by being quick.
  Run(0.5);
  EXPECT_FALSE(lou.In(&net::NetworkClient::IsActive)) << "the menu would end it";
  lou.In([] { *MenuState::IsOpening = false; });
  Await([&] { return IsFighting(kim) && IsFighting(lou); });
}

TEST_F(OnlineRoomTest, WhoLosesOnlyTheBackendFightsOnAndIsPaidOnce) {
  OnlinePlayer& kim = AddPlayer("Kim");
  FormRoom({&kim});
  Backend().groups->all.begin()->second.room->groups[1]->members[0]->Set("m.bot");
  kim->Rooms->AssignMatch();
  Await([&] { return IsFighting(kim); });
  kim.DropLine();
  // Right after the drop the old room may still be there. Awaiting its loss first keeps the next
  // wait from passing before the backend is really back.
  Await([&] { return !kim->Rooms->Room.Value; });
  Await([&] { return bool(kim->Rooms->Room.Value); });
  ASSERT_TRUE(IsFighting(kim));

  const int coins = Coins(kim);
  PlayerReward reward{.playerId = kim.id, .coins = 1};
  kim.In([&] {
    MatchResultMessage result;
    // The reward stands twice in a message that is received twice, which makes four chances to be
    // paid. Only one coin may come of them.
    result.rewards = {reward, reward};
    for (int i = 0; i < 2; ++i)
      GameUI::Inst()->finalResultUI->OnClientReceive(*net::NetworkClient::Connection(), result);
  });
  Await([&] { return Coins(kim) > coins; });
  // Leaves time for a second payment to arrive, which the wait above would not notice.
  Run(1);
  EXPECT_EQ(Coins(kim), coins + 1);
}

TEST_F(OnlineRoomTest, WhoHasLeftItsMatchStaysOutsideThoughHisGameRestarts) {
  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou");
  FormRoom({&kim, &lou});
  kim->Rooms->AssignMatch();
  Await([&] { return IsFighting(kim) && IsFighting(lou); });
  ASSERT_FALSE(HasFailure());
  LeaveMatch(lou);
  Await([&] { return !HasTicket(lou); });
  // The listener copies the shared pointer, so the count lives as long as the listener does, even
  // past the end of this test body.
  auto refusals = std::make_shared<int>(0);
  Server().In([&] {
    Log::OnLine->Add([=](const Text& line, const Text&, Log::Kind) { *refusals += line.Contains("was kicked"); });
  });
  lou.Quit();
  lou.Launch();
  Await([&] { return *refusals > 0; });
  // One refusal has been seen. These six seconds show that the restarted game doesn't keep trying,
  // as the count must still be 1.
  Run(6);
  EXPECT_EQ(*refusals, 1);
  EXPECT_TRUE(IsFighting(kim));
}

TEST_F(OnlineRoomTest, NobodyWaitsForEverForAnOpponentWhoStaysAway) {
  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou");
  // Without its connector Lou's game has nothing that takes it to the match server, so he stays
  // away although the backend counts him in.
  lou.In([] { DestroyNow(Ref<Component>(GameServerConnector::Inst())); });
  FormRoom({&kim, &lou});
  kim->Rooms->AssignMatch();
  // Asks only for Kim's own record and not for IsFighting, since the match need not have begun
  // while Lou is missing.
  Await([&] { return kim.In([] { return bool(PlayerData::FindById(LocalPlayerInfo::PlayerID())); }); });
  // The server's clock runs at five times the speed, so its wait for Lou is over sooner.
  Server().In([] { Clock::SetScale(5); });
  AwaitServersOwnEnd();
  Await([&] { return lou->Rooms->Room.Value->state == RoomState::Idle; });
}

TEST_P(OnlineSideTest, ThatLeavesTheRoomOnItsWayIsPlayedByBotsAtOnce) {
  const bool isOtherReady = GetParam();
  lou.In([] { DestroyNow(Ref<Component>(GameServerConnector::Inst())); });
  kim->Rooms->AssignMatch();
  Await([&] { return lou->Rooms->Room.Value->state == RoomState::InMatch; });
  // With true, Lou leaves only when Kim is ready at the server; with false, he leaves as soon as
  // the room is in its match. Bots must step in quickly in both orders.
  if (isOtherReady) Await([&] { return FindAtServer(kim) && FindAtServer(kim)->IsReady(); });
  const double start = Clock::Real();
  lou->Rooms->Leave();
  Await([&] { return IsFighting(kim); });
  EXPECT_LT(Clock::Real() - start, 6);
  // Team 2 was Lou's side, so the one player on it now is the bot in his place.
  EXPECT_EQ(kim.In([] { return Teams::GetTeam(2)->Players.Count(); }), 1);
}

// The backend doesn't know yet that he has come.
TEST_F(OnlineLeaverTest, WhoLeavesTheRoomAsHeComesToItsMatchPlaysOn) {
  kim->Rooms->AssignMatch();
  Await([&] { return FindAtServer(lou) != nullptr; });
  // The test is about the moment between Lou's arrival at the server and the backend's hearing of
  // it. If that moment has passed, the rest would prove nothing.
  ASSERT_FALSE(Backend().matches->All().back().joinedIds.Contains(lou.id));
  // He is taken out directly at the backend, without a request from his game, so that the leave
  // still falls into that moment.
  Backend().Transact("his leave", [&] {
    Backend().groups->Leave(*Backend().groups->FindRoom(kim->Rooms->Current->GroupId), lou.id);
    return true;
  });
  Await([&] { return IsFighting(kim) && IsFighting(lou); });
  LeaveMatch(kim);
  // With Kim gone, Lou alone must keep the server going, though the room no longer counts him.
  Run(2);
  EXPECT_TRUE(IsFighting(lou));
}

TEST_F(OnlineTroubleTest, APlayerComesBackAndTheServerEndsWithTheLastOne) {
  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou");
  StartMatch(kim, lou);
  ASSERT_FALSE(HasFailure());
  // An equal NetId later on shows that she got her old record back and not a new one.
  uint32_t record = SeenBy(kim, kim.id).NetId();
  kim.Quit();  // without a goodbye to the backend
  kim.In([] { Scenes::Load("Empty"); });
  Run(0.1);
  kim.In([] { DestroyNow((*GameNetworkManager::Inst)->GetObject()); });
  Run(0.5);
  kim.Launch();
  Await([&] { return IsFighting(kim); });
  ASSERT_FALSE(HasFailure());
  EXPECT_EQ(SeenBy(kim, kim.id).NetId(), record);

  LeaveMatch(kim);
  LeaveMatch(lou);
  AwaitServersOwnEnd();
  Await([&] { return !HasTicket(kim) && !HasTicket(lou); });
}

// ---- Whose line breaks

struct LostLineTest : OnlineMatchTest {
  // As a laptop that is closed, and opened again.
  void Sleep(OnlinePlayer& player, double seconds) {
    player.isAsleep = true;
    // The others live through these seconds while the sleeper gets no frames. On waking, one
    // single frame covers the whole gap: Sleep(kim, 28) gives Kim one frame of 28 seconds.
    Run(seconds);
    player.isAsleep = false;
    player.In([&] { player.world.Frame(seconds); });
  }
  Text Toast() {
    return kim.In([] { return UIPopup::Toast()->IsOpen() ? UIPopup::Toast()->titleText->GetTextValue() : Text(""); });
  }

  // Both are members, so Toast and the tests share them, and they are signed in before the test
  // body starts.
  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou");
};

using SleeperTest = LostLineTest;

TEST_F(LostLineTest, ComesBackToHisHero) {
  StartMatch(kim, lou);
  ASSERT_FALSE(HasFailure());
  auto mission =
      Shared<tessel::Mission>::Make(tessel::Mission{.id = 7, .tracker = "win_without_getting_ko", .target = 2});
  kim.In([&] {
    MissionContainer& day = *MissionManager::Inst()->Containers[MissionContainer::DAILY_MISSIONS];
    day.collection->missions = {mission};
    day.RaiseOnUpdated();
    // The knockout happens before the line is lost, so it must be remembered through the
    // reconnection to count against the mission.
    ModeEventsBase::OnPlayerKnockedOut->Raise({{}, PlayerData::FindById(kim.id), DamageType::LeftPunch});
  });
  uint32_t record = SeenBy(lou, kim.id).NetId();
  // Compared after her return: with the same count and the same NetId, she has neither been
  // doubled nor replaced.
  int players = lou.In([] { return PlayerData::Created->Count(); });
  Sleep(kim, 28);
  EXPECT_FALSE(SeenBy(lou, kim.id).Connected());
  double since = Clock::Now();
  Await([&] { return IsFighting(kim); });
  EXPECT_LT(Clock::Now() - since, 5);
  EXPECT_EQ(SeenBy(kim, kim.id).NetId(), record);
  EXPECT_EQ(lou.In([] { return PlayerData::Created->Count(); }), players);
  Run(0.5);
  EXPECT_EQ(Toast(), kim.In([] { return Words("#back_in_match"); }));
  // Two wins are raised in a row. The first belongs to the match with the knockout and leaves the
  // progress at 0; the second has no knockout behind it and brings it to 1.
  for (int wins : {0, 1}) {
    kim.In([&] {
      MatchResultMessage result;
      result.winnerId = PlayerData::FindById(kim.id)->TeamID();
      GameEvents::OnMatchResultReceived->Raise(&result);
    });
    EXPECT_EQ(mission->progress, wins) << "it is the match in which she was knocked out";
  }
}

// Though the host believes in her old line for a while.
TEST_F(LostLineTest, AKilledGameThatIsStartedAgainComesBack) {
  StartMatch(kim, lou);
  ASSERT_FALSE(HasFailure());
  // A second game, which is to stand for Kim's own after its restart. It quits at once, so that it
  // can sign in anew with her device.
  OnlinePlayer& again = AddPlayer("Kim");
  again.Quit();
  Server().In([&] {
    Log::OnLine->Add([&](const Text& line, const Text&, Log::Kind) {
      // The line is announced whole at the moment it is logged, so the test needs to know no more
      // of it than these words.
      if (line.Contains("Kicking player")) Server().ExpectLine(line);
    });
  });
  Text device = kim.In([] { return Device::Facts->id; });
  // She falls asleep without quitting, so nothing tells the server that her old connection is
  // dead.
  kim.isAsleep = true;
  again.In([&] { Device::Facts->id = device; });
  again.Launch();
  // The copied device id must lead to the same account; otherwise a stranger would be joining.
  ASSERT_EQ(again.id, kim.id);
  Await([&] { return IsFighting(again); });
  EXPECT_TRUE(again.In(&net::NetworkClient::IsConnected));
  EXPECT_EQ(SeenBy(again, kim.id).NetId(), SeenBy(lou, kim.id).NetId());
}

TEST_F(LostLineTest, GetsTheResultThatCameMeanwhileOnce) {
  StartMatch(kim, lou);
  ASSERT_FALSE(HasFailure());
  int coins = Coins(kim), coinsOfLou = Coins(lou);
  kim.isAsleep = true;
  Run(5);
  FinishMatch();
  Await([&] { return Coins(lou) > coinsOfLou && !HasTicket(lou); });
  LeaveMatch(lou);
  // Kim has been asleep since before the match was finished. This adds 24 seconds and then wakes
  // her, so both the result and the reward came while she was away.
  Sleep(kim, 24);
  ASSERT_TRUE(HasServer()) << "it waits for her";
  Await([&] { return Coins(kim) > coins; });
  EXPECT_TRUE(
      kim.In([] { return GameUI::HasInstanceCheck() && GameUI::Inst()->finalResultUI->uiElement->IsVisible(); }));
  // Read anew after the payment. The same number at the server's end shows that nothing was paid
  // twice.
  coins = Coins(kim);
  AwaitServersOwnEnd();
  EXPECT_FALSE(HasTicket(kim));
  EXPECT_EQ(Coins(kim), coins);
}

TEST_F(LostLineTest, OfAllPlayersAtOnceTheMatchGoesOn) {
  StartMatch(kim, lou);
  ASSERT_FALSE(HasFailure());
  // Lou sleeps through the same 25 seconds that Kim's Sleep runs, and gets his one long frame by
  // hand afterwards.
  lou.isAsleep = true;
  Sleep(kim, 25);
  ASSERT_TRUE(HasServer());
  lou.isAsleep = false;
  lou.In([&] { lou.world.Frame(25); });
  Await([&] { return IsFighting(kim) && IsFighting(lou); });
}

TEST_F(SleeperTest, WhoSleepsOverHisRoomsMatchComesToTheNext) {
  OnlinePlayer& max = AddPlayer("Max");
  FormRoom({&kim, &lou, &max});
  // Awaits Kim and Lou only, as Max sleeps through both starts.
  auto play = [&] {
    kim->Rooms->AssignMatch();
    Await([&] { return IsFighting(kim) && IsFighting(lou); });
  };
  max.isAsleep = true;
  const double since = Clock::Now();
  play();
  Run(20);  // his line is given up, and holds what came until then
  FinishMatch();
  for (OnlinePlayer* player : {&kim, &lou}) LeaveMatch(*player);
  AwaitServersOwnEnd();
  play();
  ASSERT_FALSE(HasFailure());
  // Measured over both matches, so that Max's one frame on waking is as long as his whole absence.
  // The second match is still on at that point.
  const double slept = Clock::Now() - since;
  max.isAsleep = false;
  max.In([&] { max.world.Frame(slept); });
  Await([&] { return IsFighting(max); });
}

TEST_F(LostLineTest, WhoWakesAfterHoursGoesStraightToTheMenu) {
  StartMatch(kim, lou);
  ASSERT_FALSE(HasFailure());
  kim.isAsleep = true;
  LeaveMatch(lou);
  AwaitServersOwnEnd();
  Run(40);  // the backend has given her up, too
  kim.isAsleep = false;
  // One frame of 4 * 60 * 60 = 14400 seconds for Kim alone. The rest of the world has only moved
  // on by the 40 seconds above.
  kim.In([&] { kim.world.Frame(4 * 60 * 60); });
  const double since = Clock::Now();
  Await([&] { return kim.In([] { return Scenes::ActiveName() == "MainMenu"; }); });
  EXPECT_LT(Clock::Now() - since, 3);
}

struct SilentMatchTest : OnlineMatchTest {
  void Call(OnlinePlayer& player) {
    Search({&player});
    Await([&] { return !Backend().tickets->all.empty(); });
    tessel::LocalTicket& held = Backend().tickets->all.back();
    // The test does the matching itself here: it marks the ticket as taken and then assigns it an
    // address at which no match server was started.
    held.isTaken = true;
    Backend().tickets->Assign(held, "127.0.0.1:9");
    // Active means that the client is trying, not that it is connected.
    Await([&] { return player.In(&net::NetworkClient::IsActive); });
  }
  void GiveUp(OnlinePlayer& player, const Text& newsKey) {
    Run(8);
    // After eight silent seconds the connection is ended by hand as lost, so the test needn't sit
    // out the client's own limit.
    player.In([] { net::NetworkClient::Connection()->Disconnect(net::EndReason::Lost); });
    Await([&] {
      return player.In([&] {
        // There may be no toast yet, so an empty reference simply means to wait on.
        Ref<UIPopup> toast = UIPopup::Toast();
        return toast && toast->titleText->GetTextValue() == Words(newsKey, "UDP");
      });
    });
    Settle();
  }
  bool HasHostHeard() {
    // True as soon as the backend has stored at least one such event.
    return Backend().store.Query("SELECT 1 FROM events WHERE name = 'server_unreachable'", {}).Next();
  }
};

// As behind a router that forwards the backend's own port alone.
TEST_F(SilentMatchTest, TellsHimAndHisHostToLetUdpThrough) {
  OnlinePlayer& kim = AddPlayer("Kim");
  Call(kim);
  GiveUp(kim, "#match_unreachable");
  EXPECT_TRUE(HasHostHeard());
  EXPECT_FALSE(HasTicket(kim)) << "or her team would wait for the match's end";
}

TEST_F(SilentMatchTest, IsNoNetworksFaultIfItsBackendBeganAnew) {
  OnlinePlayer& kim = AddPlayer("Kim");
  Call(kim);
  RestartBackend();
  // The restart falls into the attempt to connect. Once she is signed in again, the same silence
  // must bring the other message and leave no event for the host.
  Await([&] { return kim.IsSignedIn(); });
  GiveUp(kim, "#disconnectedFromServer");
  EXPECT_FALSE(HasHostHeard());
}

TEST_F(OnlineTroubleTest, AServerThatIsRefusedAsksAgain) {
  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou");
  Search({&kim});
  Search({&lou});
  Await([&] { return HasServer(); });
  Server().In([&] {
    Log::OnLine->Add([&](const Text& line, const Text&, Log::Kind) {
      if (line.Contains("Refused, as it was told")) Server().ExpectLine(line);
    });
  });
  const tessel::LocalMatch& match = Backend().matches->All().back();
  // Refuses for a while and then stops, with no signal to the server. It gets on only if it asks
  // again by itself.
  auto refuseFor = [&](double seconds) {
    Backend().trouble.refused = 1;
    Run(seconds);
    Backend().trouble.refused = 0;
  };
  double since = Clock::Now();
  refuseFor(3);  // its log-in
  EXPECT_FALSE(match.connection);
  Await([&] { return bool(match.connection); });
  // The second refusal starts only when the connection stands, so it meets a later step than the
  // first, and the match must still be starting after it.
  refuseFor(3);  // that it is ready
  EXPECT_EQ(match.state, tessel::LocalMatch::State::Starting);
  Await([&] { return IsFighting(kim) && IsFighting(lou); });
  EXPECT_LT(Clock::Now() - since, 30);
}

TEST_F(OnlineTroubleTest, AServerThatIsAnsweredTooLateAsksAgain) {
  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou");
  Search({&kim});
  Search({&lou});
  Await([&] { return HasServer(); });
  for (const char* part : {"Authentication error : ErrorCode (408)", "has no listener"}) Server().ExpectLine(part);
  double since = Clock::Now();
  // The reference is bound to the backend's delay itself, which shrinks as the time passes. A
  // request made at once waits 12 seconds, one made after 5 seconds waits 7, so both are answered
  // at about the same moment.
  for (double& left = Backend().trouble.delay = 12; left > 0; left -= 0.1) Run(0.1);  // its machine stands still
  Backend().trouble = {};
  Await([&] { return IsFighting(kim) && IsFighting(lou); });
  EXPECT_LT(Clock::Now() - since, 30);
}

using OnlineImpostorTest = OnlineMatchTest;

TEST_F(OnlineImpostorTest, WhoStaysAfterTheResultHoldsNoServer) {
  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou");
  StartMatch(kim, lou);
  ASSERT_FALSE(HasFailure());
  lou.In([] { DestroyNow(Ref<Component>(GameServerConnector::Inst())); });  // which would leave with the result
  FinishMatch();
  double since = Clock::Now();
  Await([&] { return !HasTicket(kim) && !HasTicket(lou); });
  // The tickets are free although Lou is still connected, so his staying doesn't hold up Kim's
  // next search.
  EXPECT_TRUE(lou.In(&net::NetworkClient::IsConnected));
  AwaitServersOwnEnd();
  // The server puts up with him for about 41 seconds after the finish, within 2 either way, and
  // its end then closes his connection.
  EXPECT_NEAR(Clock::Now() - since, 41, 2);
  EXPECT_FALSE(lou.In(&net::NetworkClient::IsActive));
}

TEST_F(OnlineImpostorTest, NobodyTakesThePlaceOfAPlayerWhoIsAway) {
  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou");
  FormTeam({&kim, &lou});
  Search({&kim, &lou});
  Await([&] { return IsFighting(kim) && IsFighting(lou); });
  ASSERT_FALSE(HasFailure());
  Shared<tessel::Ticket> mates = lou->Client->Matchmaker->Ticket();
  // Three passes are collected: the one Lou's world shows for Kim, Lou's own, and the one Kim's
  // client holds. Only the last may open her place.
  Text replicated = SeenBy(lou, kim.id).TicketID(), own = kim->Client->Matchmaker->Ticket()->id;
  LeaveMatch(kim);
  Run(0.5);

  auto joinAsKim = [&](const Text& ticketId) {
    OnlinePlayer& max = AddPlayer("Max");
    max.In([&] {
      LocalPlayerInfo::SetPlayerID(kim.id);
      *LocalPlayerInfo::TicketID = ticketId;
      GameServerConnector::Inst()->Connect(mates->assignedMatch->endpoint);
    });
    // An attempt that hasn't begun looks just like one that was turned away. Waiting for the
    // client to be active first keeps the next wait from ending too early.
    Await([&] { return max.In(&net::NetworkClient::IsActive); });
    Await([&] { return IsFighting(max) || !max.In(&net::NetworkClient::IsActive); });
    max.isAsleep = true;
    return IsFighting(max);
  };
  EXPECT_FALSE(joinAsKim(replicated));
  EXPECT_FALSE(joinAsKim(mates->id));
  // The right pass comes last, because it takes the place that the other two must find empty.
  EXPECT_TRUE(joinAsKim(own));
}

TEST_F(OnlineImpostorTest, NorThatOfARoomsMember) {
  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou");
  FormRoom({&kim, &lou});
  kim->Rooms->AssignMatch();
  Await([&] { return IsFighting(kim) && IsFighting(lou); });
  ASSERT_FALSE(HasFailure());
  // Endpoint and pass are copied while the match is on, as they are needed after Kim has left it.
  Text endpoint = kim->Client->Matchmaker->Ticket()->assignedMatch->endpoint;
  Text pass = kim->Client->Matchmaker->Ticket()->id;
  LeaveMatch(kim);
  Run(0.5);
  OnlinePlayer& max = AddPlayer("Max");
  max.In([&] {
    LocalPlayerInfo::SetPlayerID(kim.id);
    *LocalPlayerInfo::TicketID = "room:0";
    GameServerConnector::Inst()->Connect(endpoint);
  });
  Await([&] { return max.In(&net::NetworkClient::IsActive); });
  Await([&] { return IsFighting(max) || !max.In(&net::NetworkClient::IsActive); });
  EXPECT_FALSE(IsFighting(max));
  // Kim returns with her own pass. This shows that her place was still open and that Max was
  // turned away for his pass.
  kim.In([&] {
    *LocalPlayerInfo::TicketID = pass;
    GameServerConnector::Inst()->Connect(endpoint);
  });
  Await([&] { return IsFighting(kim); });
}

TEST_F(OnlineTroubleTest, AServerEndsWhenNobodyComesOrItsLinkIsLost) {
  OnlinePlayer& kim = AddPlayer("Kim");
  // Without her connector Kim never arrives, so both servers below stay empty.
  kim.In([] { DestroyNow(Ref<Component>(GameServerConnector::Inst())); });
  FormRoom({&kim});
  auto start = [&] {
    kim->Rooms->AssignMatch();
    Await([&] { return kim->Rooms->Room.Value->state == RoomState::InMatch; });
    return Clock::Now();
  };
  double since = start();
  AwaitServersOwnEnd();
  EXPECT_NEAR(Clock::Now() - since, 30, 2);

  Settle();
  since = start();
  // The link is cut from the backend's side while the server is still waiting for players. It must
  // end at once and not sit out the 30 seconds seen above.
  Backend().doorman.End(*Backend().matches->All().back().connection);
  AwaitServersOwnEnd();
  EXPECT_LT(Clock::Now() - since, 3) << "before the backend would kill it";
  Await([&] { return kim->Rooms->Room.Value->state == RoomState::Idle; });
}

TEST_F(OnlineTroubleTest, ALonePlayerGetsBotsAfterTwelveSeconds) {
  OnlinePlayer& kim = AddPlayer("Kim");
  double since = Clock::Now();
  Search({&kim});
  // A server active in Kim's own world means that her game hosts the match itself, so the backend
  // has opened none.
  Await([&] { return kim.In(&net::NetworkServer::IsActive); });
  EXPECT_NEAR(Clock::Now() - since, 12.5, 0.5);
  EXPECT_FALSE(HasServer() || HasTicket(kim));
}

TEST_F(OnlineTroubleTest, WithoutASecretAServerHasNoLink) {
  World::Use use(world);
  // The server's prefab is loaded into the test's own world, without a launcher to give it a
  // secret. The connector is there, but the manager for the backend's link is not.
  Clone(Resources::Load<Object>("Prefabs/Network/Server"));
  EXPECT_FALSE(GSTesselManager::HasInstanceCheck());
  EXPECT_TRUE(GameServerConnector::HasInstanceCheck());
  EXPECT_EQ(std::ranges::count(lines, "#GAME SERVER directive is disabled"), 1);
}

using TeamByTapsTest = MenuTest;

TEST_F(TeamByTapsTest, TheLeadersStartTakesBothIntoTheMatch) {
  // This fixture comes from MenuTest and not from OnlineMatchTest, so the matches have to be
  // opened here.
  Backend().matches->Open(std::make_unique<WorldLauncher>(), HostedModes(Backend().rules.titleData));
  MenuPlayer& kim = AddPlayer();
  Enter();
  kim.Enter();
  TesselTeams& teams = *Session().Teams;
  teams.Create();
  Await([&] { return teams.Current && PingRegionManager::Inst()->IsReady(); });
  kim.In([&] { kim.Session().Teams->Join(teams.Current->GroupId); });
  // Kim's button changes once she is in the team. Her tap then reports her ready, and the leader's
  // taps after it start the search.
  Await([&] { return kim.Shows("I'm Ready"); });
  kim.Tap("Home/Play");
  Tap("Home/Play");
  Run(0.5);
  Tap("Modes/Action");
  auto isInMatch = [] { return bool(PlayerData::FindById(LocalPlayerInfo::PlayerID())); };
  // The same check runs in the leader's world, which is the current one, and in Kim's through In.
  Await([&] { return isInMatch() && kim.In(isInMatch); });
  // Neither bots nor a match of her own making will do: the leader must be a client of the
  // launched server.
  EXPECT_FALSE(net::NetworkServer::IsActive());
}

using StrangersByTapsTest = MenuTest;

// build/pictures/menu-online-*.png
TEST_F(StrangersByTapsTest, DISABLED_PlayTwoMatchesInARow) {
  Backend().matches->Open(std::make_unique<WorldLauncher>(), HostedModes(Backend().rules.titleData));
  MenuPlayer* both[] = {this, &AddPlayer()};
  const char* names[] = {"Kim", "Lou"};
  for (int i = 0; i < 2; ++i) {
    both[i]->Enter();
    both[i]->In([&] { both[i]->Session().User->PostDisplayName(names[i]); });
  }
  // Takes a plain function pointer, so the checks must be lambdas without captures; each runs in
  // both worlds.
  auto awaitBoth = [&](bool (*test)()) { Await([&] { return both[0]->In(test) && both[1]->In(test); }); };
  // The second round begins from the menu the first one returned to, so anything left over from a
  // match would show here.
  for (int match = 0; match < 2; ++match) {
    awaitBoth([] { return PingRegionManager::Inst()->IsReady(); });
    for (MenuPlayer* player : both) {
      player->Tap("Home/Play");
      Run(0.5);
      player->Tap("Modes/Action");
    }
    // Six records are the two players and four others that fill up the teams.
    awaitBoth([] { return ModeManagerBase::HasInstance() && PlayerData::Created->Count() == 6; });
    ASSERT_FALSE(HasFailure() || net::NetworkServer::IsActive());
    Run(3.5);
    Save("online-teams");
    Run(3);
    static_cast<ServerWorld&>(*Backend().matches->All().back().server).In([] {
      ModeManagerBase::Inst()->FinishMatch();
    });
    Await([&] { return Backend().matches->All().empty(); });
    Run(2);
    Save("online-result");
    for (MenuPlayer* player : both) player->Tap("Continue");
    Run(0.5);
    for (MenuPlayer* player : both) player->Tap("Earnings/Exit");
    for (MenuPlayer* player : both) player->AwaitMenu();
    Run(5);
    Save("online-home");
  }
}

}  // namespace
}  // namespace game
