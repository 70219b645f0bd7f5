/*
 * Drives the price and advertisement buttons by taps in a running scene against the local backend,
 * then checks what the purse, the labels and the backend hold. A callback receives a held price:
 * the amount is already off the balance, and it comes back if nobody spends it or the request
 * carrying it fails. Watched advertisements are handed over in the same form, so a view can stay
 * owed and be claimed later. The fixtures build on each other, and each constructor leaves the
 * page ready for the next.
 */
#include "backend/client/TesselClient.h"
#include "backend/client/modules/AdViews.h"
#include "backend/client/modules/Payments.h"
#include "backend/client/modules/UserInventory.h"
#include "backend/local/LocalBackend.h"
#include "engine/input/Input.h"
#include "engine/storage/Preferences.h"
#include "foundation/prefs/PlayerPrefsExtension.h"
#include "foundation/time/TaskMaster.h"
#include "menu/shared/WidgetsScene.h"
#include "menu/shared/purchase/UIPurchaseButton.h"
#include "menu/shared/purchase/UIWatchAdButton.h"
#include "models/TitleSettings.h"
#include "models/UserDataModel.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselAuth.h"
#include "online/data/Title.h"
#include "services/LocalAds.h"
#include "support/Words.h"
#include "telemetry/ads/AdManager.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

struct PurchaseTest : WidgetsScene {
  PurchaseTest() : WidgetsScene("Prices") {}
  int bought = 0;
  Callback<tessel::HeldPrice> buy = [this](const tessel::HeldPrice&) { ++bought; };
  Callback<tessel::HeldPrice> spend = [this](const tessel::HeldPrice& price) { ++bought, Inventory().Spend(price); };
};

TEST_F(PurchaseTest, AsksThenTakesThePriceThenBuys) {
  Inventory().SetCurrencyLocally(Currency::GE, 10);
  int gemsAtCallback = 0;
  auto& button = The<UIPurchaseButton>("Cheap").SetCurrency(Currency::GE).SetCallback([&](const tessel::HeldPrice&) {
    gemsAtCallback = Inventory().Gems;
  });
  // Halves round to the even number: 2.5 takes 2 of the 10 gems and leaves 8, 3.5 takes 4 and
  // leaves 6. The callback sees the reduced balance, and because it keeps nothing, the gems are
  // back at 10 when the round ends.
  for (auto [price, left] : {std::pair(2.5f, 8), {3.5f, 6}}) {
    button.SetPrice(price);
    Tap("Cheap");
    Back();
    Tap("Cheap");
    TapText("Buy");
    EXPECT_EQ(gemsAtCallback, left);
    EXPECT_EQ(Inventory().Gems, 10) << "nobody was asked for anything";
  }
  button.SetPrice(1500).SetCallback(buy);
  EXPECT_EQ(TextOf("Cheap"), "<sprite name=gem>1,500");
  Tap("Cheap");
  TapText("Buy");
  EXPECT_TRUE(Shows("#OutOfGems"));
  TapText("OK");
  // A free item is bought without a question, and greying it without a reason doesn't stop the
  // tap. That is the one purchase counted below, since the attempt at 1,500 with 10 gems ended at
  // the message.
  button.SetPrice(0).SetClickable(false);  // only grey
  EXPECT_EQ(TextOf("Cheap"), "FREE");
  Tap("Cheap");
  EXPECT_EQ(bought, 1);
  button.SetClickable(false, "#OutOfCards");
  Tap("Cheap");
  EXPECT_TRUE(Shows("#OutOfCards"));
  The<UIPurchaseButton>("AtOnce").SetCallback(buy);
  EXPECT_TRUE(The<Image>("AtOnce").material);
  Tap("AtOnce");
  EXPECT_TRUE(Shows("#OutOfCurrency"));
  EXPECT_EQ(bought, 1);
  EXPECT_EQ(Inventory().Gems, 10);
}

TEST_F(PurchaseTest, ADoubleTapLeavesTheQuestionOpenAndCoinsThatComeMeanwhileCount) {
  Inventory().SetCurrencyLocally(Currency::GE, 10);
  The<UIPurchaseButton>("Cheap").SetCurrency(Currency::GE).SetPrice(50).SetCallback(buy);
  Vector2 price(Find("Cheap")->Position());
  // The second tap comes 0.15 seconds after the first, at the spot where the button was, and must
  // not count as a tap beside the window that has just opened.
  for (int tap = 0; tap < 2; ++tap) {
    Input::Press(1, price);
    Run(0.05);
    Input::Release(1);
    Run(0.1);
  }
  Run(0.5);
  EXPECT_TRUE(Find("Purchase/Window"));
  // The price of 50 is weighed against the balance when Buy is tapped, not when the window opened:
  // 10 gems then, 60 now.
  Inventory().SetCurrencyLocally(Currency::GE, 60);
  Frame();
  TapText("Buy");
  EXPECT_EQ(bought, 1);

  Tap("Cheap");
  Run(0.5);
  Input::Press(1, Vector2(20, 20));
  Run(0.05);
  Input::Release(1);
  Run(0.3);
  EXPECT_FALSE(Find("Purchase/Window")) << "a later tap beside it closes it";
}

TEST_F(MenuTest, WhoCannotPayIsLedToTheShop) {
  Enter();
  auto button = Clone(Resources::Load<UIPurchaseButton>("Prefabs/Menu/Shared/PriceButton"), Find("Home").Get());
  button->SetCurrency(Currency::CO).SetPrice(99'000).SetCallback([](const tessel::HeldPrice&) { FAIL(); });
  Tap("Home/Buy");
  TapText("Buy");
  TapText("Go to shop");
  EXPECT_EQ(CurrentScreen(), "Shop");
  Back();
  EXPECT_EQ(CurrentScreen(), "Home");
}

TEST_F(PurchaseTest, AFailedRequestGivesThePriceBack) {
  int coins = Inventory().Coins, failures = 0;
  auto& button = The<UIPurchaseButton>("Cheap").SetPrice(float(coins));
  ASSERT_GT(coins, 0);
  button.SetCallback([&](const tessel::HeldPrice& price) {
    // Copying price into the delayed task keeps the hold alive after the callback returns; a
    // reference would point at an argument that may be gone three frames later.
    auto ask = [&, price] {
      Session().Client->Inventory->UnlockHero.Execute(
          {.heroId = "h_dragon"}, {}, [&](const tessel::ErrorResponse&) { ++failures; }, price);
    };
    TaskMaster::AddFrameDelayed(ask, 3);  // as one that shows something first
  });
  for (bool isLost : {false, true}) {
    ExpectLine("Error");
    Backend().trouble.lost = isLost;
    button.DoPurchaseConfirmed();
    for (int frame = 0; frame < 4; ++frame, Frame()) EXPECT_EQ(Inventory().Coins, 0);
    if (isLost) Await([&] { return Session().Auth->State.Value != TesselAuth::AuthState::Authenticated; });
    Backend().trouble.lost = 0;
    Await([&] { return failures == 1 + isLost && Inventory().Coins == coins; });
  }
}

struct WatchAdTest : PurchaseTest {
  WatchAdTest() {
    // The new length applies to advertisements loaded from here on, so the one already waiting is
    // used up first. Watch then runs 0.8 seconds, enough for 0.6 to play out.
    ads.usual.seconds = 0.6;
    Watch("Watch");  // the one that was loaded already
  }
  void AwaitAd() {
    Await([] { return AdManager::Inst()->Service->Rewarded().IsAvailable.Value(); });
  }
  void Watch(const char* button) {
    AwaitAd();
    Tap(button);
    Run(0.8);
  }
  services::LocalAds& ads = *services::LocalAds::Current;
};

TEST_F(WatchAdTest, ViewsAreKeptUntilTheyPay) {
  auto& button = The<UIWatchAdButton>("WatchThree").SetCallback(spend).SetPlacementKey("7");
  Watch("WatchThree");
  Watch("WatchThree");
  EXPECT_EQ(TextOf("WatchThree"), "2/3");
  // The fallback is "2" as well, so this fails both when nothing was stored and when the count
  // stands there as plain text.
  EXPECT_NE(Preferences::GetText("pl_7", "2"), "2");
  // Kept views expire after 72 hours, which is 259,200,000 milliseconds, give or take two seconds
  // for the test's own running time.
  EXPECT_NEAR(double(PlayerPrefsExtension::TTL.Value()["pl_7"] - Time::UtcNow()), 72 * 3'600'000.0, 2000);
  EXPECT_EQ(button.SetPlacementKey("8").Watched(), 0);
  button.SetPlacementKey("7");

  // Closed early it counts for nothing, and until then no touch gets past it.
  AwaitAd();
  Tap("WatchThree");
  EXPECT_EQ(TextOf("Countdown"), "1");
  Input::Press(1, Vector2(Find("ToItems")->Position()));
  Input::Release(1);
  Frame();
  Tap("Advertisement/Close");
  Run(1);
  EXPECT_FALSE(Find("Advertisement"));
  EXPECT_EQ(TextOf("WatchThree"), "2/3");

  Watch("WatchThree");
  EXPECT_EQ(bought, 1);
  EXPECT_EQ(TextOf("WatchThree"), "0/3");
  EXPECT_FALSE(Preferences::Has("pl_7"));
}

struct OwedViewTest : WatchAdTest {
  OwedViewTest() {
    GameEvents::OnRewardedAdImpression->Clear();  // its report would meet the trouble that is meant for the claim
    SpendTokens();
    SetUpButton();
  }
  void SetUpButton() {
    The<UIWatchAdButton>("Watch").SetCallback([this](const tessel::HeldPrice& views) {
      Session().Client->Inventory->RefillKeyTokens.Execute({}, {}, {}, views);
    });
  }
  tessel::LocalUser& Player() { return *Backend().users.Find(LocalPlayerInfo::PlayerID()); }
  int& Tokens() { return Player().data->playerInfo->keyTokens; }
  void SpendTokens() {
    Backend().Transact("no tokens", [&] { return Player().nextRefillUtc = Tokens() = 0, true; });
  }
  // The button reads "Claim" while a finished view hasn't been paid out. The tap sends the request
  // again with that view, and the label returns to its ordinary wording once it is settled.
  void Claim() {
    EXPECT_EQ(TextOf("Watch"), "Claim");
    EXPECT_EQ(Tokens(), 0);
    ads.usual.fills = false;  // it needs none
    Tap("Watch");
    Await([&] { return Tokens() == 50; });
    Await([&] { return TextOf("Watch") == Words("#watch_ad"); });
  }
};

TEST_F(OwedViewTest, AnotherSceneLeavesIt) {
  AwaitAd();
  Tap("Watch");
  Scenes::Load("MenuWidgets");
  Run(1);
  Tap("ToPrices");
  // The reloaded page has a fresh button without this callback, so the owed view has nothing to
  // pay for until it is set again.
  SetUpButton();
  Claim();
}

TEST_F(OwedViewTest, ARefusalLeavesIt) {
  AwaitAd();
  RefuseNextRequest();
  Tap("Watch");
  Await([] { return UIPopup::Main()->IsOpen(); });
  Run(0.3);
  TapText("Ok");
  Claim();
}

TEST_F(OwedViewTest, ALostOrLateAnswerPaysOnce) {
  for (bool isLost : {true, false}) {
    SCOPED_TRACE(isLost ? "lost" : "late");
    SpendTokens();
    AwaitAd();
    Backend().trouble = {.delay = isLost ? 0.0 : 17, .lost = isLost};
    Tap("Watch");
    // Waits until the backend has paid before lifting the trouble, so what is lost or late is the
    // answer. Whatever the client does next must leave the tokens at 50 and no view owed.
    Await([&] { return Tokens() > 0; });
    Backend().trouble = {};
    Await([&] { return !Session().Client->Payments->AreUnderWay(); });
    Run(1);
    EXPECT_EQ(Tokens(), 50);
    EXPECT_EQ(TextOf("Watch"), "Watch");
    EXPECT_EQ(The<UIWatchAdButton>("Watch").Watched(), 0);
  }
}

TEST_F(WatchAdTest, ComesBackWhateverTheLanguage) {
  ads.usual.fills = false;
  Watch("Watch");
  Tap("Watch");
  EXPECT_TRUE(Shows("#NoAdToShow"));
  EXPECT_TRUE(Find("Watch/Loading"));
  SetLanguage("de");
  ads.usual.fills = true;
  AwaitAd();
  EXPECT_TRUE(The<UIWatchAdButton>("Watch").IsClickable());
  EXPECT_FALSE(Find("Watch/Loading"));
}

TEST_F(WatchAdTest, CountsDownToTheNextToken) {
  Title::Settings->Ads.Value->rewardedAdLimitPer20Min = 2;
  // The limit is 2 in 20 minutes, or 1,200,000 milliseconds, so a token used 1,195,000 ago frees
  // up in 5 seconds. Watch uses the second token and takes about 0.8 seconds, which leaves 0:04 or
  // 0:05 on the label.
  Inventory().ConsumedAdTokens.UpdateValue({TesselTime::ServerUtc() - 1'195'000});
  Watch("Watch");
  EXPECT_TRUE(TextOf("Watch/Limit") == "0:04" || TextOf("Watch/Limit") == "0:05");
  Tap("Watch");
  EXPECT_TRUE(Shows("#AdLimitReached"));
  Run(5.5);
  EXPECT_FALSE(Find("Watch/Limit"));
  EXPECT_TRUE(The<UIWatchAdButton>("Watch").IsClickable());
}

TEST_F(PurchaseTest, ABonusRunsOutUnlessHeActs) {
  // This is a reference into the live settings, so the later -1 reaches the scene as well; with
  // that value there is no countdown.
  float& seconds = Title::Settings->Ads.Value->claimBonusRewardTimer = 1;
  for (int round = 0; round < 2; ++round) {
    Tap("ToBonus");
    Run(0.6);
    EXPECT_TRUE(Find("Bonus/Bar"));
    Run(0.4);
    EXPECT_FALSE(Find("Bonus"));
  }
  Tap("ToBonus");
  Tap("Stay");
  Run(2);
  EXPECT_TRUE(Find("Bonus") && !Find("Bonus/Bar"));
  The<UIElementBase>("Bonus").Hide();
  seconds = -1;
  Tap("ToBonus");
  Run(2);
  EXPECT_TRUE(Find("Bonus") && !Find("Bonus/Bar"));
}

// ---- For the eye

struct WidgetPictures : WidgetsScene {
  WidgetPictures() : WidgetsScene("Items", true) {}
};

TEST_F(WidgetPictures, DISABLED_All) {
  services::LocalAds::Current->usual.seconds = 0.8;
  for (Text language : {"en", "ar"}) {
    SetLanguage(language);
    Scenes::Load("MenuWidgets");
    Run(2);
    auto save = [&](const char* name) { Save(("shared-" + language + "-" + name).View()); };
    save("items");
    Tap("ToPrices");
    Tap("ToBonus");
    Run(2);
    save("prices");
    Tap("Dear");
    save("purchase");
    Back();
    Tap("Slides");
    save("slide-1");
    Tap("Next");
    save("slide-2");
    Tap("Next");
    Back();
    Tap("Buttons/Film");
    save("video");
    Back();
    Tap("Watch");
    save("ad");
    Run(0.5);
    Title::Settings->Ads.Value->rewardedAdLimitPer20Min = 1;
    // The limit was changed without touching the tokens, so their listeners have to be told before
    // the picture is taken. It goes up to 40 afterwards so that the next language isn't held up.
    Inventory().ConsumedAdTokens.RaiseOnUpdated();
    save("limit");
    Title::Settings->Ads.Value->rewardedAdLimitPer20Min = 40;
    Tap("ToLists");
    Tap("Modes");
    Drag("Players", {0, -420});
    save("modes");
    Tap("ToLists");
    Tap("Arenas");
    save("arenas");
  }
  AdManager::Inst()->Service->OpenDebugTool();
  Save("shared-inspector");
}

}  // namespace
}  // namespace game
