/*
 * Plays whole rounds of a room and its match with several simulated players: they gather, start,
 * finish or drop out, and come back to the room. Most tests begin with Gather, because the other
 * helpers count on the seats it fills. Plain calls act as the leader, `me`, while code that has to
 * see another player's world runs inside that player's In. Steps take time to reach the others, so
 * nearly every action is followed by an await for what it should bring about.
 */
#include "backend/client/modules/UserGroups.h"
#include "backend/local/matches/LocalMatches.h"
#include "engine/canvas/Label.h"
#include "match/players/PlayerData.h"
#include "match/presentation/hud/GameUI.h"
#include "match/rules/ModeManagerBase.h"
#include "match/session/GameServerConnector.h"
#include "menu/economy/rewards/RewardDescription.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/rooms/Host.h"
#include "models/Currency.h"
#include "models/GD.h"
#include "models/TitleSettings.h"
#include "net/NetworkClient.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "online/records/HostedModes.h"
#include "services/LocalAds.h"
#include "support/ServerWorld.h"
#include "support/Words.h"
#include "telemetry/ads/AdManager.h"
#include "ui/windows/Attention.h"

namespace game {
namespace {

struct RoomMatchTest : Host {
  // Robin's room, with Kim on the other side and a bot beside her. The options are those of the lists.
  MenuPlayer& Gather(int modeOption, int arenaOption) {
    // Opened before anyone gathers, so that a match can be launched when the leader taps start.
    Backend().matches->Open(std::make_unique<WorldLauncher>(), HostedModes(Backend().rules.titleData));
    MenuPlayer& kim = Arrive("Kim");
    OpenList(me);
    Tap("Column/New");
    Choose(me, "Mode", modeOption);
    Choose(me, "Arena", arenaOption);
    Tap("Create/Confirm");
    AwaitRoom(me);
    // Kim opens her list only after the room exists, so its entry is there to be awaited.
    OpenList(kim);
    AwaitPart(kim, "Entry/Join");
    Run(0.3);
    kim.Tap("Entry/Join");
    AwaitRoom(kim);
    // Seats are named side_place, so 1_0 is the first place of the second side. She has to move
    // because a guest is seated on the leader's side, and a start needs a player on each.
    Move(kim, "1_0");
    AwaitSeat(me, "1_0", "Kim");
    Tap(Seat("1_1", "Open"));
    Tap("AddBot");
    // The start must not be tapped before the bot is seated, or the three records that
    // ExpectSidesAsSeated counts wouldn't be certain.
    AwaitPart(me, Seat("1_1", "Bot"));
    return kim;
  }

  void StartMatch(MenuPlayer& kim) {
    Tap("Room/Action");
    AwaitMatch(kim);
  }

  // Each player has a world of his own, so one being ready says nothing of the other. A world
  // counts once it knows both players and its mode is active; the mode manager is asked only after
  // both records are found.
  void AwaitMatch(MenuPlayer& kim) {
    Text myId = IdOf(me), kimId = IdOf(kim);
    for (MenuPlayer* player : {&me, &kim})
      Await([&] {
        return player->In([&] {
          return PlayerData::FindById(myId) && PlayerData::FindById(kimId) &&
                 ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active;
        });
      });
  }

  // Leaves the player on the reward screen, which keeps him busy while the others start. Call it
  // before the leader's tap, as the await makes sure that the screen is already up by then.
  void Unpack(MenuPlayer& player) {
    player.In([] {
      auto coins = Shared<TheoreticalItem>::Make(GD::ToTheoretical(Currency::CO, 5));
      RewardDescription::Create({coins}).Reward();
    });
    Await([&] { return player.CurrentScreen() == "Reward"; });
  }

  void Finish() {
    Run(6);  // the introductions
    // The match is ended in the server's world, not in a player's. After StartAgain the list may
    // hold more than one match, hence the last one.
    static_cast<ServerWorld&>(*Backend().matches->All().back().server).In([] {
      ModeManagerBase::Inst()->FinishMatch();
    });
  }

  // There are two ways home: through the earnings, which have their own exit button, or straight
  // to the menu. The menu is asked about again after the pause, since it may have become ready
  // meanwhile and then there is no button to tap.
  void LeaveResult(MenuPlayer& player) {
    auto isInMenu = [&] { return player.In([] { return MenuManager::IsReady->Value; }); };
    AwaitPart(player, "Result/Continue");
    Run(1.5);
    player.Tap("Result/Continue");
    Await([&] { return player.Find("Earnings/Exit") || isInMenu(); });
    Run(1.5);
    if (!isInMenu()) player.Tap("Earnings/Exit");
  }

  // The leader, while Kim may still be at her result.
  void StartAgain() {
    LeaveResult(me);
    AwaitRoom(me);
    Await([&] { return TextOf("Room/Action") == "Start"; });
    Run(1);
    Tap("Room/Action");
    // Awaits the leader's world alone, as Kim's may still show the former match.
    Await([] { return ModeManagerBase::HasInstance(); });
  }

  void FinishAndComeBack(MenuPlayer& kim, const Text& modeName) {
    Finish();
    for (MenuPlayer* player : {&me, &kim}) {
      LeaveResult(*player);
      AwaitRoom(*player);
      AwaitSeat(*player, "1_0", "Kim");
      Await([&] { return player->TextOf("Room/Action") == "Start"; });
      EXPECT_EQ(player->TextOf("Match/Name"), modeName);
    }
  }

  // The option in the list and the mode must belong together, such as 4 and Football. Arena and
  // name are noted before the start, to compare them with the loaded scene and with the room after
  // the return.
  void PlayThrough(int modeOption, GameplayMode mode) {
    MenuPlayer& kim = Gather(modeOption, 0);
    Text arena = RoomOf(me)->scene, modeName = TextOf("Match/Name");
    StartMatch(kim);
    EXPECT_EQ(ModeManagerBase::Inst()->GameplayMode(), mode);
    EXPECT_EQ(Scenes::ActiveName(), arena);
    ExpectSidesAsSeated(kim);
    FinishAndComeBack(kim, modeName);
  }

  void ExpectSidesAsSeated(MenuPlayer& kim) {
    uint8_t mine = PlayerData::FindById(IdOf(me))->TeamID(), hers = PlayerData::FindById(IdOf(kim))->TeamID();
    EXPECT_NE(mine, hers);
    EXPECT_EQ(Scenes::FindAll<PlayerData>().Count(), 3);
    // Run in the leader's world, where only Robin's record is controlled locally. The seats 0_0,
    // 1_0 and 1_1 must therefore give his side once and Kim's side twice, the bot being on hers.
    for (const Ref<PlayerData>& record : Scenes::FindAll<PlayerData>())
      EXPECT_EQ(record->TeamID(), record->IsControlledLocally() ? mine : hers);
  }
};

// Each is a suite of its own, so that they run side by side.
using RoomFootballTest = RoomMatchTest;
using RoomRaceTest = RoomMatchTest;
using RoomResultTest = RoomMatchTest;
using RoomPrizeTest = RoomMatchTest;
using RoomRemovalTest = RoomMatchTest;
using RoomStartTest = Host;
struct RoomLeaverTest : RoomMatchTest, testing::WithParamInterface<bool> {};
// Bool() gives false and then true, so the test below runs twice, as /0 and /1.
INSTANTIATE_TEST_SUITE_P(, RoomLeaverTest, testing::Bool());

// All by taps.
TEST_F(RoomMatchTest, TwoMeetInTheRoomsMatchAndComeBack) {
  MenuPlayer& kim = Gather(2, 1);
  kim.Tap("Room/Chat");
  kim.Tap("Lines/Write");
  Write(kim, "Ready when you are");
  kim.Tap("TypingLine/Send");
  AwaitText(me, "Ready when you are");

  StartMatch(kim);
  ExpectSidesAsSeated(kim);
  FinishAndComeBack(kim, "Crown Keeper");
  Run(1);
  Tap("Room/Chat");
  EXPECT_TRUE(Shows("Ready when you are"));
  // Closes the chat, so that the room's action can be tapped again.
  Back();

  // Whoever leaves the next one early doesn't end it for the others.
  StartMatch(kim);
  GameServerConnector::Inst()->ExitToMenu();
  AwaitRoom(me);
  Run(1);
  // Kim is still playing, so the room stays in its match and the leader can't start another until
  // she has left too.
  EXPECT_EQ(TextOf("Room/Action"), Words("brawling"));
  EXPECT_EQ(RoomOf(kim)->state, RoomState::InMatch);
  kim.In([] { GameServerConnector::Inst()->ExitToMenu(); });
  Await([&] { return TextOf("Room/Action") == "Start"; });
}

TEST_F(RoomResultTest, AnAdvertisementForADoubledRewardIsAwaited) {
  MenuPlayer& kim = Gather(2, 1);
  auto awaitAd = [&] {
    Await([&] { return kim.In([] { return AdManager::Inst()->Service->Rewarded().IsAvailable.Value(); }); });
  };
  awaitAd();
  kim.In([] {
    // The ad that is already loaded has the usual length, so it is dropped and another loaded that
    // lasts 40 seconds, long enough to reach into the next match.
    services::LocalAds::Current->usual.seconds = 40;
    AdManager::Inst()->Service->Rewarded().Unload();
    AdManager::Inst()->Service->Rewarded().Load();
  });
  awaitAd();
  StartMatch(kim);
  Finish();
  AwaitPart(kim, "Result/Continue");
  Run(1.5);
  kim.Tap("Result/Continue");
  AwaitPart(kim, "Offer/Watch");
  const int coins = kim.Session().Inventory->Coins.Value;
  Run(0.5);
  kim.Tap("Offer/Watch");
  StartAgain();
  Run(17);
  // Some 17 seconds into the leader's next match Kim still watches, with her old result behind the
  // ad. Only then may she be taken along, and with her doubled coins.
  EXPECT_TRUE(kim.In([] { return Attention::IsTaken(Attention::Ad) && GameUI::Inst()->ShowsResult(); }));
  AwaitMatch(kim);
  EXPECT_GT(kim.Session().Inventory->Coins.Value, coins);
}

TEST_F(RoomResultTest, IsSeenToItsEndWhileTheLeaderStartsTheNextMatch) {
  MenuPlayer& kim = Gather(2, 1);
  StartMatch(kim);
  auto startNext = [&] {
    Finish();
    StartAgain();
    EXPECT_TRUE(kim.Find("Result/Continue"));
  };
  startNext();
  int menus = 0;
  // Counts how often Kim's menu becomes ready. Zero at the end means that she went from her result
  // to the next match without a stop at home.
  kim.In([&] { MenuManager::IsReady->AddListener([&](bool isReady) { menus += isReady; }, false); });
  LeaveResult(kim);
  AwaitMatch(kim);
  EXPECT_EQ(menus, 0);

  // Nobody waits for ever.
  startNext();
  Run(10);
  EXPECT_TRUE(kim.Find("Result/Continue"));
  // Kim taps nothing this time: after a while the match takes her in from her result.
  AwaitMatch(kim);
}

TEST_F(RoomPrizeTest, IsUnpackedBeforeTheMatch) {
  MenuPlayer& kim = Gather(2, 1);
  Unpack(kim);
  Tap("Room/Action");
  Await([] { return ModeManagerBase::HasInstance(); });
  // Eight seconds after the leader is in, the reward is still in front of Kim. She never closes
  // it, yet the match gets her in the end.
  Run(8);
  EXPECT_EQ(kim.CurrentScreen(), "Reward");
  AwaitMatch(kim);
}

TEST_F(RoomPrizeTest, WhoIsRemovedWhileHeUnpacksStaysAtHome) {
  MenuPlayer& kim = Gather(2, 1);
  Unpack(kim);
  Tap("Room/Action");
  Await([] { return ModeManagerBase::HasInstance(); });
  const Text kimId = IdOf(kim), room = RoomOf(me)->id;
  // Without a ticket at this point the await below would pass at once and prove nothing about the
  // removal.
  ASSERT_TRUE(Backend().tickets->FindOf(kimId));
  Social::Groups().KickMember(room, kimId);
  Await([&] { return !Backend().tickets->FindOf(kimId); });
  Run(16);  // nobody waits for ever
  EXPECT_EQ(kim.CurrentScreen(), "Reward");
  EXPECT_FALSE(kim.In(&net::NetworkClient::IsActive));
}

TEST_F(RoomRemovalTest, IsReadAtHomeByWhoWasOnHisWayToTheMatch) {
  MenuPlayer& kim = Gather(2, 1);
  Tap("Room/Action");
  // Kim's loading has begun but she isn't in the match yet, which is the moment the removal has to
  // hit.
  Await([&] { return kim.In([] { return Attention::IsTaken(Attention::Loading); }); });
  const Text kimId = IdOf(kim), room = RoomOf(me)->id;
  Social::Groups().KickMember(room, kimId);
  AwaitText(kim, Words("You got kicked out from {0}", Social::CodeOf(room)));
  Run(1);
  EXPECT_EQ(kim.CurrentScreen(), "Home");
  EXPECT_TRUE(kim.Shows(Words("You got kicked out from {0}", Social::CodeOf(room))));
}

TEST_P(RoomLeaverTest, IsntWaitedForInItsMatch) {
  const bool areOthersThere = GetParam();
  MenuPlayer &kim = Gather(2, 1), &lou = Guest("Lou");
  if (areOthersThere) Unpack(lou);
  Tap("Room/Action");
  // With Lou unpacking, the test waits until the leader is in the match; otherwise he leaves as
  // soon as the backend has one.
  Await([&] { return areOthersThere ? ModeManagerBase::HasInstance() : !Backend().matches->All().empty(); });
  const double start = Clock::Real();
  lou.In([&] { lou.Session().Rooms->Leave(); });
  AwaitMatch(kim);
  // RoomPrizeTest shows that a busy player is waited for longer than eight seconds. Less than six
  // means that Lou's leaving ended the wait, not its time limit.
  EXPECT_LT(Clock::Real() - start, 6);
}

// GoogleTest skips tests with the DISABLED_ prefix unless it is told to run them too.
TEST_F(RoomMatchTest, DISABLED_Brawl) { PlayThrough(1, GameplayMode::Brawl); }
TEST_F(RoomMatchTest, DISABLED_Chicken) { PlayThrough(3, GameplayMode::Chicken); }
TEST_F(RoomFootballTest, IsPlayedAsSeated) { PlayThrough(4, GameplayMode::Football); }
TEST_F(RoomRaceTest, IsPlayedAsSeated) { PlayThrough(5, GameplayMode::Race); }

TEST_F(RoomStartTest, TheStartNeedsPlayersAndCanBeTriedAgain) {
  OpenRoom();
  MenuPlayer& kim = Guest("Kim");
  kim.Tap("Room/Action");
  EXPECT_TRUE(kim.Shows("#only_the_room_leader_can_do_this_action"));
  Tap(Seat("1_1", "Open"));
  Tap("AddBot");
  AwaitPart(me, Seat("1_1", "Bot"));
  Tap("Room/Action");
  // Kim still sits beside Robin, so the other side has only a bot, which doesn't count as its
  // player.
  EXPECT_TRUE(Shows("#teams_should_have_X_players#one"));
  Move(kim, "1_0");
  AwaitSeat(me, "1_0", "Kim");
  // Robin, Kim and the bot fill three seats, but bots don't count here either: two players are
  // fewer than 3.
  Title::Settings->Room.Value->minPlayers = 3;
  Tap("Room/Action");
  EXPECT_TRUE(Shows(Words("#there_should_be_X_players", 3)));
  Title::Settings->Room.Value->minPlayers = 2;

  // No refusal is followed by word of the room.
  Backend().trouble.delay = 0.5;
  // Serves the first round below, whose own error is therefore empty. The other two get theirs
  // from StartMatch.
  RefuseNextRequest();
  const std::pair<tessel::ErrorResponse, const char*> refusals[] = {
      {{}, "#error_busy"},
      {tessel::NoMatchServer(), "#error_busy"},
      {tessel::TooManyMatches(), "Too many matches come from one place."}};
  for (const auto& [refusal, words] : refusals) {
    if (refusal.code != 0) ExpectLine(refusal.message);
    Backend().groups->StartMatch = [=](auto&) { return refusal; };
    Tap("Room/Action");
    EXPECT_EQ(TextOf("Room/Action"), Words("Connecting..."));
    AwaitText(me, words);
    Answer(me, "Ok");
    // The button must be back at Start, or the next round couldn't tap it.
    EXPECT_EQ(TextOf("Room/Action"), "Start");
  }
}

TEST_F(RoomStartTest, WhoComesTooLateIsSentBack) {
  RoomModel& room = Stranger("LATE");
  OpenList(me);
  AwaitPart(me, "Entry/Join");
  // Changed behind the list's back: the entry on the screen still offers a room that has started
  // meanwhile.
  room.state = RoomState::InMatch;
  room.assignedMatch = Shared<RoomAssignedMatch>::Make(RoomAssignedMatch{.endpoint = "127.0.0.1:1", .userIds = {"p0"}});
  Run(0.3);
  Tap("Entry/Join");
  AwaitText(me, "#cant_join_match_started");
  AwaitText(me, "#rooms_none");
  EXPECT_FALSE(Social::Rooms().Current);
}

}  // namespace
}  // namespace game
