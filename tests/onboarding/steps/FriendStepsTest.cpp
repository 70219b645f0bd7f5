/*
 * Runs two clients side by side: the test object is Robin, who goes through the onboarding, while
 * Kim is a second MenuPlayer whose code runs inside In(). Each test lets Kim arrive first, then
 * launches Robin and brings him a link, a friend or a room invitation at a chosen moment.
 * PlayUntil, PlayUntilStep and Await then drive the clients until a state is reached. What is
 * checked is the recorded story, the team sizes, the current screen and his session.
 */
#include "backend/client/modules/Group.h"
#include "backend/local/matches/LocalMatches.h"
#include "backend/protocol/Statuses.h"
#include "devtools/selfplay/Finger.h"
#include "match/rules/GameplayConst.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "menu/heroes/pick/PickHeroScene.h"
#include "menu/social/friends/AddFriendsUI.h"
#include "menu/social/rooms/Host.h"
#include "onboarding/steps/FTUEManager.h"
#include "onboarding/tutorial/TutorialManager.h"
#include "online/ping/PingRegionManager.h"
#include "online/records/HostedModes.h"
#include "support/ServerWorld.h"
#include "support/menu/Newcomer.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

// Robin has never seen the game. Kim has invited him, and taps on whatever could start a match.
struct FriendStepsTest : Host, Newcomer {
  // Newcomer plays on this very object, so Find, Shows, CurrentScreen and Step called without a
  // player speak of Robin's client, not Kim's.
  FriendStepsTest() : Newcomer(static_cast<MenuTest&>(*this)) {
    staysInTeam = true;
    Backend().matches->Open(std::make_unique<WorldLauncher>(), HostedModes(Backend().rules.titleData));
  }

  // Launches nothing: Kim must have arrived, and in the link tests have shared her link, before a
  // test calls Launch() for Robin.
  void SetUp() override {}

  MenuPlayer& ArriveAsHost() {
    MenuPlayer& kim = Arrive("Kim");
    Await([&] { return kim.In([] { return PingRegionManager::Inst()->IsReady(); }); });
    return kim;
  }
  // A button that is missing, covered or not yet ready gives false instead of a failure, so this
  // can be tried at any moment. The checks and the tap run inside the player's own client.
  static bool TryTap(MenuPlayer& player, std::string_view path) {
    Ref<UiRect> rect = player.Find(path);
    if (!rect) return false;
    return player.In([&] {
      if (Finger::Hindrance(*rect) || Finger::IsTooEarly(*rect)) return false;
      Finger::Tap(*rect);
      return true;
    });
  }
  // One turn of Kim's. Leaving a result comes first and ends the turn. Play is tried only once
  // somebody has joined her: with a team of 1 she waits, with 2 she taps Play or, where that can't
  // be tapped, the action of the mode list.
  void Urge(MenuPlayer& kim) {
    if (TryTap(kim, "Earnings/Exit") || TryTap(kim, "Result/Continue")) return;
    if (TeamSize(kim) > 1) TryTap(kim, "Home/Play") || TryTap(kim, "Modes/Action");
    // A match is cut short only when both players see the Hud and its mode is active, so neither
    // is still on the way in. FinishMatch has to run in the server's world, where that mode
    // manager lives.
    for (const tessel::LocalMatch& match : Backend().matches->All())
      if (match.server && match.server->IsRunning() && kim.CurrentScreen() == "Hud" && CurrentScreen() == "Hud")
        static_cast<ServerWorld&>(*match.server).In([] {
          if (ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active)
            ModeManagerBase::Inst()->FinishMatch();
        });
  }
  void PlayWith(MenuPlayer& kim, const std::function<bool()>& test) {
    // Kim acts each time PlayUntil asks for the condition, so her turns are interleaved with
    // Robin's.
    PlayUntil([&] {
      kim.In([&] { Urge(kim); });
      return test();
    });
  }
};

TEST_F(FriendStepsTest, HerTeamWaitsUntilHeSaysThatHeIsReady) {
  ExpectLine("FTUE: There is no Trophy Road reward to claim");  // he has lost
  MenuPlayer& kim = ArriveAsHost();
  kim.In([] { Social::Teams().Create(); });
  Await([&] { return TeamSize(kim) == 1; });
  kim.Tap("Home/Team");
  const Text link = ShareLink(kim, "Column/Share");
  kim.Back();
  Launch();
  OpenLink(*this, link);
  PlayWith(kim, [] { return FirstSteps::Index == FTUEManager::FTUE_FINISHED_INDEX; });
  EXPECT_EQ(
      story,
      " login pick picked Home tutorial present revealed guide name guide spot_play match result earnings Home match "
      "result earnings Home spot_tokens spot_pass spot_pass_keys spot_pass_season spot_pass_free spot_claim "
      "Reward guide spot_heroes spot_collection spot_sort spot_cards spot_arrow spot_hero spot_upgrade Reward "
      "way_back Hero way_back Heroes guide invite Home match result earnings");
  // The story above holds "match result" three times, and each of them must have been counted.
  EXPECT_EQ(MatchEventsHistory::MatchesFinished, 3);
  EXPECT_EQ(TeamSize(kim), 2);
}

// The training would load over it: then she waits for him, and he knows of nothing.
struct FriendLinkTest : FriendStepsTest {
  void ExpectTold(bool isLinkOld, std::string_view text) {
    MenuPlayer& kim = Arrive("Kim");
    kim.In([] { Social::Teams().Create(); });
    Await([&] { return TeamSize(kim) == 1; });
    kim.Tap("Home/Team");
    const Text link = ShareLink(kim, "Column/Share");
    // Leaving makes the shared link stale. The next line then waits for a team size of 0, and for
    // 1 when the link is still good, as !isLinkOld converts to that number.
    if (isLinkOld) kim.In([] { Social::Teams().Leave(); });
    Await([&] { return TeamSize(kim) == !isLinkOld; });
    Launch();
    OpenLink(*this, link);
    PlayUntil([&] { return Shows(text); });
    const double since = Clock::Now();
    // Steps on by 0.1 s for as long as the text stands, and fails at once if a scene starts
    // loading under it. The time measured must exceed 2 s for the good news and 3 s for the bad;
    // only then may the training come.
    for (; Shows(text); Run(0.1)) ASSERT_FALSE(UISceneLoader::IsLoading());
    EXPECT_GT(Clock::Now() - since, isLinkOld ? 3 : 2);
    PlayUntil([] { return TutorialManager::HasInstanceCheck(); });
  }
};

TEST_F(FriendLinkTest, WhoComesToHerTeamReadsSoBeforeTheTraining) { ExpectTold(false, "Joined the team"); }
TEST_F(FriendLinkTest, WhoseLinkIsOldReadsSoBeforeTheTraining) { ExpectTold(true, "Invalid Code"); }

// Each invitation comes while he picks his hero.
struct FriendAsksTest : FriendStepsTest {
  MenuPlayer* kim = nullptr;

  // Leaves Robin in the hero scene with Kim as his friend. The request must be confirmed and known
  // on both sides before the invitation goes out, which is sent from Kim's client. It also sets
  // kim, which the other helpers and the tests dereference.
  void PickWhileKimInvites(const std::function<void(const Text& robinId)>& invite) {
    kim = &ArriveAsHost();
    Launch();
    PlayUntil([] { return PickHeroScene::HasInstanceCheck(); });
    const Text kimId = IdOf(*kim), robinId = IdOf(*this);
    AddFriendsUI::AddFriend(kimId);
    Answer(*kim, "Confirm");
    Await([&] { return Knows(*this, *kim) && Knows(*kim, *this); });
    kim->In([&] { invite(robinId); });
  }
  void KimOpensRoom() {
    OpenList(*kim);
    Create(*kim);
  }
};

TEST_F(FriendAsksTest, HeJoinsHerTeamBeforeTheTrainingAndHerRoomOnceHeHasAName) {
  PickWhileKimInvites([](const Text& robinId) { Social::Teams().SendInvite(robinId); });
  PlayUntil([] { return TutorialManager::HasInstanceCheck(); });
  EXPECT_EQ(story, " login pick picked popup Home") << "there he reads that he is in her team";
  EXPECT_FALSE(Session().Teams->MyStatus->ImReady) << "her match would end his training";
  EXPECT_EQ(TeamSize(*kim), 2);
  KimOpensRoom();
  // Looks for a room at his taps on the way to step 5, so joining too early fails with the sight
  // at which it happened.
  beforeTap = [&](const std::string& sight) { EXPECT_FALSE(Session().Rooms->Current) << sight; };
  PlayUntilStep(5);
  Await([&] { return CurrentScreen() == "Room"; });
}

TEST_F(FriendAsksTest, NoRoomTakesHimOutOfTheTraining) {
  PickWhileKimInvites([](const Text&) {});
  KimOpensRoom();
  Text robinId = IdOf(*this);
  kim->In([&] { Social::Rooms().SendInvite(robinId, false); });
  PlayUntil([this] { return CurrentScreen() == "Room"; });
  // Three more seconds would show a training that loads over the room late. It may come only after
  // Kim has left and the room is gone.
  Run(3);
  EXPECT_EQ(CurrentScreen(), "Room");
  kim->In([] { Social::Rooms().Leave(); });
  PlayUntil([] { return TutorialManager::HasInstanceCheck(); });
  EXPECT_FALSE(Session().Rooms->Current);
}

TEST_F(FriendAsksTest, LeftAloneInHerRoomHeIsLedToAMatchAgain) {
  PickWhileKimInvites([](const Text&) {});
  PlayUntilSpot("spot_play");
  KimOpensRoom();
  const Text robinId = IdOf(*this);
  kim->In([&] { Social::Rooms().SendInvite(robinId, false); });
  PlayUntil([this] { return CurrentScreen() == "Room"; });
  Run(3);
  EXPECT_EQ(CurrentScreen(), "Room");
  kim->In([] { Social::Rooms().Leave(); });
  Await([&] { return !Session().Rooms->Current; });
  // With the room gone he must be brought into a match scene, not left at the point of the guide
  // where the invitation met him.
  PlayUntil([] { return Scenes::ActiveName() == "HelipadRooftop"; });
}

// Between her room's matches he could only tap the guide away.
TEST_F(FriendAsksTest, TheGuideWaitsUntilHeComesHomeFromHerRoom) {
  ExpectLine("FTUE: There is no Trophy Road reward to claim");
  ExpectLine("FTUE: There is no Battle Pass reward to claim");
  PickWhileKimInvites([](const Text&) {});
  PlayUntilStep(5);
  KimOpensRoom();
  const Text robinId = IdOf(*this);
  kim->In([&] { Social::Rooms().SendInvite(robinId, false); });
  PlayUntil([this] { return CurrentScreen() == "Room"; });
  // Pretends that two matches are over and reloads the menu, which takes him to step 9 without
  // playing them. He is still in the room then, so the guide must keep silent.
  MatchEventsHistory::MatchesFinished.SetValue(2);
  UISceneLoader::LoadScene(GameplayConst::Scenes::MainMenu);
  Await([&] { return Step() == 9 && CurrentScreen() == "Room"; });
  Run(2);
  EXPECT_FALSE(Find("Body/Next/Anywhere"));
  // Called outside In(), so it is Robin himself who leaves; the guide goes on after that.
  Social::Rooms().Leave();
  PlayUntilSpot("spot_heroes");
}

}  // namespace
}  // namespace game
