/*
 * Lets the self-playing client's routines loose on a real menu, one at a time, and checks where
 * they end and what they changed. Walker holds the single steps, such as a press or the way home,
 * and the main menu's walker builds its visits and its search for a match from them. The last
 * suite starts the whole program with the flags for self-play and checks that a standstill ends it
 * with a fault.
 */
#include "devtools/selfplay/Walker.h"

#include "backend/client/modules/Matchmaker.h"
#include "devtools/selfplay/SelfPlayingClientTestGameplay.h"
#include "devtools/selfplay/SelfPlayingClientTestMainMenu.h"
#include "devtools/selfplay/SoakWatch.h"
#include "engine/canvas/UiRect.h"
#include "engine/storage/Files.h"
#include "engine/world/App.h"
#include "engine/world/Resources.h"
#include "menu/economy/offers/RateUsOffer.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/economy/rewards/present/PresentBoxScene.h"
#include "menu/economy/shop/ShopManager.h"
#include "menu/economy/shop/StorefrontItemVisualizer.h"
#include "menu/heroes/Collector.h"
#include "menu/heroes/HeroManager.h"
#include "menu/shell/MenuManager.h"
#include "models/TitleSettings.h"
#include "online/LocalPlayerInfo.h"
#include "online/MatchSearch.h"
#include "online/data/Title.h"
#include "ui/core/UIButton.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

// The menu's walker does only what the test starts.
struct WalkerTest : Collector {
  void SetUp() override {
    Collector::SetUp();
    Run(1);
    walker = Clone(Resources::Load<SelfPlayingClientTestMainMenu>("Prefabs/Tools/SelfPlayMenu"));
    walker->SetEnabled(false);
  }
  // The routine runs on the MenuManager, not on the disabled walker. The half second after its end
  // lets the menu settle before the test looks at the screen.
  void Do(Routine routine) {
    RoutineHandle running = MenuManager::Inst()->Start(std::move(routine));
    Await([&] { return !running.IsRunning(); });
    Run(0.5);
  }

  Ref<SelfPlayingClientTestMainMenu> walker;
};

TEST_F(WalkerTest, ClearsHisWayButFailsAtADeadButton) {
  EXPECT_FALSE(Scenes::Find<SelfPlayingClientTestGameplay>()) << "not without the flag";
  // An offer and an error popup now stand in the way, and the press has to clear both before it
  // reaches the shop button.
  Scenes::Find<RateUsOffer>(WithInactive)->Show();
  UIPopup::Main()->Clear().SetTitle("Error").AddButton("Ok").Open();
  Do(Walker::Press(walker->shopButton));
  EXPECT_EQ(CurrentScreen(), "Shop");

  // The shop is open, so the heroes button of the home screen is out of sight. The press then logs
  // its line and ends rather than wait forever, which would hang Do.
  ExpectLine("Left/Heroes isn't shown");
  Do(Walker::Press(walker->heroesButton));
  Do(Walker::GoHome());
  walker->heroesButton->SetInteractable(false);
  ExpectLine("Left/Heroes can't be pressed");
  Do(Walker::Press(walker->heroesButton));
  EXPECT_EQ(CurrentScreen(), "Home");
}

TEST_F(WalkerTest, UpgradesAHeroOrElseChoosesAnother) {
  Text first = LocalPlayerInfo::GetSelectedCharacter("");
  int level = Inventory().Heroes.Find(first)->lvl;
  Do(walker->VisitHeroes());  // he comes with cards and coins for one level
  Await([&] { return bool(MenuManager::Inst()->rewardManager->Current); });
  Do(Walker::GoHome());
  EXPECT_EQ(Inventory().Heroes.Find(first)->lvl, level + 1);

  // Nothing is left to pay for a second level, so the visit ends at home with the same hero. Once
  // the last hero of the list is won, the same visit chooses that one.
  Do(walker->VisitHeroes());
  EXPECT_EQ(CurrentScreen(), "Home");
  EXPECT_EQ(LocalPlayerInfo::GetSelectedCharacter(""), first);

  Shared<InventoryHero> last = MenuManager::Inst()->heroManager->List.Last()->Item();
  RewardDescription won = RewardDescription::Create({Shared<TheoreticalItem>::Make(last->id, 1)});
  Give({{last->id, 1}});
  won.Reward();
  // The visit starts while the present box is still open, so the walker has to get through it
  // first.
  Await(&PresentBoxScene::HasInstanceCheck);
  Do(walker->VisitHeroes());
  EXPECT_EQ(CurrentScreen(), "Home");
  EXPECT_EQ(LocalPlayerInfo::GetSelectedCharacter(""), last->id);
}

using WalkerShopTest = WalkerTest;  // a suite of its own, so that they run side by side

TEST_F(WalkerShopTest, ScrollsAlongTheShelvesAndTakesWhatHeBuys) {
  Give({{"GE", 20'000}, {"CO", 20'000}});
  Set<Text> shelves;
  const ShopManager& shop = *MenuManager::Inst()->shopManager;
  // Ends once three shelves have sold something. The limit of 60 visits and HasFailure keep a
  // walker that buys nothing, or a test that has already failed, from going on.
  for (int visit = 0; visit < 60 && shelves.Count() < 3 && !HasFailure(); ++visit) {
    for (const auto& cell : shop.GetAllInChildren<StorefrontItemVisualizer>()) {
      // Cells met on an earlier visit may get a second handler, which does no harm as the set
      // keeps each shelf once. The shelf is copied, while the set is held by reference and
      // outlives the visits.
      cell->OnPurchaseExecuted.Add([&shelves, shelf = cell->StoreShelf] { shelves.Add(shelf); });
    }
    Do(walker->VisitShop());
  }
  EXPECT_EQ(shelves.Count(), 3);
  Do(Walker::GoHome());
  EXPECT_FALSE(MenuManager::Inst()->rewardManager->Current);
}

TEST_F(WalkerTest, AsksAnewForAnOldTicket) {
  // With so long a delay no local match begins while the search still waits for its ticket.
  Title::Settings->Other.Value->startLocalMatchDelay = Title::Settings->Other.Value->startLocalMatchDelayFTUE = 1000;
  // Stops the routine once the ticket is awaited, so that the next search starts from the
  // beginning, and returns the ticket that the client holds.
  auto search = [&] {
    RoutineHandle running = MenuManager::Inst()->Start(walker->Matchmake());
    Run(3);
    Await([&] { return Session().Search->IsAwaitingMatch(); });
    MenuManager::Inst()->Stop(running);
    return Session().Client->Matchmaker->Ticket();
  };
  Shared<tessel::Ticket> first = search();
  // At 59 s the ticket is still kept by the next search. That search takes at least 3 s, so the
  // one after it finds the ticket older than a minute and gets another.
  first->timestamp = Clock::UtcMs() - 59'000;
  EXPECT_EQ(search()->id, first->id);
  EXPECT_NE(search()->id, first->id);
}

struct SoakWatchTest : MenuTest {
  // The arguments are added in the constructor, since googletest runs it before SetUp and the
  // test's own Launch.
  SoakWatchTest() {
    std::vector<std::string>& arguments = WorldSettings::Current->arguments;
    arguments.insert(arguments.end(), {"-selfplay", "-rounds", "1"});
  }
};

TEST_F(SoakWatchTest, EndsAtAStandstillWithItsPicture) {
  // Changed on the loaded prefab before Launch, so that the walker idles for longer than the 3 s
  // of patience set below.
  Resources::Load<SelfPlayingClientTestMainMenu>("Prefabs/Tools/SelfPlayMenu")->startMatchmakingDelay = {100, 100};
  Launch();
  AwaitMenu();
  Scenes::Find<SoakWatch>()->patience = 3;
  ExpectLine("No progress for 3 s: MainMenu, ready");
  Await(&App::IsQuitting);
  EXPECT_FALSE(SoakWatch::Result->IsPassed());
  EXPECT_EQ(SoakWatch::Result->faults, 1);
  EXPECT_GT(Files::Read("standstill.png").Count(), 20'000);
}

}  // namespace
}  // namespace game
