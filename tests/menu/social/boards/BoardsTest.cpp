/*
 * Uses the boards as a reader, a prize winner and a player with a bad connection would, and checks
 * the numbers behind them. Post puts scores into the backend's rankings, SkipDay moves the clock
 * past the daily reset, and Open taps a button and waits for the list. A prize needs them in this
 * order: a score, the end of its period, then the opening of the boards, where the offer pops up.
 * Ranks count from 0 in the data and from 1 on the screen. Percentages and places on the chart are
 * tested without a menu.
 */
#include "backend/client/TesselClient.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/Leaderboards.h"
#include "backend/client/modules/UserInventory.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/boards/Rankings.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/ScrollView.h"
#include "engine/input/Input.h"
#include "engine/world/Clock.h"
#include "engine/world/Resources.h"
#include "match/players/PlayerData.h"
#include "match/rules/ModeManagerBase.h"
#include "match/session/GameServerConnector.h"
#include "match/session/MatchHost.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/boards/HeroLeaderboardVisualizer.h"
#include "menu/social/boards/LeaderboardClient.h"
#include "menu/social/boards/LeaderboardEntryVisualizer.h"
#include "menu/social/boards/LeaderboardHistogram.h"
#include "menu/social/boards/LeaderboardManager.h"
#include "menu/social/boards/LeaderboardUtility.h"
#include "menu/social/boards/PeriodLeaderboardVisualizer.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "support/WebServer.h"
#include "support/menu/MenuTest.h"
#include "ui/core/UIToggle.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

struct BoardsTest : MenuTest {
  static LeaderboardManager& Boards() { return LeaderboardManager::Inst(); }
  // Counts the player's own row as well when he stands below the page, which makes 50 + 1.
  static int Rows() { return Boards().EntrySpawned.Count(); }
  // Counted from 0, so the second page of 50 begins with 50.
  static int FirstRank() { return *Boards().EntrySpawned.First()->Entry->rank; }

  void Open(std::string_view button) {
    Tap(button);
    Await([&] { return !Find("List/Loading"); });
  }

  // Goes past the client into the rankings, under the current player's id. The screen learns of
  // the score when it next asks the backend.
  void Post(const Text& type, float score) {
    Backend().Transact("a score", [&] {
      Backend().rankings->SetScore({type, "main"}, LocalPlayerInfo::PlayerID(), score);
      return true;
    });
  }

  // The old menu has to be seen to end first, or AwaitMenu might be content with the one that is
  // still there.
  void ReloadMenu() {
    GameServerConnector::Inst()->ExitToMenu();
    Await([] { return !MenuManager::IsReady->Value; });
    AwaitMenu();
  }

  // The time of the reset comes from the latest daily entry, so that has to have arrived. A score
  // meant for the day that ends must be posted before this call.
  void SkipDay() {
    Await([] { return Boards().dailyTop->LatestEntry.has_value(); });
    Clock::SetUtc(Boards().dailyTop->LatestEntry->nextResetUTC + 1'000);
  }

  // Taps on until a chest has been skipped and no reward is left; the second alone would not do,
  // as there may be no current reward before the chest has come. The 200 rounds of 0.2 seconds end
  // the loop after some 40 seconds of game time, and a chest that hasn't appeared by then fails
  // the expectation.
  void CollectWithChest() {
    bool sawChest = false;
    for (int taps = 0; taps < 200 && (!sawChest || MenuManager::Inst()->rewardManager->Current); ++taps) {
      if (Find("ChestBonus/Skip")) Tap("ChestBonus/Skip"), sawChest = true;
      if (Find("PresentBoxScene/Ok")) Tap("PresentBoxScene/Ok");  // the best chest may hold a hero
      Input::Press(1, Vector2(100, 360));                         // where no button is
      Frame();
      Input::Release(1);
      Run(0.2);
    }
    EXPECT_TRUE(sawChest);
  }

  void ScrollToEnd() {
    Find("Boards/List")->Get<ScrollView>()->SetNormalizedPosition({0, 0});
    Frame();
  }
};

using BoardPrizesTest = BoardsTest;
// Needs no menu, just a world with the localization in it for the texts.
struct BoardNumbersTest : TestWorld {
  Object* language = Clone(Resources::Load<Object>("Prefabs/Services/Localization"));
};

TEST_F(BoardPrizesTest, AMatchStandsOnAllBoardsAtOnce) {
  Enter();
  // Without a country there is no country tab, as the test of the pages checks.
  Session().User->Account.Value->country = CountryCode::JP;
  Text hero = LocalPlayerInfo::GetSelectedCharacter("");
  MatchHost::Inst()->StartMatch("brawl");
  Await([] { return ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active; });
  PlayerData::FindById(LocalPlayerInfo::PlayerID())->SetScore(9);
  // Cuts the match short, so that its result comes soon after the score has been set.
  ModeManagerBase::Inst()->MatchMaxDuration = 1;
  Await([&] { return Session().User->TotalTrophies() > 0; });
  ReloadMenu();

  Open("Home/Boards");
  EXPECT_NE(TextOf("Own/Score"), "---");
  Open("Tabs/MVP");
  EXPECT_EQ(TextOf("Own/Score"), "1");
  // He is new and has played one hero, so that hero holds all his trophies and the three boards
  // must show the same total. Where faces are shown, the hero has to be picked before his own row
  // can be expected.
  for (const char* tab : {"Tabs/Global", "Tabs/Country", "Tabs/Heroes"}) {
    Open(tab);
    if (Find("Faces")) Boards().heroTop->Select(hero);
    Await([&] { return bool(Find("Own")); });
    EXPECT_EQ(TextOf("Own/Score"), ToText(Session().User->TotalTrophies())) << tab;
  }
}

TEST_F(BoardPrizesTest, YesterdaysPrizeIsClaimedOnce) {
  Enter();
  Post("global:daily", 5'000);
  int claims = 0;
  // Counts claims for the first place, which is rank 0.
  GameEvents::OnLeaderboardRewardClaimed->Add([&](const Text&, int rank, float) { claims += rank == 0; });
  SkipDay();
  Await([] { return NotificationTagManager::GetValue(NotificationTag::Leaderboard_Daily_Reward) == 1; });
  EXPECT_FALSE(UIPopup::Main()->IsOpen()) << "not at home";

  Open("Home/Boards");
  // The first claim is refused and he is sent home. The prize must be offered again at the next
  // opening, and the count of exactly one claim shows that the refusal wasn't taken for a payment.
  RefuseNextRequest();
  TapText("Ok");
  Await([&] { return CurrentScreen() == "Home"; });
  UIPopup::Main()->Close();
  Run(0.5);

  Open("Home/Boards");
  ASSERT_TRUE(Shows("You have a reward to claim."));
  TapText("Ok");
  Await([&] { return claims == 1; });
  EXPECT_NE(CurrentScreen(), "Processing");
  EXPECT_EQ(NotificationTagManager::GetValue(NotificationTag::Leaderboard_Daily_Reward), 0);
  Await([&] { return CurrentScreen() == "Reward"; });
  CollectWithChest();
  EXPECT_EQ(CurrentScreen(), "Boards");

  // The menu is built anew and the board of the day before opened again, so a prize that was still
  // thought open would be offered here.
  ReloadMenu();
  Open("Home/Boards");
  Open("Periods/Previous");
  EXPECT_FALSE(UIPopup::Main()->IsOpen());
  EXPECT_EQ(TextOf("Own/Rank"), "1");
  EXPECT_TRUE(Boards().EntrySpawned.First()->rewardImage->sprite);
  EXPECT_FALSE(Boards().EntrySpawned.Last()->rewardImage->sprite);
}

TEST_F(BoardPrizesTest, AnOfferLeftOpenOverNightsPaysWhatItHasPromised) {
  Enter();
  Post("global:daily", 5'000);
  // Starts at -1, as 0 is the percentage of a first place and the very value awaited below.
  float paid = -1;
  GameEvents::OnLeaderboardRewardClaimed->Add([&](const Text&, int, float percentage) { paid = percentage; });
  SkipDay();
  Post("global:daily", 5'000);
  Await([] { return NotificationTagManager::GetValue(NotificationTag::Leaderboard_Daily_Reward) == 1; });
  Open("Home/Boards");
  ASSERT_TRUE(Shows("You have a reward to claim."));
  const int day = Boards().dailyTop->PrevEntry->version;
  // The offer stays on the screen for three more nights. A score before each skip lets each of
  // these days end with a place of its own, and the wait for version day + 1, day + 2 and day + 3
  // makes the game take in one day before the next is skipped. The Ok must still pay, and a
  // further offer has to wait until the chest is done with.
  for (int nights = 1; nights <= 3; ++nights) {
    Post("global:daily", 5'000);
    SkipDay();
    Await([&] { return Boards().dailyTop->PrevEntry->version == day + nights; });
  }
  TapText("Ok");
  Await([&] { return paid == 0; });
  CollectWithChest();  // which the next offer doesn't cover
  EXPECT_EQ(CurrentScreen(), "Boards");
  Await([&] { return Shows("You have a reward to claim."); });
}

// As after an answer that came too late: the backend has paid, and the game doesn't know.
TEST_F(BoardPrizesTest, APrizeThatWasPaidUnheardIsOfferedNoMore) {
  Enter();
  Post("global:mvp", 5'000);
  Await([] { return Boards().mvpTop->LatestEntry.has_value(); });
  Clock::SetUtc(Boards().mvpTop->LatestEntry->nextResetUTC + 1'000);
  auto dot = [] { return NotificationTagManager::GetValue(NotificationTag::Leaderboard_MVP_Reward); };
  Await([&] { return dot() == 1; });
  Open("Home/Boards");
  Open("Tabs/MVP");
  ASSERT_TRUE(Shows("You have a reward to claim."));

  bool isPaid = false;
  // Sent by the client itself, past the code of the boards, so the popup stays open and knows
  // nothing of it. The version is that of the period which has ended. Items in the reply show that
  // it was truly paid.
  Session().Client->Inventory->ClaimMVPLeaderboardReward.Execute(
      {.version = Boards().mvpTop->PrevEntry->version},
      [&](const tessel::ClaimMVPLeaderboardRewardResponse& reply) { isPaid = !reply.claimedItems.IsEmpty(); });
  Await([&] { return isPaid; });
  ExpectLine("There is no reward");
  Run(0.3);
  // This claims the same prize a second time. The refusal has to put out the dot as a payment
  // would.
  TapText("Ok");
  Await([&] { return dot() == 0; });
  Await([] { return bool(MenuManager::Inst()->rewardManager->Current); });  // his chest has come with the inventory
}

TEST_F(BoardsTest, NothingIsAskedWhileSignedOut) {
  Enter();
  Await([] { return Boards().dailyTop->LatestEntry && Boards().dailyTop->PrevEntry; });
  StopBackend();
  Await([&] { return !Session().Client->Auth->IsLoggedIn(); });
  // The emptied entry gives the task something to ask for. The run lasts a second longer than a
  // request may take, so one sent in spite of the sign-out would have failed by its end.
  Boards().dailyTop->LatestEntry.reset();
  Boards().dailyTop->TaskInvoke();
  Run(Session().Client->RequestTimeout + 1);  // a request would end as an error line
}

TEST_F(BoardsTest, PagesFriendsAndFailures) {
  Enter();
  Open("Home/Boards");
  EXPECT_EQ(TextOf("Own/Rank"), "-");
  EXPECT_FALSE(Find("Tabs/Country"));
  // A score of 0 is enough to be ranked, though below the first page. Before it his rank reads
  // "-".
  Post("global", 0);
  Open("Tabs/Global");
  EXPECT_EQ(Rows(), 50 + 1) << "he stands below the page";
  EXPECT_FALSE(Find("Pages/Previous"));
  ScrollToEnd();
  Open("Pages/Next");
  EXPECT_EQ(FirstRank(), 50);
  Open("Boards/Friends");
  EXPECT_EQ(Rows(), 1);
  EXPECT_FALSE(Find("Pages"));
  Open("Boards/Friends");

  // The daily board was loaded when the screen opened and keeps its 50 rows through the refusal.
  // The MVP board has nothing to keep and stays empty.
  Backend().trouble.refused = 1;
  Open("Tabs/Daily");
  EXPECT_EQ(Rows(), 50) << "it was kept";
  Open("Tabs/MVP");
  EXPECT_EQ(Rows(), 0);
  // The assignment clears the refusal too. The MVP board is asked for again, but he has gone to
  // the global one before the reply comes. The reply may fill mvpTop, yet the global board's
  // second page, from rank 50, has to stay on the screen.
  Backend().trouble = {.delay = 1};
  TapText("Try again");
  Open("Tabs/Global");
  Await([] { return Boards().mvpTop->leaderboard.has_value(); });
  EXPECT_EQ(FirstRank(), 50) << "the late reply isn't drawn";
}

TEST_F(BoardsTest, ANewDayLeavesTheReaderAtHisBoard) {
  Enter();
  Open("Home/Boards");
  Open("Tabs/MVP");
  EXPECT_TRUE(Shows("#board_unranked"));
  SkipDay();
  // Time enough for the game to notice the new day, which must not take him from the MVP board to
  // the daily one.
  Run(11);
  EXPECT_EQ(Boards().Current.Get(), Boards().mvpTop.Get());
  EXPECT_TRUE(Boards().mvpTop->toggle->IsOn());
}

TEST_F(BoardsTest, AProfileCountsAsPostedOnlyOnceItIs) {
  Enter();
  Post("global", 0);
  // Noted before the refused attempt and expected unchanged after it: a hash stored too early
  // would make the next update look like one already sent.
  Text before = LeaderboardManager::lastPostedDescriptionHash;
  Backend().trouble.refused = 1;
  Session().User->Data.Value->displayName = "<size=300>Kim";
  Session().User->Data.RaiseOnUpdated();
  Open("Home/Boards");
  EXPECT_EQ(LeaderboardManager::lastPostedDescriptionHash.Value(), before);
  Backend().trouble = {};
  Session().User->Data.RaiseOnUpdated();
  Open("Tabs/Global");
  EXPECT_TRUE(TextOf("Own/Name").Contains("Kim"));
  EXPECT_FALSE(TextOf("Own/Name").Contains("<size"));
}

TEST_F(BoardsTest, AvatarsAreSmallPicturesFromTheWeb) {
  WebServer server([](const std::string& path) {
    Bytes png = Picture(path == "/huge" ? 2'000 : 8, 8).ToPng();
    return WebServer::Answer({png.begin(), png.end()});
  });
  *LeaderboardClient::IsAnyAvatarAllowed = true;
  Enter();
  Open("Home/Boards");
  ExpectLine("Unable to get load texture from URL");
  auto& rows = Boards().EntrySpawned;
  // Five rows but two requests: the first two addresses don't reach the server, the huge picture
  // is fetched and turned down, and the two rows with the same face share one download. The last
  // row ends the wait, and the first three must still have the default picture.
  List<Text> avatars{"file:///etc/passwd", "../Icons/key", server.Url("/huge"), server.Url("/face"),
                     server.Url("/face")};
  for (int i = 0; i < avatars.Count(); ++i) rows[i]->SetAvatar(avatars[i]);
  Await([&] { return rows[4]->avatarImage->sprite != Boards().defaultAvatar; });
  for (int i = 0; i < 3; ++i) EXPECT_EQ(rows[i]->avatarImage->sprite, Boards().defaultAvatar) << i;
  EXPECT_EQ(server.Requests(), 2);
}

TEST_F(BoardsTest, TheChartShowsWhereHeStands) {
  Enter();
  Post("global:daily", 5'000);
  Open("Home/Boards");
  Tap("Side/Chart");
  Await([&] { return TextOf("Marker").Contains("5000"); });
  Run(0.6);
  // His 5'000 is the best score, so the marker belongs at the right end of the bars, give or take
  // 6 units.
  EXPECT_NEAR(Find("Marker")->AnchoredPosition().x, Find("Bars")->Size().x, 6);
  EXPECT_EQ(TextOf("Score 5"), "5,000");
  EXPECT_GT(Find("bar_0")->Size().y, 400);
  EXPECT_EQ(Find("bar_20")->Size().y, 0);
  Back();
  EXPECT_FALSE(Find("Histogram"));
  EXPECT_EQ(CurrentScreen(), "Boards");
}

TEST_F(BoardNumbersTest, PercentagesAndPlaces) {
  // The share is the rank from 0 divided by the players: 9 of 1'000 is 0.9%, 1 of 7 is 14.3%.
  // Halves go to the even number, so 5 of 8, which is 62.5, becomes 62% and 3 of 8, which is 37.5,
  // becomes 38%. The first place gets its number instead, and no players at all give dashes.
  for (auto [rank, players, text] : {std::tuple{0, 1'000, "No. 1"},
                                     {9, 1'000, "0.9%"},
                                     {1, 300, "0.33%"},
                                     {1, 7, "14.3%"},
                                     {5, 8, "62%"},
                                     {3, 8, "38%"},
                                     {0, 0, "---"}})
    EXPECT_EQ(LeaderboardUtility::RankPercentageText(rank, players), text);
  using enum tessel::LeaderboardOrder;
  // The place runs from 0 to 1 over equal stretches between the bounds. With 100, 50, 0 a score of
  // 75 is halfway through the first of two stretches, hence 0.25, while 120 and -3 lie outside and
  // are held at the ends. Rising bounds mirror the result, so 75 gives 0.75.
  for (auto [score, place] : {std::pair{120.f, 0.f}, {75, 0.25f}, {50, 0.5f}, {-3, 1}}) {
    EXPECT_FLOAT_EQ(LeaderboardHistogram::PlaceOf(score, {100, 50, 0}, Descending), place);
    EXPECT_FLOAT_EQ(LeaderboardHistogram::PlaceOf(score, {0, 50, 100}, Ascending), 1 - place);
  }
  // A single bound leaves no stretch to measure along, and the place is 1.
  EXPECT_EQ(LeaderboardHistogram::PlaceOf(5, {5}, Descending), 1);
}

// Googletest passes over names that begin with DISABLED_ unless told to run them. This one has no
// expectations of its own and saves pictures in two languages to be looked at.
TEST_F(BoardsTest, DISABLED_Pictures) {
  Enter();
  Session().User->Account.Value->country = CountryCode::JP;
  Session().User->PostDisplayName("Robin");
  Post("global:daily", 96);
  ReloadMenu();
  for (std::string language : {"en", "ar"}) {
    SetLanguage(language);
    Save("boards-home-" + language);
    Open("Home/Boards");
    Open("Tabs/Daily");
    SaveShapes("boards-" + language);
    Tap("Side/Chart");
    Run(0.5);
    SaveShapes("chart-" + language);
    Back();
    Open("Tabs/MVP");
    Open("MVP/Previous");
    Save("boards-mvp-" + language);
    Open("Tabs/Heroes");
    ScrollToEnd();
    Save("boards-heroes-" + language);
    Open("Tabs/Country");
    Open("Boards/Friends");
    Save("boards-empty-" + language);
    // Leaves the boards, as the next language begins with a picture of the home screen.
    Back();
  }
}

}  // namespace
}  // namespace game
