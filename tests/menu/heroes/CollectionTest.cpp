/*
 * Plays through the hero collection in the menu by tapping named places, then reads back cell
 * order, captions, levels and balances. Items come from the backend through Give, while some tests
 * change the client's inventory directly so that the two disagree. Purchases are answered late, so
 * checks made right after Buy see the client's own guess and later ones see the settled state. The
 * long journey carries one player from an upgrade through a trial, a purchase and a restart into a
 * match.
 */
#include "Collector.h"
#include "engine/canvas/Slider.h"
#include "engine/input/Input.h"
#include "engine/world/Resources.h"
#include "foundation/core/DontDestroyOnLoad.h"
#include "match/players/PlayerData.h"
#include "match/session/MatchHost.h"
#include "menu/heroes/HeroDescriptionUI.h"
#include "menu/heroes/HeroManager.h"
#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"
#include "menu/heroes/views/WayToItem.h"
#include "menu/shared/items/TheoreticalItemVisualizer.h"
#include "menu/shared/purchase/UIPurchaseButton.h"
#include "models/BattlePass.h"
#include "models/UserDataModel.h"
#include "online/GameEvents.h"
#include "online/data/Title.h"
#include "support/Words.h"
#include "ui/windows/UILoadingWindow.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

using Names = std::vector<Text>;

struct CollectionTest : Collector {
  // The number of heroes in the game, owned or not. It is the total in the title and the limit for
  // walking through the panel with the arrows.
  const int heroes = GD::IDs::HERO_IDS.Count();
  HeroDescriptionUI& Panel() { return *MenuManager::Inst()->heroDescription; }
  // Counts from zero, one below what the player reads: level 0 has the caption for an upgrade to
  // Lv.2. The result of Find is used unchecked, so the id must be in the list.
  int Level(const char* id) { return Inventory().Heroes.Find(id)->lvl; }
  void Open(const std::string& id) {
    Tap("Home/Heroes");
    Tap("Heroes/" + id);
  }
  void Buy() {
    Tap("Hero/Upgrade");
    TapText("Buy");
  }
  // Plays the player who keeps tapping until the inventory shows the wanted level. The level is
  // looked at first in each round, so the wait ends once the purchase has arrived; until then a
  // round either confirms the present box or taps near the top of the screen.
  void WatchPresentation(const char* id, int level) {
    Await([&] {
      if (Level(id) == level) return true;
      if (Find("PresentBoxScene/Ok")) return Run(0.3), Tap("PresentBoxScene/Ok"), false;
      Input::Press(1, Vector2(640, 20));
      Input::Release(1);
      Run(0.1);
      return false;
    });
    Run(1);
  }
  // The loading window's disappearance is not enough by itself; one more second lets the new
  // screen settle before anything is tapped.
  void AwaitArrival() {
    Await([] { return !UILoadingWindow::Inst()->IsVisible(); });
    Run(1);
  }
  // Records without a hero yet are passed over, so an empty Ref also means that the own player is
  // not ready. That makes the result usable as a condition to wait for.
  static Ref<PlayerData> OwnRecord() {
    for (const Ref<PlayerData>& record : Scenes::FindAll<PlayerData>())
      if (record->IsControlledLocally() && !record->HeroId().IsEmpty()) return record;
    return {};
  }
};
using HeroJourneyTest = CollectionTest;

TEST_F(CollectionTest, SortsByThreeKeysWithTheLockedLast) {
  // Giving a hero who is already owned raises his level, so the second bunny puts her above the
  // wolf and the bulldog.
  Give({{"h_wolf", 1}, {"h_bunny", 1}, {"h_bunny", 1}});
  // Trophies are set on the client's objects after Give, because its fetch replaces them.
  Inventory().Heroes.Find("h_wolf")->trophy = 9;
  Inventory().Heroes.Find("h_bulldog")->trophy = 30;
  Tap("Home/Heroes");
  EXPECT_EQ(TextOf("Heroes/Title"), Format("Heroes 3/{0}", heroes));
  EXPECT_EQ(Cells("Heroes/Cells", 3), (Names{"h_bunny", "h_bulldog", "h_wolf"}));  // the bulldog can be upgraded
  Tap("ByRarity");
  EXPECT_EQ(Cells("Heroes/Cells", 3), (Names{"h_bulldog", "h_bunny", "h_wolf"}));
  Tap("ByTrophies");
  Names byTrophies = Cells("Heroes/Cells", heroes);
  EXPECT_EQ(Cells("Heroes/Cells", 3), (Names{"h_bulldog", "h_wolf", "h_bunny"}));
  Tap("ByLevel");
  Tap("ByLevel");

  Tap("Heroes/h_bulldog");  // the arrows still go by trophies, and round
  // By trophies the order starts with bulldog, wolf. Previous from the first wraps to the last;
  // the first Next returns to the bulldog and the second reaches the wolf.
  Tap("Hero/Previous");
  EXPECT_EQ(Panel().HeroId(), byTrophies.back());
  Tap("Hero/Next");
  Tap("Hero/Next");
  EXPECT_EQ(Panel().ragdoll->Maker()->Name(), "h_wolf");
  Back();
  EXPECT_EQ(CurrentScreen(), "Heroes");
  // Leaving the panel must also clear its stand, or the old hero would remain on it.
  EXPECT_FALSE(Panel().ragdoll->Maker());
}

TEST_F(CollectionTest, TellsWhatEachHeroStillNeeds) {
  Give({{"h_bunny", 1}, {"card_bunny", 1}});
  Tap("Home/Heroes");
  for (auto [id, hint] : {std::pair("h_turtle", Words("Unlock at") + " 160"), {"h_alien", Words("Find in Boxes")}})
    EXPECT_EQ(TextOf(std::string(id) + "/HowToUnlock"), hint);
  EXPECT_TRUE(Shows("Battle Pass reward"));
  // The reward is written into the running pass's loaded title data. WayToItem is then built anew
  // and has to find the alien there, although the list has just said boxes.
  const Text& running = Session().User->Data.Value->playerInfo->battlePass->battlePassId;
  (*Title::BattlePasses->Value.Find([&](const auto& pass) { return pass->id == running; }))->tires[1].free.id =
      "h_alien";
  EXPECT_EQ(WayToItem("h_alien").place, WayToItem::Place::BattlePass) << "on either track";
  EXPECT_EQ(WayToItem("e_zany_face").place, WayToItem::Place::Chests);
  EXPECT_EQ(WayToItem("e_winking_face").place, WayToItem::Place::Shop) << "no chest holds it";
  EXPECT_EQ(Find("h_bulldog/Cards")->Get<Slider>()->Value(), 1);
  EXPECT_TRUE(Find("h_bulldog/Ready"));
  EXPECT_FALSE(Find("h_bunny/Ready"));

  Tap("Heroes/h_bunny");
  // One card is too few for the bunny, so the refusal comes before any payment and the 100 coins
  // stay.
  Tap("Hero/Upgrade");
  EXPECT_TRUE(Shows("#OutOfCards"));
  EXPECT_EQ(Inventory().Coins, 100);
  Inventory().Heroes.Find("h_bunny")->lvl = GD::CONST::MAX_HERO_LVL;
  // The level was changed directly on the hero, so Show is called to draw the panel again. At the
  // top level the single card no longer matters: the bar is full and reads MAX!.
  Panel().Show("h_bunny");
  EXPECT_FALSE(Find("Hero/Upgrade"));
  EXPECT_EQ(TextOf("Hero/Cards"), "MAX!");
  EXPECT_FALSE(Find("Damage/Gain"));
  EXPECT_TRUE(Find("Facts/Top"));
  EXPECT_EQ(Find("Hero/Cards")->Get<Slider>()->Value(), 1);
  Tap("Hero/Power");
  EXPECT_TRUE(Shows(Inventory().Heroes.Find("h_bunny")->Properties()->customData->superpower[0].localizedDescription));
}

TEST_F(CollectionTest, ARefusedUpgradeLeavesTheTrueBalance) {
  Open("h_bulldog");
  // One card is taken at the backend, the client is brought in line, and the card is then put back
  // on the client alone. The client thus believes that the upgrade is affordable and the backend
  // refuses it. The delay is set after Give, so that it holds up the purchase and not the
  // preparation.
  tessel::Belongings::Take(AtBackend(), "card_bulldog", 1);
  Give({});
  Inventory().ModifyItemAmountLocally("card_bulldog", GD::ItemClass::CARD, 1, 0);
  Backend().trouble.delay = 1;
  ExpectLine("Error");
  Buy();
  // The price of 50 is taken from the 100 coins at once, before the answer; the refusal has to
  // bring them back.
  EXPECT_EQ(Inventory().Coins, 50);
  Await([&] { return Inventory().Coins == 100; });
  EXPECT_EQ(Level("h_bulldog"), 0);
  EXPECT_TRUE(Panel().upgradeButton->Interactable());
}

TEST_F(CollectionTest, AnUpgradeIsPaidOnceWhileItsAnswerIsLate) {
  // The 50 extra cards cover the next upgrade as well, which needs 20, so a button that is off
  // halfway through the delay is off because of the pending answer and not for lack of cards.
  Give({{"CO", 1000}, {"card_bulldog", 50}});
  Open("h_bulldog");
  Backend().trouble.delay = 3;
  Buy();
  Run(1.5);
  EXPECT_FALSE(Panel().upgradeButton->Interactable());
  WatchPresentation("h_bulldog", 1);
  EXPECT_TRUE(Panel().upgradeButton->Interactable());
}

TEST_F(CollectionTest, ThePanelFollowsTheInventory) {
  Open("h_bulldog");
  // The panel stays open throughout and Show is not called again, so a higher price proves that it
  // redraws by itself when the inventory changes.
  float firstPrice = Panel().upgradeButton->Price();
  Give({{"h_bulldog", 1}, {"card_bulldog", 50}});  // as after an upgrade whose answer was lost
  EXPECT_GT(Panel().upgradeButton->Price(), firstPrice);
  EXPECT_TRUE(Panel().upgradeButton->IsClickable());
}

TEST_F(CollectionTest, ATapOnTheHeroAtHomeOpensItUnlessSomethingLiesOverHim) {
  // A short press on the spot where the hero stands. The same touch is made under an open popup
  // and again after it has closed, so the popup alone makes the difference.
  auto tapHim = [&] {
    Input::Press(1, Vector2(640, 400));
    Run(0.04);
    Input::Release(1);
    Run(0.3);
  };
  UIPopup::Main()->Clear().AddText("Locked").Open();
  Run(0.3);
  tapHim();
  EXPECT_EQ(CurrentScreen(), "Home");
  UIPopup::Main()->Close();
  Run(1);
  tapHim();
  EXPECT_EQ(CurrentScreen(), "Heroes");
}

// The fixture's second name gives this test a suite of its own with the same setup.
TEST_F(HeroJourneyTest, UpgradesUnlocksTriesDressesAndPlays) {
  List<Text> news;
  GameEvents::OnHeroUpgraded->Add([&](const Text& id, int level) { news.Add(Format("{0} {1}", id, level)); });
  Give({{"GE", 200}, {"s_top_hat", 1}});
  Open("h_bulldog");
  EXPECT_EQ(TextOf("Upgrade/Caption"), Words("Lv.{0} Upgrade", 2));
  Buy();
  WatchPresentation("h_bulldog", 1);
  // Comparing the whole list also proves that the event was raised once, and with the stored
  // level, not the displayed one.
  EXPECT_EQ(news, List<Text>{"h_bulldog 1"});
  EXPECT_EQ(TextOf("Hero/Cards"), "0/20");
  EXPECT_EQ(Inventory().Coins, 50);

  // The step limit ends the walk after one full round even if the panda never turns up.
  for (int step = 0; step < heroes && Panel().HeroId() != "h_panda"; ++step) Tap("Hero/Next");
  EXPECT_EQ(TextOf("Hero/Action"), "Locked");
  Tap("Hero/Try");
  Await([] { return bool(OwnRecord()); });
  AwaitArrival();
  EXPECT_EQ(OwnRecord()->HeroId(), "h_panda");
  Tap("Screen/Exit");
  Await([&] { return CurrentScreen() == "Hero"; });
  AwaitArrival();
  EXPECT_EQ(Panel().ragdoll->Maker()->Name(), "h_panda");

  Buy();
  // An unowned hero is below level 0, so reaching 0 means that the panda has been bought.
  WatchPresentation("h_panda", 0);
  EXPECT_EQ(Inventory().Gems, 80);
  Tap("Hero/Action");
  Tap("Home/Wardrobe");
  Tap("Wardrobe/s_top_hat");
  Back();

  // Objects that outlive a scene change are removed first. Otherwise they would carry the old
  // state into the restarted game, and the hero and hat seen at home would prove nothing about
  // what was kept.
  DontDestroyOnLoad::RemoveAll();
  Scenes::Load(0);
  Run(0.1);
  AwaitMenu();
  AwaitArrival();
  ShowcaseRagdollVisualizer& atHome = *MenuManager::Inst()->heroManager->mainRagdoll;
  EXPECT_EQ(atHome.Maker()->Name(), "h_panda");
  EXPECT_EQ(atHome.SkinTarget()->AppliedIds(), List<Text>{"s_top_hat"});
  EXPECT_EQ(Level("h_bulldog"), 1);

  MatchHost::Inst()->StartMatch("brawl");
  // The wait includes the hat, since a record may have its hero before its skins.
  Await([] { return OwnRecord() && OwnRecord()->skins.Contains("s_top_hat"); });
  EXPECT_EQ(OwnRecord()->HeroId(), "h_panda");
}

// The DISABLED_ prefix makes GoogleTest skip this unless disabled tests are asked for; it saves
// pictures to look at and checks nothing.
TEST_F(CollectionTest, DISABLED_Pictures) {
  Give({{"h_wolf", 1}, {"h_bunny", 1}, {"h_bunny", 1}, {"h_racoon", 1}, {"card_bunny", 4}});
  for (std::string language : {"en", "ar"}) {
    SetLanguage(language);
    Tap("Home/Heroes");
    for (int photos = 0; photos < 8; ++photos) Save("heroes");
    SaveShapes("heroes-" + language);
    Tap("Heroes/h_bulldog");
    SaveShapes("hero-" + language);
    // Two steps back, from hero to list to home, where the next language begins.
    Back();
    Back();
  }
  SetLanguage("de");
  Panel().Show("h_dragon");
  Save("hero-locked");
  Tap("Hero/Power");
  Save("hero-power");
  Back();
  auto preview = Clone(Resources::Load<TheoreticalHeroVisualizer>("Prefabs/Menu/Shared/Previews/Hero"),
                       Find("Screens/Hero").Get());
  preview->Visualize(Shared<TheoreticalItem>::Make("h_bunny", 1));
  Save("hero-preview");
}

}  // namespace
}  // namespace game
