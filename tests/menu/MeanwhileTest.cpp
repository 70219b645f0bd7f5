/*
 * Puts Robin in one place of the game, lets one incident happen there and checks that he gets
 * home, has seen the sign of it and holds the coins the backend says he has. `kPlaces` and
 * `kIncidents` are tables, and `Try` runs one pair of them: go, happen, get home, compare, tidy
 * up. Kim and Lou are further players with worlds of their own, entered through `In`. Error lines
 * in the watched worlds fail the test unless `excused` names a part of them. `MeanwhileLedTest`
 * uses the same incidents during a newcomer's guided first steps.
 */
#include "backend/client/TesselClient.h"
#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/UserData.h"
#include "backend/local/economy/Belongings.h"
#include "backend/local/matches/LocalMatches.h"
#include "backend/protocol/Statuses.h"
#include "devtools/selfplay/Walker.h"
#include "engine/world/Device.h"
#include "foundation/core/DontDestroyOnLoad.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/players/Players.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/SceneData.h"
#include "match/session/GameServerConnector.h"
#include "match/session/MatchHost.h"
#include "menu/economy/offers/RateUsOffer.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/friends/AddFriendsUI.h"
#include "menu/social/friends/FriendInviteList.h"
#include "menu/social/play/PlayButton.h"
#include "menu/social/rooms/Host.h"
#include "models/UserDataModel.h"
#include "online/Errands.h"
#include "online/TesselAuth.h"
#include "online/TesselUserInventory.h"
#include "online/data/FirstSteps.h"
#include "online/data/MenuState.h"
#include "online/ping/PingRegionManager.h"
#include "online/records/HostedModes.h"
#include "online/remote/RemoteActionsManager.h"
#include "online/social/TesselTeams.h"
#include "support/ServerWorld.h"
#include "support/menu/Newcomer.h"
#include "telemetry/ads/AdManager.h"
#include "telemetry/consent/PrivacyConsent.h"
#include "ui/core/UIButtonBase.h"
#include "ui/core/UIElement.h"
#include "ui/windows/UILoadingWindow.h"

namespace game {
namespace {

// Robin is somewhere, and something happens. He gets home by taps, and has heard of it by then.
struct MeanwhileTest : Host, Tracked {
  // The kinds are bits, so that an incident can name several in one mask; `Anywhere` is 1 + 2 + 4
  // + 8 = 15.
  enum Kind { SigningIn = 1, InMenu = 2, Practising = 4, AtPlay = 8, Anywhere = 15 };
  struct Place {
    const char* name;
    std::function<void(MeanwhileTest&)> go;
    Kind kind = InMenu;
  };
  // An incident with an empty `sign` counts as seen from the start; `reaches` is a mask of the
  // kinds of place where it can be tried.
  struct Incident {
    const char* name;
    void (MeanwhileTest::*happen)();
    const char* sign = "";   // what he must see of it
    int reaches = Anywhere;  // who is in a match isn't asked
  };
  static const std::vector<Place> kPlaces;
  static const std::vector<Incident> kIncidents;

  MenuPlayer *kim = nullptr, *lou = nullptr;
  std::string_view sign;
  Text id;              // his own, also while he is signed out
  double silence = 12;  // s; longer than the game waits
  bool isSeen = true;
  // Outlives a single `Try`: the notice about another device is demanded the first time only.
  bool knowsOfOtherDevice = false;
  std::set<std::string> excused;  // parts of error lines that what happens may bring about, on any device or server

  void Gather() {
    OpenServers();
    kim = &Arrive("Kim");
    lou = &Arrive("Lou");
    Excuse([this](const std::string& part) { ExpectLine(part); });
  }
  // Hands a matching error line to `expect`, which announces it in the world that logged it, and
  // turns any other error into a failure. The set is read when a line comes, not when this is
  // called, so parts that an incident inserts later count in worlds already being watched.
  void Excuse(const std::function<void(const std::string&)>& expect) {  // in the current world
    Log::OnLine->Add(this, [=, this](const Text& line, const Text&, Log::Kind kind) {
      if (kind != Log::Kind::Error) return;
      auto part = std::ranges::find_if(excused, [&](const std::string& part) { return line.Contains(part); });
      part == excused.end() ? void(ADD_FAILURE() << line.Str()) : expect(*part);
    });
  }
  void SetUp() override {
    Host::SetUp();
    id = IdOf(me);
    Gather();
    Befriend(me, *kim);
    ClaimRoadUpTo(50);
    Backend().Transact("savings", [&] {
      UserInventoryModel& purse = *Backend().users.Find(IdOf(me))->inventory;
      tessel::Belongings::Give(purse, {"CO", 50'000});
      tessel::Belongings::Give(purse, {"GE", 5'000});
      return true;
    });
    // The savings were written straight into the backend's records, so the client has to fetch
    // them before it can show or spend them.
    Fetch();
    Await([] { return PingRegionManager::Inst()->IsReady(); });
  }
  struct Launcher : WorldLauncher {
    explicit Launcher(MeanwhileTest& test) : test(test) {}
    std::unique_ptr<Server> Launch(uint16_t port, ProcessPlan plan) override {
      std::unique_ptr<Server> launched = WorldLauncher::Launch(port, std::move(plan));
      auto& server = static_cast<ServerWorld&>(*launched);
      // Each match server gets the same watch on its errors, set up inside its own world. The
      // reference stays valid after the return, because moving the pointer doesn't move the
      // server.
      server.In([&] { test.Excuse([&server](const std::string& part) { server.ExpectLine(part); }); });
      return launched;
    }
    MeanwhileTest& test;
  };
  void OpenServers() {
    Backend().matches->Open(std::make_unique<Launcher>(*this), HostedModes(Backend().rules.titleData));
  }
  // The callback writes to a local variable, so this must not return before the answer has come.
  void Fetch() {
    bool isIn = false;
    tessel::CombinedDataParams wanted;
    wanted.userInventory = true;
    Session().User->FetchCombinedData(wanted, [&](const auto&) { isIn = true; });
    Await([&] { return isIn; });
  }

  // ---- Where he is

  void Press(std::string_view path) {  // wherever it has to be scrolled to
    Ref<UiRect> button = Find(path);
    ASSERT_TRUE(button) << path;
    MenuManager::Inst()->Start(Walker::Press(button));
    Run(1);
  }
  void AskForChest() {
    Tap("Home/Shop");
    Press("Chests/c_wooden/Buy");
  }
  // The seconds count from the moment the match is active, not from the request, so loading time
  // doesn't shift the places that are told apart by them.
  void BeginMatch(double seconds) {
    MatchHost::Inst()->StartMatch("brawl");
    Await([] { return IsFighting(); });
    Run(seconds);
  }
  // Takes the blow as a pointer to a member of `StatusHandler`, so that one path serves both
  // `KnockOut` and `Kill`.
  void Strike(void (StatusHandler::*blow)(const DamageInfo&)) {
    BeginMatch(7);
    (HeroOf(LocalRecord())->Status.get()->*blow)(DamageInfo::Create({}, DamageType::Magic));
    Run(1);
  }
  // Objects that are kept across scenes would outlive the load of scene 0, so they are removed
  // first; otherwise the start would find the previous session's objects.
  void StartAgain() {
    DontDestroyOnLoad::RemoveAll();
    Scenes::Load(0);
    Run(0.1);
  }
  // Kim taps only after her own world shows Robin in seat "1_0", since his move reaches her
  // through the backend. The delay is set last, so that it slows the start of the match and not
  // the steps that lead to it.
  void AwaitRoomsMatch() {  // Kim has pressed the button
    OpenList(*kim);
    Create(*kim);
    Social::Rooms().Join(RoomOf(*kim)->id);
    AwaitRoom(me);
    Move(me, "1_0");
    AwaitSeat(*kim, "1_0", "Robin");
    Backend().trouble.delay = 0.5;
    kim->Tap("Room/Action");
  }
  static bool IsFighting() {
    return ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active;
  }

  // ---- What happens

  void Invite() {
    // The id is looked up in Robin's world, before the lambda enters Kim's.
    kim->In([id = IdOf(me)] { Social::Teams().SendInvite(id); });
  }
  void AskForFriendship() {
    // Uses the stored `id`, because this incident also reaches places where Robin is signed out.
    lou->In([this] { AddFriendsUI::AddFriend(id); });
  }
  void Reward() {
    RemoteActionsManager::Schedule(
        Text(R"({"Type": "RewardItemsLocally", "items": [{"id": "GE", "itemClass": "currency", "amount": 1}]})"));
  }
  void LoseTheLine() { Session().Client->Client->Disconnect(); }
  // All the players' clocks move together, or the friends would live on another day than Robin.
  void SetUtc(int64_t utc) {
    for (MenuPlayer* player : {&me, kim, lou}) player->In([&] { Clock::SetUtc(utc); });
  }
  // Whole days are counted up to the next midnight, then a second is taken off, and the run
  // crosses it. At 100'000'000 ms the division gives 1, the next midnight is 172'800'000, and the
  // clock is set to 172'799'000.
  void PassMidnight() {
    constexpr int64_t kDay = 86'400'000;
    SetUtc((Clock::UtcMs() / kDay + 1) * kDay - 1'000);
    Run(3);
  }
  void EndTheSeason() {
    excused.insert("Time range is not found!");  // the pass asks for the next one when it is opened
    Backend().Transact("what it gives him then", [&] {
      UserInventoryModel& purse = *Backend().users.Find(IdOf(me))->inventory;
      if (!purse.heroes.IsEmpty()) purse.currency.Set("KE", 5);
      return true;
    });
    // The end of the season is read from the data of the signed-in user, which is why the table
    // keeps this incident away from `SigningIn`.
    SetUtc(Session().User->Data.Value->playerInfo->battlePass->utcValidUntil - 1'000);
    Run(3);
  }
  void RestartBackend() {
    StopBackend();
    Pass(3);
    StartBackend();
    // The servers are opened anew, as in `Gather`, so that matches after the restart also run on
    // servers whose errors are watched.
    OpenServers();
  }
  void HoldBackend() {                           // its machine stands still, and the line stays open
    excused.insert({"408", "has no listener"});  // asked in vain, and answered late
    // `left` is the delay itself, not a copy. It shrinks as time passes, so a request made at once
    // waits 12 s and one made 5 s later waits 7: the answers fall due together, as from a machine
    // that wakes up.
    for (double& left = Backend().trouble.delay = silence; left > 0; left -= 0.1) Pass(0.1);
  }
  void SleepAnHour() {
    SetUtc(Clock::UtcMs() + 3'600'000);
    LoseTheLine();
  }
  void SignInElsewhere() {
    excused.insert("Kicking player, because unique ID is not provided");  // both come to his match
    MenuPlayer& other = AddPlayer();
    other.isGuided = isGuided;
    // The device id and the time are read in Robin's world and written in the other one before it
    // launches. The equal id makes it log in as the same guest, and the time matters because
    // earlier incidents may have moved his clock.
    other.In([&, id = Device::Facts->id, utc = Clock::UtcMs()] {
      Device::Facts->id = id;
      Clock::SetUtc(utc);
      Excuse([this, &other](const std::string& part) { ExpectLineOf(other, part); });
    });
    other.Launch();
    Await([&] { return other.Find("LogIn/Guest") || other.In([] { return MenuManager::IsReady->Value; }); });
    if (other.Find("LogIn/Guest")) other.Tap("LogIn/Guest");
    Run(2);
    RemovePlayer(other);
    // `exchange` returns the old value: the first time it is false and the notice must still be
    // seen, from then on it is true and the sign is waived.
    if (std::exchange(knowsOfOtherDevice, true)) isSeen = true;  // he was told before
  }

  void OfferSomething() {
    FirstSteps::Index.SetValue(FirstSteps::FTUE_FINISHED_INDEX);
    Scenes::Find<RateUsOffer>(WithInactive)->Show();  // by itself only at home
  }
  // Two waits keep the order: Kim must see Robin ready before she presses play, and Robin's world
  // must show her in an active match before she leaves it.
  void StartMatch() {  // his team's leader does
    FormTeam({kim, &me});
    PlayButton::Teams().SetReady(true);
    Await([&] { return kim->In([&] { return Social::Teams().GetMemberStatus(IdOf(me))->ImReady; }); });
    kim->In([] { MenuManager::Inst()->playButton->OnClicked(); });
    Await([id = IdOf(*kim)] { return PlayerData::FindById(id) && IsFighting(); });
    Part(*kim);
  }
  // Undoes whatever the player is in, from the outside inwards: first the match, then room and
  // team, then up to three screens. For someone already at home and alone it does nothing, so it
  // can be called without asking.
  void Part(MenuPlayer& player) {
    if (!player.In(&IsInMenu)) player.In([] { GameServerConnector::Inst()->ExitToMenu(); });
    Await([&] { return player.In(&IsInMenu); });
    player.In([] {
      if (Social::Rooms().Current) Social::Rooms().Leave();
      if (Social::Teams().Current) Social::Teams().Leave();
    });
    Await([&] { return player.In([] { return !Social::Rooms().Current && !Social::Teams().Current; }); });
    for (int i = 0; i < 3 && player.CurrentScreen() != "Home"; ++i) player.Back();  // from the list of rooms
  }

  // ---- And on

  void Look() {
    isSeen = isSeen || Shows(sign);
    int screens = 0;
    Text names;
    for (const Ref<UIElement>& element : Scenes::FindAll<UIElement>())
      if (element->group == ElementID("Screens") && element->State() == ElementState::Visiable)
        ++screens, names += element->Name() + " ";
    EXPECT_LE(screens, 1) << names.Str();
  }
  // Hides the plain run of time behind a look every 0.1 s; a single long `Run` could miss a sign
  // that comes and goes.
  void Pass(double seconds) {
    for (double end = Clock::Real() + seconds; Clock::Real() < end; Run(0.1)) Look();
  }
  static bool IsInMenu() { return MenuManager::HasInstanceCheck() && MenuManager::IsReady->Value; }

  // Success takes seven quiet glances at Home, because `++quiet` has to exceed 6, and the count
  // restarts at an interruption or on another screen. The sign must have been seen and the sign-in
  // finished too. After 400 glances it returns false and leaves the judgement to the caller.
  bool GetHome() {
    constexpr int kPatience = 400, kQuiet = 6;  // glances
    for (int glance = 0, quiet = 0, away = 0; glance < kPatience; ++glance, Pass(Walker::kGlance)) {
      if (Walker::AnswerInterruption()) {
        quiet = 0;
      } else if (!IsInMenu()) {
        for (const char* exit : {"Result/Continue", "Earnings/Exit"})
          if (Find(exit)) Tap(exit), away = 0;
        // Asks to leave once, at the tenth glance in a match scene. The test for equality keeps it
        // from asking again at the eleventh; a tap on a result button sets the count back.
        if (SceneData::HasInstanceCheck() && ++away == 10) GameServerConnector::Inst()->ExitToMenu();
      } else if (CurrentScreen() != "Home") {
        quiet = 0;
        // Goes back at every third glance only, so that a screen has time to close before the next
        // step.
        if (glance % 3 == 0) Back();
      } else if (++quiet > kQuiet && isSeen && Errands::IsSignedIn()) {
        return true;
      }
    }
    return false;
  }

  void RefuseFriends() {
    // Walks over a copy, since a rejected request may leave `Spawned` during the loop.
    for (const auto& request : List(MenuManager::Inst()->friendInviteList->Spawned))
      request->rejectButton->onClickKadraEvent.Raise();
    for (MenuPlayer* player : {&me, kim, lou}) PassMinute(*player);
  }

  void Try(const Place& place, const Incident& incident) {
    std::string field = std::string(place.name) + " - " + incident.name;
    SCOPED_TRACE(field);
    place.go(*this);
    sign = incident.sign;
    // Set before the incident happens, because some incidents already look while they run, and
    // `SignInElsewhere` may waive the sign.
    isSeen = sign.empty();
    (this->*incident.happen)();
    Pass(1);
    // The trouble ends here, before the way home, so that getting home is tried with a backend
    // that answers normally again.
    Backend().trouble = {};
    bool isHome = GetHome();
    EXPECT_TRUE(isSeen) << "he has heard nothing of it";
    EXPECT_TRUE(isHome) << "he is at " << CurrentScreen().Str() << " in " << Scenes::ActiveName().Str();
    // A failed try still ends in the menu, by loading it directly, so that the next pair starts
    // from Home and isn't blamed for this one.
    if (!isHome) {
      Save("meanwhile-" + field);
      Scenes::Load("MainMenu");
      AwaitMenu();
      Run(2);
    }
    // Shows that the menu still responds to taps, which a screen that merely looks right wouldn't
    // prove.
    Tap("Home/Settings");
    EXPECT_EQ(CurrentScreen(), "Settings");
    Back();
    for (MenuPlayer* player : {&me, kim}) Part(*player);
    Fetch();
    EXPECT_EQ(Session().Inventory->Coins.Value, Backend().users.Find(IdOf(me))->inventory->currency["CO"]);
    RefuseFriends();
    excused.clear();
  }
  // A shared bit is enough: a reward reaches 15 without 1, that is 14, so it meets `InMenu` (2)
  // but not `SigningIn` (1).
  static bool CanBe(const Place& place, const Incident& incident) { return incident.reaches & place.kind; }
  // `next` carries on from place to place and wraps around, skipping what can't reach the place.
  // For `SigningIn` the first place skips Invitation and gets Friendship, the second skips Reward
  // and gets Line, then come Hour and Midnight. The search ends because some incidents reach
  // `Anywhere`.
  void TryOneEach(int kinds) {  // each place has the next that can reach it
    size_t next = 0;
    for (const Place& place : kPlaces) {
      if (!(place.kind & kinds)) continue;
      while (!CanBe(place, kIncidents[next % kIncidents.size()])) ++next;
      Try(place, kIncidents[next++ % kIncidents.size()]);
    }
  }
};

// The list is copied into the returned function, which is called long after this one has returned.
// An empty list leaves him at Home.
std::function<void(MeanwhileTest&)> Taps(std::vector<const char*> buttons) {
  return [=](MeanwhileTest& test) {
    for (const char* button : buttons) test.Tap(button);
  };
}

// The names also become test names of `EverythingTest`, so they have to be unique and made of
// letters, digits or underscores. A place without a kind counts as `InMenu`.
const std::vector<MeanwhileTest::Place> MeanwhileTest::kPlaces = {
    {"Home", Taps({})},
    {"Heroes", Taps({"Home/Heroes"})},
    {"Hero", Taps({"Home/Heroes", "Heroes/h_bulldog"})},
    {"Wardrobe", Taps({"Home/Wardrobe"})},
    {"Shop", Taps({"Home/Shop"})},
    {"Price", [](MeanwhileTest& test) { test.AskForChest(); }},
    {"Purchase",
     [](MeanwhileTest& test) {
       test.AskForChest();
       // Delayed only now, so that the shop opens quickly and the incident meets the purchase
       // while its answer is under way.
       test.Backend().trouble.delay = 1.5;
       test.TapText("Buy");
     }},
    {"Chest",
     [](MeanwhileTest& test) {
       test.AskForChest();
       test.TapText("Buy");
       test.Await([&] { return bool(test.Find("MenuBoxScene/TapHint")); });
     }},
    {"Pass", Taps({"Home/Pass"})},
    {"Road", Taps({"Home/Road"})},
    {"Wheel", Taps({"Home/Wheel"})},
    {"Advertisement",
     [](MeanwhileTest& test) {
       test.Tap("Home/Shop");
       test.Await([] { return AdManager::Inst()->Service->Rewarded().IsAvailable.Value(); });
       test.Press("Gems/GE/Watch");
     }},
    {"Missions", Taps({"Home/Missions"})},
    {"Friends", Taps({"Home/Friends"})},
    {"Code", Taps({"Home/Friends", "Column/Add"})},
    {"Offer", Taps({"Home/Friends", "Column/Invite"})},
    {"Chat", Taps({"Home/Chat"})},
    {"Team", Taps({"Home/Team"})},
    {"Rooms", Taps({"Home/Play", "Modes/Rooms"})},
    {"Room", [](MeanwhileTest& test) { test.OpenRoom(); }},
    {"Boards", Taps({"Home/Boards"})},
    {"Settings", Taps({"Home/Settings"})},
    {"Support", Taps({"Home/Settings", "Settings/Support"})},
    {"Name", Taps({"Home/Profile"})},
    {"Modes", Taps({"Home/Play"})},
    {"Search", Taps({"Home/Play", "Modes/Action"})},
    {"Loading",
     [](MeanwhileTest& test) {
       MatchHost::Inst()->StartMatch("brawl");
       test.Run(0.1);
     },
     AtPlay},
    {"Guest", [](MeanwhileTest& test) { test.AwaitRoomsMatch(); }, AtPlay},
    {"Intro", [](MeanwhileTest& test) { test.BeginMatch(0.5); }, AtPlay},
    {"Countdown", [](MeanwhileTest& test) { test.BeginMatch(5); }, AtPlay},
    {"Match", [](MeanwhileTest& test) { test.BeginMatch(7); }, AtPlay},
    {"Unconscious", [](MeanwhileTest& test) { test.Strike(&StatusHandler::KnockOut); }, AtPlay},
    {"Dead", [](MeanwhileTest& test) { test.Strike(&StatusHandler::Kill); }, AtPlay},
    {"Practice",
     [](MeanwhileTest& test) {
       for (const char* button : {"Home/Heroes", "Heroes/h_bulldog", "Hero/Try"}) test.Tap(button);
       test.Await([] { return Scenes::ActiveName() != "MainMenu"; });
       test.Run(2);
     },
     Practising},
    {"Result",
     [](MeanwhileTest& test) {
       test.BeginMatch(6);
       ModeManagerBase::Inst()->FinishMatch();
       test.Await([&] { return bool(test.Find("Result/Continue")); });
     },
     AtPlay},
    {"Connecting", [](MeanwhileTest& test) { test.StartAgain(); }, SigningIn},
    {"Data",
     [](MeanwhileTest& test) {
       // The delay stretches the log-in, so that the wait below can catch the state before it
       // passes.
       test.Backend().trouble.delay = 1;
       test.StartAgain();
       test.Await([&] { return test.Session().Auth->State.Value == TesselAuth::AuthState::Authenticating; });
     },
     SigningIn},
    {"Opening",
     [](MeanwhileTest& test) {
       test.StartAgain();
       test.Await([] { return *MenuState::IsOpening; });
     },
     SigningIn},
    {"Consent",
     [](MeanwhileTest& test) {
       // Country and status are changed before the restart, because the start is what decides
       // whether consent is asked for.
       test.Backend().users.Find(IdOf(test))->account->country = CountryCode::IE;
       ConsentChoices::Status.SetValue(int(ConsentStatus::Unknown));
       test.StartAgain();
       test.Await(&PrivacyConsent::IsOpened);
     }},
    {"Question",
     [](MeanwhileTest& test) {
       test.Session().Auth->ForgetAndReloadScene();
       test.AwaitPart(test, "LogIn/Guest");
     },
     SigningIn},
};

// The order matters: `TryOneEach` deals the entries out in turn, and the led tests start from an
// index, so an entry inserted in the middle changes which incident meets which place or sight.
const std::vector<MeanwhileTest::Incident> MeanwhileTest::kIncidents = {
    {"Invitation", &MeanwhileTest::Invite, "Kim</color> invites you", InMenu},
    {"Friendship", &MeanwhileTest::AskForFriendship, "Lou</color> wants to be your friend"},
    {"Reward", &MeanwhileTest::Reward, "", Anywhere & ~SigningIn},
    {"Line", &MeanwhileTest::LoseTheLine},
    {"Hour", &MeanwhileTest::SleepAnHour},
    {"Midnight", &MeanwhileTest::PassMidnight},
    {"Device", &MeanwhileTest::SignInElsewhere, "#multiple_sessions_detected", Anywhere & ~SigningIn},
    {"Season", &MeanwhileTest::EndTheSeason, "", Anywhere & ~SigningIn},
    {"Offer", &MeanwhileTest::OfferSomething, "#rate_us_title", InMenu},
    {"Match", &MeanwhileTest::StartMatch, "", InMenu | Practising},
    {"Restart", &MeanwhileTest::RestartBackend},
    {"Silence", &MeanwhileTest::HoldBackend},
};

// Each is a suite of its own, so that they run side by side.
using MeanwhileInMenuTest = MeanwhileTest;
using MeanwhileAtPlayTest = MeanwhileTest;
using MeanwhileSigningInTest = MeanwhileTest;

TEST_F(MeanwhileInMenuTest, SomethingHappensAtEachPlace) { TryOneEach(InMenu); }
// The mask is 8 + 4 = 12, so the practice room shares this suite with the matches.
TEST_F(MeanwhileAtPlayTest, SomethingHappensAtEachPlace) { TryOneEach(AtPlay | Practising); }
TEST_F(MeanwhileSigningInTest, SomethingHappensAtEachPlace) { TryOneEach(SigningIn); }

struct EverythingTest : MeanwhileTest, testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(, EverythingTest, testing::Range(0, int(MeanwhileTest::kPlaces.size())),
                         [](const auto& info) { return std::string(MeanwhileTest::kPlaces[info.param].name); });

// One place with each incident that can reach it, one after another in the same session. The
// prefix makes the test framework skip it unless disabled tests are asked for.
TEST_P(EverythingTest, DISABLED_Happens) {
  const Place& place = kPlaces[GetParam()];
  for (const Incident& incident : kIncidents)
    if (CanBe(place, incident)) Try(place, incident);
}

// Robin has never played, and is led through it all. Whatever he sees for the first time, something happens before he
// taps.
struct MeanwhileLedTest : MeanwhileTest {
  Newcomer robin{*this};
  std::set<std::string> sights;
  size_t next = 0;

  // Leaves out the base `SetUp`, so Robin has no account, savings or friends yet; `Lead` launches
  // him.
  void SetUp() override {
    Gather();
    // Afterwards `kim` and `lou` both point to Kim, so incidents written for either still find a
    // player.
    RemovePlayer(*std::exchange(lou, kim));                                  // his first friend
    silence = 8;                                                             // the friend waits for answers, too
    excused = {"408", "has no listener", "There is no Battle Pass reward"};  // the keys go with their season
    robin.beforeTap = [this](const std::string& sight) {
      // The sign-in is tested first, so a sight met while signed out isn't recorded and can still
      // be interrupted later.
      if (Errands::IsSignedIn() && sights.insert(sight).second) Interrupt(sight);
    };
  }
  // The turn is used up even if the incident is skipped. Starting from 9, the first sight draws
  // Match and lets it go unless he is in the menu with a team, the next draws Restart, then
  // Silence, then 12 % 12 = 0, Invitation.
  void Interrupt(const std::string& sight) {
    const Incident& incident = kIncidents[next++ % kIncidents.size()];
    bool isMatch = incident.happen == &MeanwhileTest::StartMatch;
    if (incident.happen == &MeanwhileTest::OfferSomething) return;  // it would end the first steps
    if (isMatch && !(IsInMenu() && Session().Teams->Current)) return;
    robin.story += " (" + std::string(incident.name) + ")";
    // Taken afresh, since the account didn't exist during `SetUp`.
    id = IdOf(me);
    (this->*incident.happen)();
    // `StartMatch` takes only Kim out of the match, and the guided steps go on in the menu.
    if (isMatch) Part(me);
    Pass(0.5);
    Backend().trouble = {};
  }
  void Lead(size_t first, int step) {
    // Set before the launch, so that the first tap already draws the intended incident.
    next = first;
    Launch();
    robin.PlayUntilStep(step);
    if (HasFailure()) Save("meanwhile-led");
  }
};

TEST_F(MeanwhileLedTest, HisFirstStepsGoOn) { Lead(9, 6); }

struct EveryStepTest : MeanwhileLedTest, testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(, EveryStepTest, testing::Range(0, int(MeanwhileTest::kIncidents.size())));
// The parameter shifts the whole sequence, so a given turn draws a different incident in each run:
// turn 3, counted from 0, draws Line when starting from 0 and Invitation when starting from 9.
TEST_P(EveryStepTest, DISABLED_GoesOn) { Lead(GetParam(), FirstSteps::FTUE_FINISHED_INDEX); }

}  // namespace
}  // namespace game
