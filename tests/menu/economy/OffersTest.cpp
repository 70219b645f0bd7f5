/*
 * Checks when offers open by themselves over the home screen, in which order they come, how long
 * each stays away once closed, and where a pack or its card in the strip leads. Most waiting is
 * replaced by writing stored moments and counters directly: a test makes an offer due, lets the
 * manager check, and reads which offer is visible. An offer needs its own pause to be over, the
 * pause since the previous offer to be over too, and nothing else to hold the player's attention.
 */
#include "Shopper.h"
#include "engine/world/Browser.h"
#include "engine/world/Device.h"
#include "foundation/time/Time.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "menu/economy/offers/InviteFriendsOffer.h"
#include "menu/economy/offers/OfferManager.h"
#include "menu/economy/offers/RateUsOffer.h"
#include "menu/economy/offers/SpecialPackOffer.h"
#include "menu/economy/offers/ThumbnailManager.h"
#include "menu/shared/scroll/UIInfiniteScroll.h"
#include "models/TitleSettings.h"
#include "online/data/FirstSteps.h"
#include "online/data/TesselTime.h"
#include "online/data/Title.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

constexpr int64_t kMinute = 60'000;

struct OffersTest : Shopper {
  // Looks among inactive objects too, since an offer that is not open may be inactive. The scene
  // must hold one, and the reference lasts only as long as that scene.
  template <class T>
  static T& The() {
    return *Scenes::FindAll<T>(WithInactive).First();
  }
  static void EndFirstSteps() { FirstSteps::Index.SetValue(FirstSteps::FTUE_FINISHED_INDEX); }
  // Half a minute is added so that the division rounds to the nearest minute: with 599,000 ms
  // left, 629,000 / 60,000 gives 10 although a second has already passed.
  static int64_t MinutesUntil(int64_t utc) { return (utc - Time::UtcNow() + kMinute / 2) / kMinute; }
  Text Shown() {
    for (const Ref<OfferBase>& offer : OfferManager::Inst()->offers)
      if (offer->IsVisable()) return offer->Name();
    return "";
  }
  Text Check() {
    OfferManager::Inst()->Check();
    Run(0.3);
    return Shown();
  }
  // Two pauses hold a pack back, its own and the one between any two offers. Both get a moment
  // long past.
  void MakePackDue() {
    The<SpecialPackOffer>().UnavailableUntil().SetValue(1);
    OfferManager::previousOfferTimestamp.SetValue(0);
  }
  // The pack must be among those the shop has spawned, as the search result is used without a
  // check. The run first gives the screen time to open and scroll.
  void ExpectInView(int storeId) {
    Run(0.7);
    EXPECT_EQ(CurrentScreen(), "Shop");
    auto* pack = Shop().SpawnedPacks.Find([&](const auto& each) { return each->Shows(storeId); });
    EXPECT_TRUE(IsInView(*(*pack)->Get<UiRect>()));
  }
};

TEST_F(OffersTest, TheyWaitForTheFirstStepsAndThenComeOneAfterTheOther) {
  auto& invite = The<InviteFriendsOffer>();
  EXPECT_EQ(MinutesUntil(invite.UnavailableUntil()), 10);
  invite.UnavailableUntil().SetValue(1);
  MakePackDue();
  MatchEventsHistory::MatchesFinished.SetValue(3);
  Run(1);
  EXPECT_EQ(Check(), "");
  EndFirstSteps();
  *OfferManager::IsTutorialPlaying = [] { return true; };
  EXPECT_EQ(Check(), "");
  *OfferManager::IsTutorialPlaying = {};

  UISceneLoader::LoadScene("MainMenu");
  // The old menu may still count as ready, so the wait is first for false and then for true;
  // waiting for true alone could end before the reload.
  for (bool isReady : {false, true}) Await([=] { return MenuManager::IsReady->Value == isReady; });
  The<RateUsOffer>().storePage = "https://store.test/";
  // No check is called from here on: the manager opens the first offer itself, and closing one
  // brings the next.
  Await([&] { return bool(Find("RateUsOffer")); });
  Run(0.3);
  Back();
  EXPECT_EQ(MinutesUntil(RateUsOffer::RateUsDisabledUntil), 3 * 1440);
  ASSERT_EQ(Shown(), "InviteFriendsOffer");
  EXPECT_EQ(Cells("InviteFriendsOffer/Rewards", 9).size(), 3u);
  Run(0.3);
  Tap("InviteFriendsOffer/Close");
  Run(0.3);
  ASSERT_EQ(Shown(), "SpecialPackOffer");
  Back();
  Run(0.3);
  EXPECT_EQ(Shown(), "");
  EXPECT_FALSE(UIPopup::Main()->IsOpen());

  // Looked up again, because the reference from the start belongs to the scene that was replaced.
  The<InviteFriendsOffer>().UnavailableUntil().SetValue(1);
  EXPECT_EQ(Check(), "");  // too soon after the last
  // One millisecond more than a minute ago, which is enough for the pause between two offers to be
  // over.
  OfferManager::previousOfferTimestamp.SetValue(Time::UtcNow() - kMinute - 1);
  EXPECT_EQ(Check(), "InviteFriendsOffer");
}

TEST_F(OffersTest, TheLastPauseRepeatsAndANegativeOneNeverEnds) {
  auto& invite = The<InviteFriendsOffer>();
  // Opens the offer directly, past the manager's conditions; going back counts as an answer and
  // starts its next pause.
  auto answer = [&] {
    invite.Show();
    Run(0.3);
    Back();
    Run(0.2);
  };
  // Two pauses of a day, then a week, and the week again once the list has run out. With the
  // answer after the loop that makes five showings.
  for (int minutes : {1440, 1440, 10080, 10080}) {
    answer();
    EXPECT_EQ(MinutesUntil(invite.UnavailableUntil()), minutes);
  }
  Title::Settings->Offers.Value->friendInvitePopUpIntervals = {-1};
  answer();
  EXPECT_EQ(invite.UnavailableUntil(), INT64_MAX);
  EXPECT_EQ(invite.ShownCount(), 5);
}

// Each check before the last lacks one condition: a store page, a third finished match, or a
// screen without an open question.
TEST_F(OffersTest, WhoRatesTheGameIsNotAskedAgain) {
  EndFirstSteps();
  MatchEventsHistory::MatchesFinished.SetValue(3);
  EXPECT_EQ(Check(), "") << "it is in no store yet";
  The<RateUsOffer>().storePage = "https://store.test/";
  MatchEventsHistory::MatchesFinished.SetValue(2);
  EXPECT_EQ(Check(), "");
  MatchEventsHistory::MatchesFinished.SetValue(3);
  UIPopup::Main()->Clear().AddText("Do you want to tell us?").AddCloseButtons().Open();
  EXPECT_EQ(Check(), "") << "he is asked something";
  UIPopup::Main()->Close();
  Run(0.3);
  ASSERT_EQ(Check(), "RateUsOffer");
  Tap("RateUsOffer/Yes");
  EXPECT_EQ(Shown(), "");
  EXPECT_TRUE(Browser::Opened->Last().EndsWith(Device::Facts->identifier));
  // Saying yes ends it for good, while going back in the first test only puts it off for three
  // days.
  EXPECT_EQ(RateUsOffer::RateUsDisabledUntil, INT64_MAX);
}

TEST_F(OffersTest, APackLeadsToTheShopOrIsBoughtOnTheSpotAndThenNoLongerOffered) {
  Give({{"GE", 200}});
  // Only pack 501 may pop up, so the test knows which one it is offered.
  for (const auto& pack : Shop().SpawnedPacks)
    if (!pack->Shows(501)) pack->Target()->flags = StorePackFlags::HideFromPopUps;
  EndFirstSteps();
  MakePackDue();
  ASSERT_EQ(Check(), "SpecialPackOffer");
  EXPECT_NE(TextOf("SpecialPackOffer/Timer"), "");
  Tap("SpecialPackOffer/ToShop");
  ExpectInView(501);

  MakePackDue();
  EXPECT_EQ(Check(), "") << "he looks at something else";
  Back();
  ASSERT_EQ(Check(), "SpecialPackOffer");
  Tap("SpecialPackOffer/Buy");
  TapText("Buy");
  Await([&] { return Shown() == ""; });
  Collect();
  ExpectTrueBalances();
  // The pauses are lifted once more, so that having bought the pack is what keeps it away.
  MakePackDue();
  EXPECT_EQ(Check(), "");
}

TEST_F(OffersTest, APackLeavesWhenItsTimeIsUp) {
  for (const auto& pack : Session().User->ShopStorefront.Value->specialPacks)
    pack->validUntil = TesselTime::ServerUtc() + 2'000;
  // The packs were changed in place, which tells nobody; this makes the listeners read them again.
  Session().User->ShopStorefront.RaiseOnUpdated();
  EndFirstSteps();
  MakePackDue();
  ASSERT_EQ(Check(), "SpecialPackOffer");
  EXPECT_FALSE(Scenes::FindAll<StorePackThumbnailVisualizer>().IsEmpty());
  Run(3);
  EXPECT_EQ(Shown(), "");
  EXPECT_TRUE(Scenes::FindAll<StorePackThumbnailVisualizer>().IsEmpty()) << "home's strip leads to none that is over";
  MakePackDue();
  EXPECT_EQ(Check(), "");
}

TEST_F(OffersTest, TheStripTurnsKeepsOthersCardsAndLeadsToItsPacks) {
  ThumbnailManager& strip = *MenuManager::Inst()->thumbnails;
  UIInfiniteScroll& scroll = *strip.Get<UIInfiniteScroll>();
  // The guest is a card that stands for no pack. A refresh of the storefront must leave it alone,
  // and destroying it must take it out of the strip's list.
  Ref<Object> model = NewObject("Guest", strip.GetObject());
  model->AddComponent<ThumbnailVisualizer>();
  Ref<ThumbnailVisualizer> guest = strip.Spawn(model->Get<ThumbnailVisualizer>());
  int cards = strip.Spawned.Count();
  Session().User->ShopStorefront.RaiseOnUpdated();
  EXPECT_EQ(strip.Spawned.Count(), cards);
  EXPECT_TRUE(strip.Spawned.Contains(guest));
  Destroy(guest->GetObject());
  Run(0.2);
  EXPECT_EQ(strip.Spawned.Count(), cards - 1);

  Drag("Home/Thumbnails", {-200, 0});
  int page = scroll.GetCurrentPage();
  // A drag puts off the strip's own turning: after 3.2 seconds the page is still the same, and a
  // second later it has moved on by exactly one.
  Run(3.2);
  EXPECT_EQ(scroll.GetCurrentPage(), page);
  Run(1);
  EXPECT_EQ(scroll.GetCurrentPage(), page + 1);

  Await([&] { return bool(strip.GetVisualizer(0)->Get<StorefrontPackVisualizer>()); });
  Run(0.3);
  Ref<StorefrontPackVisualizer> card = strip.GetVisualizer(0)->Get<StorefrontPackVisualizer>();
  Tap(*card->Get<UiRect>());
  ExpectInView(card->Target()->storeId);
}

// Runs only when disabled tests are asked for; it saves each offer's looks in both languages and
// expects nothing.
TEST_F(OffersTest, DISABLED_Pictures) {
  for (std::string language : {"en", "ar"}) {
    SetLanguage(language);
    for (const Ref<OfferBase>& offer : OfferManager::Inst()->offers) {
      offer->Show();
      SaveShapes(offer->Name().Str() + "-" + language);
      Back();
    }
  }
}

}  // namespace
}  // namespace game
