/*
 * Checks how two devices signed in to one account share it: Robin's phone, which is the current
 * player, and his tablet, with Kim as friend and team mate. SetUp links the phone's account to a
 * token and signs the tablet in with the same one. Code passed to In works on that player's
 * instances, while the same helper called plainly speaks of the phone. TakeUp touches a device to
 * tell that he has it in his hand; the tests then look at which device gets his team, match and
 * rewards, and whether the other stays where it is.
 */
#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/UserAccounts.h"
#include "backend/client/modules/UserInventory.h"
#include "backend/local/economy/Belongings.h"
#include "backend/local/matches/LocalMatches.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/Statuses.h"
#include "engine/input/Input.h"
#include "engine/world/Device.h"
#include "match/rules/ModeManagerBase.h"
#include "match/session/GameServerConnector.h"
#include "match/session/MatchHost.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/rooms/Host.h"
#include "missions/MissionManager.h"
#include "online/Errands.h"
#include "online/GameEvents.h"
#include "online/TesselAuth.h"
#include "online/TesselPresence.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/ping/PingRegionManager.h"
#include "online/records/HostedModes.h"
#include "support/ServerWorld.h"
#include "telemetry/ads/AdManager.h"
#include "ui/windows/NotificationTagManager.h"
#include "ui/windows/UILoadingWindow.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

// Robin's phone, his tablet that lies idle at home, and Kim.
struct TabletTest : Host {
  MenuPlayer *kim = nullptr, *tablet = nullptr;

  void SetUp() override {
    Host::SetUp();
    // The tests play real matches, so the backend gets its launcher and the modes before anyone
    // asks for one.
    Backend().matches->Open(std::make_unique<WorldLauncher>(), HostedModes(Backend().rules.titleData));
    kim = &Arrive("Kim");
    bool isLinked = false;
    // The tablet logs in below with this same token and so lands in the phone's account. The reply
    // is awaited, as a tablet that came before the link was made would not find that account.
    Session().Client->Accounts->LinkFacebookAccount.Execute({.accessToken = "robin"},
                                                            [&](const auto&) { isLinked = true; });
    Await([&] { return isLinked; });
    tablet = &AddPlayer();
    tablet->Launch();
    AwaitPart(*tablet, "LogIn/Guest");
    tablet->In([] {
      TesselManager& session = *TesselManager::Inst();
      // The log-in is given as a method rather than sent once, so that the tablet can repeat it
      // after its line has broken, as several tests make it do.
      session.Auth->SetLogInMethod({&session, [&session] {
                                      tessel::LogInWithFacebookRequest request;
                                      request.accessToken = "robin";
                                      request.deviceId = Device::Facts->id;
                                      request.dataRequest = session.Presence->WantedAtLogIn();
                                      session.Client->Auth->LogIn(request);
                                    }});
    });
    tablet->AwaitMenu();
    // With two different accounts the tests would prove nothing, so SetUp ends here if the ids
    // differ.
    ASSERT_EQ(IdOf(*tablet), IdOf(me));
    for (MenuPlayer* player : {&me, tablet}) Answer(*player, "Ok");  // to the word of the other device
    for (MenuPlayer* player : {&me, kim})
      Await([&] { return player->In([] { return PingRegionManager::Inst()->IsReady(); }); });
  }
  // Looks the user up at each call in the backend's own data. What a device believes stands in its
  // Session and may lag behind.
  tessel::LocalUser& Robin() { return *Backend().users.Find(IdOf(me)); }
  // The instance is asked for first, so that the question can be put outside a match too.
  static bool IsFighting() {
    return ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active;
  }
  static MissionContainer& Daily() { return *MissionManager::Inst()->Containers[MissionContainer::DAILY_MISSIONS]; }
  static bool HasClaimedAll() { return Daily().collection->missions.IsEmpty(); }
  // A new endpoint doesn't move a connection that stands, so the line is cut as well, and the next
  // log-in goes to the new place.
  static void SetBackend(const Text& endpoint) {
    TesselManager::Inst()->Auth->ConnectionSettings.Value->endpoints = {endpoint};
    LoseTheLine();
  }
  static void LoseTheLine() { TesselManager::Inst()->Client->Client->Disconnect(); }
  // A short touch, and then a second for the device to act on it. One call takes 3 + 0.1 + 1 = 4.1
  // seconds of game time, which counts where a test waits for something else meanwhile.
  void TakeUp(MenuPlayer& device) {
    Run(3);                                             // no device says sooner that he has taken it up
    device.In([] { Input::Press(1, Vector2(3, 3)); });  // where no button is
    Run(0.1);
    device.In([] { Input::Release(1); });
    Run(1);
  }
  // Needs a team of Kim and the device, as FormTeam makes it. Kim starts the match, but not before
  // his side has heard that Robin is ready. The id is read in the capture, on the phone, before In
  // turns to Kim.
  void PlayOn(MenuPlayer& device) {  // in Kim's team
    device.In([] { Social::Teams().SetReady(true); });
    Await([&] { return kim->In([id = IdOf(me)] { return Social::Teams().GetMemberStatus(id)->ImReady; }); });
    kim->Tap("Home/Play");
    kim->TapText("Start");
    Await([&] { return device.In(&IsFighting) && kim->In(&IsFighting); });
  }
  // A visible loading window counts as having left, even while the screen's name is still the
  // same.
  bool IsTabletAt(const Text& screen) {
    return tablet->CurrentScreen() == screen && tablet->In([] { return !UILoadingWindow::Inst()->IsVisible(); });
  }
  // The wait also ends when the tablet leaves its screen, so that a wrong move fails at the first
  // check of the loop. Once the match runs, the tablet's line is cut, as its next log-in is
  // another chance to be drawn into the match; its screen is then looked at ten times, a second
  // apart. A failing ASSERT_TRUE leaves this helper but not the test that called it, so callers
  // have nothing after it.
  void ExpectMatchOnThePhone() {
    const Text place = tablet->CurrentScreen();
    Await([&] { return !IsTabletAt(place) || (IsFighting() && kim->In(&IsFighting)); });
    tablet->In(&LoseTheLine);
    for (int second = 0; second < 10; ++second, Run(1)) ASSERT_TRUE(IsTabletAt(place));
    EXPECT_TRUE(IsFighting());
  }
};

TEST_F(TabletTest, LiesIdleWhileHeFindsOthersOnHisPhone) {
  for (MenuPlayer* player : {&me, kim}) {
    player->Tap("Home/Play");
    player->TapText("Start");
  }
  ExpectMatchOnThePhone();
}

TEST_F(TabletTest, StaysInTheRoomWhoseMatchHePlaysOnHisPhone) {
  OpenRoom();
  // The room's id is read in the capture, on the phone, since inside In the question would be
  // about Kim.
  kim->In([id = RoomOf(me)->id] { Social::Rooms().Join(id); });
  AwaitRoom(*kim);
  Move(*kim, "1_0");
  AwaitSeat(me, "1_0", "Kim");
  // The 4 set here is the 5 that Kim reads in the seat below. The tablet isn't told of it, so a
  // status published by the tablet would show as another number.
  Social::Rooms().MyStatus->SetCharacterLevel(4);
  Social::Rooms().PublishMyStatus();
  tablet->In(&LoseTheLine);  // its next log-in brings it into the room
  AwaitRoom(*tablet);
  Run(5);  // whose line breaks again sooner waits before he comes back
  EXPECT_EQ(kim->TextOf(Seat("0_0", "Level")), "5") << "it doesn't speak for him";
  Tap("Room/Action");
  ExpectMatchOnThePhone();
}

TEST_F(TabletTest, ShowsWhatHeHasDoneOnHisPhoneWhenHeTakesItUp) {
  Run(2);  // no device says sooner that he has taken it up
  Tap("Home/Friends");
  Befriend(me, *kim);
  // The missions are cleared on the phone and the coins given in the backend, both behind the
  // tablet's back. With the new friend it has three things to catch up with.
  Daily().collection->missions.Clear();
  Daily().Commit();
  Backend().Transact("what he has won", [&] {
    tessel::Belongings::Give(*Backend().users.Find(IdOf(me))->inventory, {"CO", 5'000});
    return true;
  });
  Run(1);
  EXPECT_FALSE(tablet->In(&HasClaimedAll));
  // The finger stays down for a second, and the tablet must not redraw under it. The friend, the
  // coins and the missions are awaited only after the release.
  tablet->In([] { Input::Press(1, Vector2(100, 360)); });
  Run(1);
  EXPECT_FALSE(tablet->In(&HasClaimedAll)) << "it would move away under his finger";
  tablet->In([] { Input::Release(1); });
  Await([&] { return Knows(*tablet, *kim) && tablet->Session().Inventory->Coins.Value >= 5'000; });
  Await([&] { return tablet->In(&HasClaimedAll); });
}

TEST_F(TabletTest, TakesNothingElseForWhatHeHasTakenOnHisPhone) {
  // The comma gives Transact its true after the assignment. The tablet then has to fetch the
  // inventory itself, as the trophies were changed in the backend.
  Backend().Transact("a win", [&] { return Robin().inventory->heroes.First()->trophy = 40, true; });
  tablet->In([] {
    tessel::CombinedDataParams wanted;
    wanted.userInventory = true;
    TesselManager::Inst()->User->FetchCombinedData(wanted);
  });
  auto claimed = [](const UserDataModel& data) { return data.playerInfo->trophyRoad->maxRewardClaimedTrophies; };
  // The order matters: the tablet opens the road first and so still shows the reward that the
  // phone claims next. That claim raises the mark to 10. The tablet's tap on the same reward must
  // bring its data to 10 as well and claim nothing further, so the backend still says 10 a second
  // later.
  tablet->Tap("Home/Road");
  TakeUp(me);
  Session().Client->Inventory->ClaimTrophyRoadItem.Execute();
  Await([&] { return claimed(*Robin().data) == 10; });
  tablet->Tap("vis_1/Picture");
  Await([&] { return claimed(*tablet->Session().User->Data.Value) == 10; });
  Run(1);
  EXPECT_EQ(claimed(*Robin().data), 10);
  tablet->Back();

  tablet->Tap("Home/Shop");
  TakeUp(me);
  // The phone buys the first of today's items while the tablet's shop, opened before, still offers
  // it. The shelf number comes from the backend's data.
  const int present = Robin().data->playerStoreInfo->dailyItems->item.First()->storeId;
  Session().Client->Inventory->PurchaseItem.Execute({.storeShelf = "DAILY_ITEMS", .storeId = present});
  Await([&] { return !Robin().data->latestPurchases.IsEmpty(); });
  // The tablet's claim is paid for by watching an advertisement, so the tap waits until one is to
  // be had.
  Await([&] { return tablet->In([] { return AdManager::Inst()->Service->Rewarded().IsAvailable.Value(); }); });
  tablet->Tap("Daily/c_cardboard/Claim");
  Await([&] { return tablet->TextOf("Daily/c_cardboard/Buy") == "Claimed"; });
  Run(8);  // the advertisement ends, and what it was to pay for is refused
  EXPECT_FALSE(tablet->In([] { return UIPopup::Main()->IsOpen(); }));
  EXPECT_EQ(tablet->CurrentScreen(), "Shop");
}

TEST_F(TabletTest, LeavesWhatASeasonHasGivenHimToHisPhone) {
  Run(2);  // no device says sooner that he has taken it up
  Tap("Home/Play");
  Backend().Transact("the keys of a tier with coins and one with a chest",
                     [&] { return Robin().inventory->currency.Set("KE", 20), true; });
  tablet->Session().Inventory->SetCurrencyLocally(Currency::KE, 20);  // as it has heard when he had it in his hand
  MatchHost::Inst()->StartMatch("brawl");
  Await([] { return IsFighting(); });
  // The end of the season is read once, before time moves. Each of the three players has a clock
  // of his own, and they are all set 1'000 past that end; a battle pass valid for longer than this
  // value belongs to the next season.
  const int64_t end = Session().User->Data.Value->playerInfo->battlePass->utcValidUntil;
  for (MenuPlayer* player : std::initializer_list<MenuPlayer*>{&me, kim, tablet})
    player->In([=] { Clock::SetUtc(end + 1'000); });
  auto hasNextSeason = [=] {
    return TesselManager::Inst()->User->Data.Value->playerInfo->battlePass->utcValidUntil > end;
  };
  Await([&] { return tablet->In(hasNextSeason); });
  tablet->In(&LoseTheLine);  // and signs in again
  Run(7);
  EXPECT_EQ(tablet->CurrentScreen(), "Home");
  // The tablet has signed in during the new season while the phone is still in its match. It must
  // neither show the old season's rewards nor mark them as waiting.
  EXPECT_FALSE(tablet->In([] { return NotificationTagManager::GetValue(NotificationTag::UnlockedBattlePassItems); }));

  int chests = 0;
  // Added before the exit, so that the chest opened on the way back to the menu is counted. The
  // coins and the one chest are the rewards of the two tiers named above.
  GameEvents::OnChestOpened->Add([&](const Text&, const auto*) { ++chests; });
  GameServerConnector::Inst()->ExitToMenu();
  Await([&] { return Find("Reward/Item/Amount") && chests == 1; });
  EXPECT_EQ(TextOf("Reward/Item/Amount"), "+100");
}

// Robin has his tablet in his hand here, until its battery is empty.
TEST_F(TabletTest, FindsHisTeamAndHisMatchOnTheOneThatHeTakesUp) {
  TakeUp(*tablet);
  FormTeam({kim, tablet});
  // The team was formed on the tablet, so the phone shows none until it is touched; then it finds
  // both members.
  EXPECT_EQ(TeamSize(me), 0);
  TakeUp(me);
  EXPECT_EQ(TeamSize(me), 2);

  TakeUp(*tablet);
  PlayOn(*tablet);
  RemovePlayer(*tablet);
  Run(30);  // its line might only have broken
  EXPECT_EQ(CurrentScreen(), "Home");
  TakeUp(me);
  Await([] { return IsFighting(); });
}

TEST_F(TabletTest, ShowsHisFriendsWhatHeDoesOnTheOneThatHeTakesUp) {
  Befriend(me, *kim);
  // Reads what Kim has been told, not what Robin's devices say of themselves. The news of the
  // match is awaited, while the last check comes at once, as TakeUp has already let the time for
  // it pass.
  auto isSeenInMatch = [&] {
    return kim->Session().Friends->States[IdOf(me)]->playerStatus->gameState == tessel::GameState::Brawling;
  };
  TakeUp(*tablet);
  tablet->In([] { MatchHost::Inst()->StartMatch("brawl"); });
  Await(isSeenInMatch);
  RemovePlayer(*tablet);
  TakeUp(me);
  EXPECT_FALSE(isSeenInMatch());
}

TEST_F(TabletTest, LeavesHisMatchToHisPhoneThoughItIsBackFirstAfterAnOutage) {
  TakeUp(me);
  FormTeam({kim, &me});
  PlayOn(me);
  const std::initializer_list<MenuPlayer*> devices{&me, tablet};
  // Both devices are turned away from the backend and left so for 32 seconds. The tablet is turned
  // back first and signs in alone, which is its chance to take the match over. It is watched for
  // ten seconds then, and for ten more after the phone has followed.
  for (MenuPlayer* device : devices) device->In([] { SetBackend("127.0.0.1:1"); });
  Run(32);
  for (MenuPlayer* device : {tablet, &me}) {
    device->In([this] { SetBackend(Endpoint()); });
    Await([&] { return device->In(&Errands::IsSignedIn); });
    for (int second = 0; second < 10; ++second, Run(1)) ASSERT_TRUE(IsTabletAt("Home"));
  }
  EXPECT_TRUE(IsFighting());
}

// In the midst of a match his tablet is gone, and he has touched his phone too early to be led there.
enum class FirstTouch { WhileTheTabletSeemsThere, AsItsLineBreaks, BeforeItsLineIsBack };
struct WakingPhoneTest : TabletTest, testing::WithParamInterface<FirstTouch> {};
INSTANTIATE_TEST_SUITE_P(Each, WakingPhoneTest,
                         testing::Values(FirstTouch::WhileTheTabletSeemsThere, FirstTouch::AsItsLineBreaks,
                                         FirstTouch::BeforeItsLineIsBack));

TEST_P(WakingPhoneTest, LeadsHimToHisMatchAtHisNextTouch) {
  TakeUp(*tablet);
  FormTeam({kim, tablet});
  PlayOn(*tablet);
  if (GetParam() == FirstTouch::WhileTheTabletSeemsThere) TakeUp(me);
  RemovePlayer(*tablet);
  if (GetParam() != FirstTouch::WhileTheTabletSeemsThere) {
    // The delay holds back the phone's new log-in, so that a touch fits in before it and the check
    // after the cut finds the phone signed out.
    Backend().trouble.delay = 1;
    // Press and release fall into one frame. TakeUp won't do here: it waits three seconds before
    // it touches, and the line would be back by then.
    auto touch = [this] {
      Input::Press(1, Vector2(3, 3)), Input::Release(1);
      Frame();
    };
    if (GetParam() == FirstTouch::AsItsLineBreaks) touch();
    LoseTheLine();
    Frame();
    EXPECT_FALSE(Session().Client->Auth->IsLoggedIn());
    if (GetParam() == FirstTouch::BeforeItsLineIsBack) touch();
    Await([&] { return Session().Client->Auth->IsLoggedIn(); });
    Backend().trouble.delay = 0;
  }
  // The early touch must not have led him into the match already, or the next one would prove
  // nothing.
  EXPECT_FALSE(IsFighting());
  TakeUp(me);
  Await([] { return IsFighting(); });
}

}  // namespace
}  // namespace game
