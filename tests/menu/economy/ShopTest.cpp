/*
 * Buys from the shop's shelves and checks that goods, prices, marks and balances agree with the
 * backend, whether it answers well or badly. A purchase runs from a cell through a question and a
 * request to the presentation, which Collect goes through. The client's storefront and the
 * backend's packs are separate, so a test that alters an offer and still wants to buy it alters
 * both and calls Restock to have the cells follow. ShopTroubleTest adds answers that are late,
 * refused or lost, until one chosen kind of request has met them.
 */
#include "Shopper.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/Economy.h"
#include "engine/graphics/Camera.h"
#include "match/session/PracticeRoomManager.h"
#include "menu/economy/shop/StoreShelfHandler.h"
#include "menu/heroes/HeroDescriptionUI.h"
#include "menu/shared/popups/UISlideshowPopUp.h"
#include "menu/shared/purchase/UIPurchaseButton.h"
#include "models/TitleSettings.h"
#include "online/GameEvents.h"
#include "online/data/TesselTime.h"
#include "online/data/Title.h"
#include "ui/windows/NotificationTagManager.h"
#include "ui/windows/UILoadingWindow.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

struct ShopTest : Shopper {
  void EnterRich() {
    Give({{"GE", 2000}, {"CO", 5000}});
    Tap("Home/Shop");
    Run(0.5);
  }
  void ExpectShopAndTruth() {
    EXPECT_EQ(CurrentScreen(), "Shop");
    ExpectTrueBalances();
  }
  // The storefront can be replaced as a whole, for instance at midnight, so call this again after
  // an update instead of keeping the reference.
  ShopStorefront& Storefront() { return *Session().User->ShopStorefront.Value; }
  // A pack of this layout has to be on offer, since the result of Find is dereferenced directly.
  SpecialStorefrontPack& Pack(const Text& layout) {
    return *(*Storefront().specialPacks.Find([&](const auto& pack) { return pack->item->layoutId == layout; }))->item;
  }
  // Fetches nothing; it only tells the listeners that the storefront, changed in place, is to be
  // shown anew.
  void Restock() { Session().User->ShopStorefront.RaiseOnUpdated(); }
  void ComeBackToMenu() {
    Ref<MenuManager> old = MenuManager::Inst();
    UISceneLoader::LoadScene("MainMenu");
    // The Ref turns false once the old menu is destroyed. Waiting for that matters because IsReady
    // may still be true from the old menu.
    Await([&] { return !old && MenuManager::IsReady->Value; });
    Run(0.5);
  }
};

TEST_F(ShopTest, EveryShelfSells) {
  EXPECT_EQ(TextOf("Home/Shop/Badge"), "1");
  EnterRich();
  EXPECT_EQ(NotificationTagManager::GetValue(NotificationTag::FreeShopItem), 0);
  Watch("Daily/c_cardboard/Claim");
  Collect();
  EXPECT_EQ(TextOf("Daily/c_cardboard/Buy"), "Claimed");

  std::string cards = "Daily/" + Storefront().dailyItems->item[1]->id.Str();
  for (const std::string& cell : std::vector<std::string>{cards, "Chests/c_steel", "Boosters/b_key_doubler",
                                                          "Boosters/b_premium_battle_pass", "Content/Coins/CO"}) {
    SCOPED_TRACE(cell);
    Buy(cell);
    Collect();
    ExpectShopAndTruth();
  }
  EXPECT_EQ(TextOf(cards + "/Buy"), "Purchased");
  EXPECT_EQ(TextOf("b_premium_battle_pass/Buy"), "Purchased");

  int gems = Inventory().Gems;
  Watch("Gems/GE/Watch");
  Collect();
  EXPECT_EQ(Inventory().Gems, gems + 10);
  Watch("Gems/GE/Watch");
  EXPECT_TRUE(UIPopup::Notification()->IsOpen());
  ExpectShopAndTruth();
}

TEST_F(ShopTest, EachKindOfPackSellsOnce) {
  List<Text> unlocked;
  GameEvents::OnHeroUnlocked->Add([&](const Text& id) { unlocked.Add(id); });
  EnterRich();
  EXPECT_EQ(Cells("Shop/Content", 4), (std::vector<Text>{"GenericPack", "GridPack", "HorizontalPack", "Daily"}));
  EXPECT_EQ(TextOf("HorizontalPack/Before"), "<sprite name=gem>200");
  SetLanguage("ar");
  EXPECT_EQ(TextOf("HorizontalPack/Sticker"), "%76+");  // it is read from the right
  SetLanguage("en");
  for (std::string pack : {"GenericPack", "GridPack", "HorizontalPack"}) {
    SCOPED_TRACE(pack);
    Buy(pack);
    Collect();
    ExpectShopAndTruth();
    EXPECT_EQ(TextOf(pack + "/Buy"), "Purchased");
    EXPECT_FALSE(Find(pack + "/Sticker"));
    EXPECT_NE(Cells("Shop/Content", 3).front(), "GenericPack") << "what can still be bought comes first";
  }
  EXPECT_EQ(unlocked, List<Text>{Pack("generic").items.First()->id});
}

TEST_F(ShopTest, BoughtChestsOpenASecondApartAndOnceThoughTheInventoryComesBetween) {
  std::vector<double> opened;
  GameEvents::OnChestOpened->Add([&](const Text&, const auto*) { opened.push_back(Clock::Now()); });
  EnterRich();
  // The packs are shared pointers, so the edit reaches both the client's offer and what the
  // backend hands out. If the two differed, the backend would not sell the pack.
  for (const auto& packs : {Storefront().specialPacks, Backend().users.Find(LocalPlayerInfo::PlayerID())->packs})
    for (const auto& pack : packs) pack->item->items = {Shared<TheoreticalItem>::Make("c_cardboard", 2)};
  Restock();
  double bought = Clock::Now();
  Buy("HorizontalPack");
  Await([&] { return !opened.empty(); });
  // An inventory update that brings nothing new, in the middle of the first opening, must not open
  // a chest again.
  Give({});
  OpenUpToBonus();
  Tap("ChestBonus/Buy");
  TapUntil([&] { return bool(Find("RewardSummary/Bonus")); });
  TapUntil([&] { return bool(Find("MenuBoxScene/TapHint")); });
  OpenUpToBonus();
  Watch("ChestBonus/Watch");
  Await([&] { return bool(Find("ChestBonus/Continue")); });
  Collect();
  ASSERT_EQ(opened.size(), 2u);
  EXPECT_GT(opened[1], bought + 1);
  ExpectShopAndTruth();
}

TEST_F(ShopTest, WhatHeGetsElsewhereIsNotSoldAgain) {
  EnterRich();
  auto daily = Storefront().dailyItems->item;
  for (const char* kind : {"skin", "emote"}) {
    Text id = (*daily.Find([&](const auto& item) { return item->itemClass == kind; }))->id;
    Give({{id, 1}});
    Run(0.2);
    EXPECT_EQ(TextOf("Daily/" + id.Str() + "/Buy"), "Purchased");
  }
  for (Text layout : {"generic", "grid_2"}) {
    auto owned = Pack(layout).items;
    Give({{owned.First()->id, 1}});
    Await([&] { return Pack(layout).items.First()->id != owned.First()->id; });
    Run(0.2);
    EXPECT_TRUE(Find(layout == "generic" ? "GenericPack" : "GridPack")) << "there is another one";
  }
  ExpectShopAndTruth();
}

TEST_F(ShopTest, AQuestionBuysWhatItAskedOrCloses) {
  EnterRich();
  int64_t midnight = Storefront().dailyItems->validUntil;
  // Times are in milliseconds, so the day ends in two seconds. After the 0.5 and 4 seconds below,
  // the question is about goods that are gone, and it has to close without taking coins.
  Clock::SetUtc(midnight - 2'000);
  std::string cards = "Daily/" + Storefront().dailyItems->item[1]->id.Str();
  ScrollTo(cards);
  int coins = Inventory().Coins;
  Tap(cards + "/Buy");
  Run(0.5);
  EXPECT_TRUE(Find("Purchase/Window"));
  Run(4);
  EXPECT_FALSE(Find("Purchase/Window")) << "the day's goods have changed behind it";
  EXPECT_EQ(Inventory().Coins, coins);

  // The same goods in a new storefront leave it open.
  ScrollTo("Chests/c_wooden");
  Tap("Chests/c_wooden/Buy");
  Restock();
  Run(0.5);
  TapText("Buy");
  Collect();
  ExpectShopAndTruth();
}

using ShopShelvesTest = ShopTest;

TEST_F(ShopShelvesTest, WhoCannotPayIsLedToTheShelfThatHelps) {
  Tap("Home/Shop");
  Run(0.5);
  // The starting 100 coins and 30 gems pay for neither. The chest costs gems and the pack coins,
  // so each leads to the shelf that sells what is lacking.
  for (auto [cell, shelf] : {std::pair("Chests/c_golden", "Content/Gems"), {"GridPack", "Content/Coins"}}) {
    Buy(cell);
    TapText("Go to shop");
    Run(0.6);
    EXPECT_TRUE(IsInView(*Find(shelf))) << shelf;
  }
  for (std::string shelf : {"Daily", "Chests", "Gems"}) {
    Tap("To" + shelf);
    Run(0.4);
    EXPECT_TRUE(IsInView(*Find("Content/" + shelf))) << shelf;
  }
  EXPECT_EQ(Inventory().Coins, 100);
}

TEST_F(ShopShelvesTest, CellsFollowTheStorefront) {
  Tap("Home/Shop");
  Ref<UiRect> heroPack = Find("GenericPack");
  Storefront().coins->item.RemoveAt(0);
  Storefront().gems->item.Clear();
  Storefront().specialPacks.RemoveIf([](const auto& pack) { return pack->item->layoutId == "grid_2"; });
  // With these flags the cell drops the former price, the sticker and the trial, and its button
  // just says Buy.
  Pack("generic").flags = StorePackFlags(2048 | 4096 | 8192 | 65536);
  Restock();
  Session().User->Data.RaiseOnUpdated();
  EXPECT_EQ(Cells("Content/Coins", 9).size(), 3u);  // with the heading
  EXPECT_EQ(TextOf("Content/Coins/CO/Amount"), "1,000");
  // The same element as before: an update refills a cell instead of replacing it.
  EXPECT_EQ(Find("GenericPack"), heroPack);
  EXPECT_EQ(TextOf("GenericPack/Buy"), "Buy");
  for (const char* gone : {"Content/Gems", "GridPack", "GenericPack/Before", "GenericPack/Sticker", "GenericPack/Try"})
    EXPECT_FALSE(Find(gone)) << gone;

  Storefront()
      .specialPacks.Add(Shared<TemporaryContainer<Shared<SpecialStorefrontPack>>>::Make(Fresh, 0))
      ->item->layoutId = "round";
  ExpectLine("Unable to find special pack prefab with layout: round");
  Restock();
}

TEST_F(ShopShelvesTest, OnlyAShelfThatHasRunOutIsFetchedAnew) {
  auto& container = Session().User->ShopStorefront;
  uint32_t before = container.UpdateCount;
  // A pack long past its end is no reason to fetch, and neither is a shelf that ended 999
  // milliseconds ago. Only the check after Give leads to a fetch, and to exactly one.
  Storefront().specialPacks.First()->validUntil = 1;
  Storefront().chests->validUntil = TesselTime::ServerUtc() - 999;
  Shop().ObsoleteCheck();
  Give({});
  EXPECT_EQ(container.UpdateCount, before);
  Shop().ObsoleteCheck();
  Await([&] { return container.UpdateCount == before + 1; });
}

TEST_F(ShopShelvesTest, AfterMidnightItSellsTheNewDaysGoods) {
  Tap("Home/Shop");
  int64_t midnight = Storefront().dailyItems->validUntil;
  Clock::SetUtc(midnight - 2'000);
  // 0.8 seconds are left, which the timer rounds up to a minute.
  Run(1.2);
  EXPECT_EQ(TextOf("Content/Daily/Heading/Timer"), "1m") << "its last minute has a name, too";
  Run(2.8);
  // Two seconds after midnight (1.2 + 2.8 - 2) the new storefront is there and is valid for
  // exactly one day more.
  EXPECT_EQ(Storefront().dailyItems->validUntil, midnight + tessel::kDay);
  EXPECT_EQ(NotificationTagManager::GetValue(NotificationTag::FreeShopItem), 1) << "there is another free chest";
  std::string cards = "Daily/" + Storefront().dailyItems->item[1]->id.Str();
  Give({{"CO", 500}});
  ScrollTo(cards);
  Tap(cards + "/Buy");
  Run(0.4);
  EXPECT_TRUE(Find("Purchase/Goods/Item"));
  Save("shop-question");
  TapText("Buy");
  Await([&] { return IsPresenting(); });
}

TEST_F(ShopShelvesTest, APackIsGoneWhenItsTimeIsUp) {
  auto isOffered = [&](int64_t seconds) {
    // Moves the end of each pack in the client's storefront. One second is over within the 2.5
    // seconds of Run, sixty are not.
    for (const auto& pack : Storefront().specialPacks) pack->validUntil = TesselTime::ServerUtc() + seconds * 1'000;
    Restock();
    Run(2.5);
    Session().User->Data.RaiseOnUpdated();
    return bool(Find("GenericPack"));
  };
  Tap("Home/Shop");
  EXPECT_FALSE(isOffered(1));
  EXPECT_TRUE(isOffered(60));
}

TEST_F(ShopShelvesTest, ACoolDownEndsBelowSixSeconds) {
  const StorefrontItem& item = *Storefront().dailyItems->item[1];
  Tap("Home/Shop");
  for (int left : {6000, 5999}) {
    // The purchase is dated so that exactly left milliseconds of the item's cooldown remain. At
    // 6000 it still counts as purchased, at 5999 it can be bought again. No frame runs in between
    // that could shift the border.
    Session().User->Data.Value->latestPurchases = {Shared<PurchaseRecord>::Make(
        PurchaseRecord{.storeId = item.storeId, .utc = TesselTime::ServerUtc() - item.cooldown + left})};
    Session().User->Data.RaiseOnUpdated();
    EXPECT_EQ(TextOf("Daily/" + item.id.Str() + "/Buy") == "Purchased", left == 6000);
  }
}

TEST_F(ShopShelvesTest, TheButtonOfTheShelfInViewIsMarked) {
  Tap("Home/Shop");
  Run(0.5);
  const std::string jumps[] = {"ToCoins", "ToDaily", "ToGems", "ToChests"};
  for (const std::string& tapped : jumps) {
    Tap("Jumps/" + tapped);
    Run(1.5);
    for (const std::string& jump : jumps) EXPECT_EQ(bool(Find(jump + "/Mark")), jump == tapped) << tapped << jump;
  }
  Save("shop-marked");
}

TEST_F(ShopShelvesTest, AShelfOfPacksShowsThoseThatItHasCellsFor) {
  auto& shelf = *NewObject("Packs", Shop().scollRect->content->GetObject())->AddComponent<StoreSpecialShelfHandler>();
  // There is one cell, for grid_2, while the list holds other packs too; those are passed over. A
  // list with nothing that fits the cell switches the shelf off.
  shelf.visualizers = {Shop().CreateVisualizer("grid_2", shelf.GetTransform())};
  List<Shared<SpecialStorefrontPack>> packs;
  for (const auto& pack : Storefront().specialPacks) packs.Add(pack->item);
  shelf.UpdateShelf("SPECIAL_PACK", packs, 0);
  EXPECT_TRUE(shelf.visualizers.First()->Shows(Pack("grid_2").storeId));
  packs = {Shared<SpecialStorefrontPack>::Make()};
  shelf.UpdateShelf("SPECIAL_PACK", packs, 0);
  EXPECT_FALSE(shelf.GetObject()->IsActive());
}

using ShopExtrasTest = ShopTest;

TEST_F(ShopExtrasTest, TheFreeItemNeedsNoAdvertisementWhereTheSettingsSaySo) {
  Title::Settings->Ads.Value->watchAdForFreeItemsInShop = false;
  // The setting is changed first and the menu loaded afterwards, so that the shop is built with
  // it.
  ComeBackToMenu();
  EXPECT_EQ(TextOf("Home/Shop/Badge"), "1");
  Tap("Home/Shop");
  Run(0.6);
  EXPECT_EQ(TextOf("Daily/c_cardboard/Buy"), "FREE");
  Tap("Daily/c_cardboard/Buy");
  Await([&] { return IsPresenting(); });
}

TEST_F(ShopExtrasTest, APackForAdvertisementsCountsItsViews) {
  // For advertisements the price is the number of views: after the first the button says 1/2, and
  // the second brings the pack. The backend's packs are changed as well so that both sides agree.
  for (const auto& packs : {Storefront().specialPacks, Backend().users.Find(LocalPlayerInfo::PlayerID())->packs})
    for (const auto& pack : packs) pack->item->storeCurrency = StoreCurrency::AD, pack->item->price = 2;
  Restock();
  Tap("Home/Shop");
  Run(0.6);
  Watch("HorizontalPack/Watch");
  Await([&] { return TextOf("HorizontalPack/Watch") == "1/2"; });
  Watch("HorizontalPack/Watch");
  Await([&] { return IsPresenting(); });
}

TEST_F(ShopExtrasTest, PacksExplainThemselvesAndTheirHeroCanBeTried) {
  Tap("Home/Shop");
  Run(0.6);
  EXPECT_FALSE(Find("HorizontalPack/Info"));
  ScrollTo("GenericPack");
  Tap("GridPack/Info");
  EXPECT_EQ(UISlideshowPopUp::Main()->Slides.Count(), 1);
  Run(0.3);
  Back();
  Run(0.3);
  Text hero = Pack("generic").items.First()->id;
  Tap("GenericPack/Info");
  Run(0.3);
  TapText("Try");
  EXPECT_EQ(*PracticeRoomManager::SelectedHero, hero);
  Await([&] { return Find("Screen/Exit") && !UILoadingWindow::Inst()->IsVisible(); });
  Run(1);
  Tap("Screen/Exit");
  Await([&] { return CurrentScreen() == "Shop"; });
}

TEST_F(ShopShelvesTest, DISABLED_Pictures) {
  Give({{"GE", 2000}});
  for (std::string language : {"en", "ar", "de"}) {
    SetLanguage(language);
    SaveShapes("shop-home-" + language);
    Tap("Home/Shop");
    Run(0.6);
    for (std::string part : {"GenericPack", "Daily", "Chests", "Boosters", "Coins"}) {
      ScrollTo("Shop/Content/" + part);
      SaveShapes("shop-" + part + "-" + language);
    }
    for (std::string pack : {"GenericPack", "GridPack"}) {
      ScrollTo(pack);
      Tap(pack + "/Info");
      Save("shop-info-" + pack + "-" + language);
      Back();
      Run(0.3);
    }
    if (language == "en")
      for (const char* cell : {"GenericPack", "b_premium_battle_pass"}) Buy(cell), Collect();
    Back();
  }
}

// ---- When the backend doesn't answer as it should

struct ShopTroubleTest : ShopTest {
  // Late: the answer takes 11 seconds. Refused: an error comes instead. Lost: the backend does the
  // work but its answer doesn't arrive.
  enum Trouble { Late, Refused, Lost };

  // Runs work once, although the listener stays registered. The work sits behind a shared pointer
  // because the lambda can't change its own captures, and it is emptied before it is called, so it
  // may itself call After or Cause again.
  template <class TRequest>
  void After(std::function<void()> work) {  // the next such request has reached the backend
    Backend().server.Messages.AddListener(
        ClassOf<TRequest>(), &Backend(),
        [due = std::make_shared<decltype(work)>(work)](int, const tessel::AnyMessage&) {
          if (*due) std::exchange(*due, {})();
        });
  }
  // From now until such a request has met it.
  template <class TRequest>
  void Cause(Trouble trouble) {
    // Just one of the three is set, and it is in force for other requests too until one of type
    // TRequest has arrived. So call this right before the action that sends it.
    Backend().trouble = {.delay = trouble == Late ? 11.0 : 0, .refused = trouble == Refused, .lost = trouble == Lost};
    if (trouble == Refused) ExpectLine("] Error");
    After<TRequest>([this] { Backend().trouble = {}; });
  }
  void Dismiss(std::string_view complaint) {
    Await([&] { return Shows(complaint); });
    Run(0.3);
    TapText("Ok");
  }
};

using PackTroubleTest = ShopTroubleTest;

TEST_F(PackTroubleTest, ARefusalGivesThePriceBackAndALateAnswerStillBringsThePresent) {
  EnterRich();
  int gems = Inventory().Gems;
  Cause<tessel::PurchaseItemRequest>(Refused);
  Buy("GenericPack");
  Dismiss("#error_busy");
  ExpectShopAndTruth();
  EXPECT_EQ(Inventory().Gems, gems);

  Cause<tessel::PurchaseItemRequest>(Late);
  Buy("GenericPack");
  Run(0.4);
  EXPECT_EQ(CurrentScreen(), "Processing");
  // The price is taken off before the answer is there, which is why a refusal, as above, has to
  // give it back.
  EXPECT_EQ(Inventory().Gems, gems - int(Pack("generic").price));
  Collect();
  ExpectShopAndTruth();
  EXPECT_TRUE(Inventory().Heroes.Find(Pack("generic").items.First()->id)->IsUnlocked());
}

TEST_F(PackTroubleTest, WhatWasDrawnAnewBeforeTheRequestCameIsNotSoldForIt) {
  EnterRich();
  int gems = Inventory().Gems;
  // Only the backend's pack changes, so the client still offers the old goods. The first Buy then
  // costs no gems and only brings the new goods into the cell; the second one gets them.
  Backend().Transact("another pack", [&] {
    for (const auto& pack : Backend().users.Find(LocalPlayerInfo::PlayerID())->packs)
      if (pack->item->layoutId == "generic") pack->item->items = {Shared<TheoreticalItem>::Make("card_panda", 50)};
    return true;
  });
  Buy("GenericPack");
  Await([&] { return Pack("generic").items.First()->id == "card_panda"; });
  EXPECT_EQ(Inventory().Gems, gems);
  Run(0.3);
  Buy("GenericPack");
  Collect();
  ExpectShopAndTruth();
}

TEST_F(PackTroubleTest, WhatALostAnswerHeldIsPresentedAfterTheNextLogIn) {
  EnterRich();
  Cause<tessel::PurchaseItemRequest>(Lost);
  Buy("GenericPack");
  Collect();
  ExpectShopAndTruth();
  EXPECT_EQ(TextOf("GenericPack/Buy"), "Purchased");
}

using ChestTroubleTest = ShopTroubleTest;

TEST_F(ChestTroubleTest, ItOpensLateOrAtTheSecondTryOrAfterTheNextLogIn) {
  EnterRich();
  Trouble next;
  GameEvents::OnItemPurchased->Add([&](const auto*) {  // its report comes before the chest
    // Two listeners in a row: the trouble begins only once the purchase's report has passed, or
    // the report would meet it instead of the chest. next is read at that moment, so buyWith has
    // to set it before buying.
    After<tessel::LogUserEventRequest>([&] { Cause<tessel::OpenChestRequest>(next); });
  });
  auto buyWith = [&](Trouble trouble) {
    next = trouble;
    Buy("Chests/c_cardboard");
  };
  buyWith(Late);
  Collect();
  ExpectShopAndTruth();

  buyWith(Refused);
  Dismiss("#error_busy");
  ExpectShopAndTruth();
  EXPECT_EQ(Inventory().GetItemAmount("c_cardboard", ""), 1);
  Collect();
  ExpectShopAndTruth();  // where it has opened by itself

  buyWith(Lost);
  Collect();
  ExpectShopAndTruth();
}

using BonusTroubleTest = ShopTroubleTest;

TEST_F(BonusTroubleTest, ItCountsOnceWhenItsAnswerIsLateOrLost) {
  for (Trouble trouble : {Late, Lost}) {
    // Each round adds its own gems and chest; a bonus or a price booked twice would show in the
    // balances.
    Give({{"GE", 50}, {"c_cardboard", 1}});
    OpenUpToBonus();
    Cause<tessel::ClaimBonusRequest>(trouble);
    Tap("ChestBonus/Buy");
    Collect();
    ExpectTrueBalances();
    EXPECT_EQ(CurrentScreen(), "Home");
  }
}

using PresentTroubleTest = ShopTroubleTest;

TEST_F(PresentTroubleTest, AHeroForGemsIsUnlockedOnceWhateverTheAnswer) {
  List<Text> unlocked;
  GameEvents::OnHeroUnlocked->Add([&](const Text& id) { unlocked.Add(id); });
  Give({{"GE", 1000}});
  // The refusal leaves h_panda locked, so the second round can buy the same hero; the lost answer
  // needs another one.
  for (auto [trouble, hero] : {std::pair(Refused, "h_panda"), {Late, "h_panda"}, {Lost, "h_penguin"}}) {
    MenuManager::Inst()->heroDescription->Show(hero);
    Run(1);
    Cause<tessel::UnlockHeroRequest>(trouble);
    MenuManager::Inst()->heroDescription->upgradeButton->DoPurchaseConfirmed();
    trouble == Refused ? Dismiss("#error_busy") : Collect();
    ExpectTrueBalances();
    EXPECT_EQ(Inventory().Heroes.Find(hero)->IsUnlocked(), trouble != Refused);
    EXPECT_EQ(CurrentScreen(), "Hero");
  }
  EXPECT_EQ(unlocked, (List<Text>{"h_panda", "h_penguin"}));
}

using LeavingTheShopTest = ShopTroubleTest;

TEST_F(LeavingTheShopTest, NothingIsLostWithTheMenu) {
  EnterRich();
  std::pair<const char*, const char*> moments[] = {{"GenericPack", "PresentBoxScene/TapHint"},
                                                   {"Chests/c_wooden", "MenuBoxScene/TapHint"}};
  for (auto [cell, hint] : moments) {
    Buy(cell);
    Await([&] { return IsPresenting(); });
    Run(0.5);
    if (Find("Reward/Remaining")) Touch();
    Await([&] { return bool(Find(hint)); });
    // Leaves while the box still waits for its tap. What was bought must be owned all the same,
    // and the new menu's camera must be on.
    ComeBackToMenu();
    ExpectTrueBalances();
    EXPECT_TRUE(MenuManager::Inst()->menuCamera->IsEnabled());
    Tap("Home/Shop");
    Run(0.6);
  }
  // Here the menu goes before the answer has come, so the present has to appear in the new one.
  Cause<tessel::PurchaseItemRequest>(Late);
  Buy("HorizontalPack");
  ComeBackToMenu();
  Collect();
  ExpectShopAndTruth();
}

}  // namespace
}  // namespace game
