/*
 * Tests how advertisements are loaded, shown and paid for, against a local service that does as
 * each test tells it. The fixture puts the shipped settings in place before it clones the manager,
 * and loading waits until the menu is reported ready. A test sets the service's behaviour, lets
 * time run and then reads the calls that the service noted. Tried() empties those notes, so each
 * look covers only what came after the one before.
 */
#include "backend/protocol/Economy.h"
#include "engine/storage/Preferences.h"
#include "engine/world/Clock.h"
#include "engine/world/Resources.h"
#include "menu/shell/MenuManager.h"
#include "models/ShippedData.h"
#include "models/UserDataModel.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/Title.h"
#include "services/LocalAds.h"
#include "support/TestWorld.h"
#include "telemetry/ads/AdManager.h"
#include "telemetry/ads/AdmobMediationSlot.h"
#include "telemetry/ads/FakeAdService.h"
#include "telemetry/consent/ConsentChoices.h"

namespace game {
namespace {

using Course = services::LocalAds::Course;

struct AdsTest : TestWorld {
  AdsTest() {
    Title::Update({{GD::TitleDataKey::SETTINGS_ADS, ShippedData::TitleData(GD::TitleDataKey::SETTINGS_ADS)}});
    manager = Clone(Resources::Load<AdManager>("Prefabs/Services/Ads"));
  }
  void Start() {
    MenuManager::IsReady->UpdateValue(true);
    Run(1.5);
  }
  // The live settings, not a copy: a test that changes them does so before Start().
  static AdSettings& Settings() { return *Title::Settings->Ads.Value; }
  Rewarded& Slot() { return manager->Service->Rewarded(); }
  Interstitial& Break() { return manager->Service->Interstitial(); }
  // Keeps only the loads of rewarded units and cuts their common prefix: "LoadRewarded
  // rewarded_high" becomes "high ". Whatever the request adds stays behind the name, as in "high
  // npa=1 ".
  std::string Tried() {  // since the last look
    std::string units;
    for (const Text& call : std::exchange(ads.calls, {}))
      if (call.StartsWith("LoadRewarded ")) units += call.Replace("LoadRewarded rewarded_", "").Str() + " ";
    return units;
  }

  services::LocalAds& ads = *services::LocalAds::Current;
  Ref<AdManager> manager;
};

TEST_F(AdsTest, WalksBeginNearTheLastFill) {
  MediationSettings settings{.preWaterfall = {{"P"}}};
  for (int i = 0; i < 20; ++i) settings.units.Add({ToText(i)});
  // The unit P of the pre-waterfall opens each walk. The list follows from ten places before the
  // stored index, so 15 leads to unit 5; the later walks here begin at 0.
  Preferences::SetInt("ll_reward_idx", 15);
  WaterfallWalker walker(settings, "reward");
  for (const char* unit : {"P", "5", "6"}) EXPECT_EQ(walker.GetNextUnitId(), unit);
  walker.OnLoaded();
  EXPECT_EQ(Preferences::GetInt("ll_reward_idx", 0), 6);
  EXPECT_EQ(walker.GetNextUnitId(), "P");
  walker.OnLoaded();
  // P isn't in the main list, so its index is -1.
  EXPECT_EQ(walker.LastLoadedIndex.Value(), -1);
  EXPECT_EQ(walker.LastLoadedUnit->id, "P");
  // The wait doubles with each failed walk and stays at 128 once it gets there. A failed walk also
  // leaves the index at 19, the end of the list.
  for (int wait : {2, 4, 8, 16, 32, 64, 128, 128}) {
    for (const char* unit : {"P", "0"}) EXPECT_EQ(walker.GetNextUnitId(), unit);
    walker.OnFailedToLoad();
    EXPECT_EQ(walker.GetMinRetryInterval(), wait);
    EXPECT_EQ(walker.LastLoadedIndex.Value(), 19);
  }
}

TEST_F(AdsTest, TriesOneUnitAfterTheOtherAndReportsTheFloor) {
  ads.units = {{"rewarded_high", {.canShow = false}},
               {"rewarded_middle", {.source = "Second", .value = {3, 500, "EUR"}}}};
  Run(3);
  EXPECT_TRUE(ads.calls.empty());  // no menu yet
  // Loads now take long enough to catch the slot while it is still loading.
  ads.Wait(1);
  Start();
  EXPECT_EQ(Tried(), "high ");
  EXPECT_EQ(Slot().Status(), AdStatus::Loading);
  ExpectLine("Ad is not Ready");
  EXPECT_FALSE(Slot().Show({}, "early"));
  Run(2);
  EXPECT_EQ(Tried(), "middle ");
  ASSERT_TRUE(Slot().IsAvailable);

  Text told;
  GameEvents::OnRewardedAdImpression->Add([&](const AdImpression* impression) { told = ToJson(*impression); });
  EXPECT_TRUE(Slot().Show({}, "wheelspin"));
  Run(0.2);
  // The service names a value of 500, which is below the unit's floor, so the floor of 5000 is
  // told instead, with precision -1. The 5500 below lies above it and stays.
  EXPECT_EQ(told, R"({"source":"Second","placement":"wheelspin","precision":-1,"value":5000,"currencyCode":"EUR"})");
  EXPECT_EQ(AdmobX::CreateAdImpression(Slot(), {3, 5500, "EUR"}, &Settings().rewardedAndroid.units[1]).value, 5500);

  MenuManager::IsReady->UpdateValue(true);  // the next menu
  // The last look came after the start, so an Initialise found here would be a second one.
  EXPECT_EQ(std::ranges::count(ads.calls, Text("Initialise")), 0);
}

TEST_F(AdsTest, RecoversFromDryWalksAndErrors) {
  // Without units, the interstitial slot has nothing to walk through and stays idle.
  Settings().interstitialAndroid.units.Clear();
  ads.usual.fills = false;
  Start();
  // Only the first 16 characters, one whole walk, since the next may have begun by now.
  EXPECT_EQ(Tried().substr(0, 16), "high middle any ");
  EXPECT_FALSE(Slot().IsAvailable);
  EXPECT_EQ(Break().Status(), AdStatus::Idle);
  Run(1);
  Tried();
  ads.usual.fills = true;
  // The error hits the first unit of the next walk, which has to go on to the second instead of
  // giving up. The 13 seconds cover the wait before that walk.
  ads.FailNext(1, "no network");
  ExpectLine("Rewarded failed to load: rewarded_high no network");
  Run(13);
  EXPECT_EQ(Tried(), "high middle ");
  EXPECT_TRUE(Slot().IsAvailable);
}

TEST_F(AdsTest, HoweverItEndsTheNextOneLoads) {
  ads.usual.seconds = 0.2;
  Start();
  // The course is that of the one which loads meanwhile.
  for (auto [next, pays] : {std::pair(Course::Never, 1), {Course::AfterClosing, 0}, {Course::BeforeClosing, 1}}) {
    // So the first round is paid by the usual course, the second shows the one loaded as Never and
    // pays nothing, and the third shows AfterClosing and pays. BeforeClosing is only loaded.
    ads.usual.reward = next;
    int paid = 0;
    Tried();
    ASSERT_TRUE(Slot().IsAvailable);
    Slot().Show([&] { ++paid; }, "chest_bonus");
    EXPECT_FALSE(Slot().IsAvailable);
    Run(0.6);
    EXPECT_EQ(paid, pays);
    EXPECT_EQ(Tried(), "high ");
  }
}

TEST_F(AdsTest, InterstitialsKeepTheirDistanceAndSparePayers) {
  Start();
  ASSERT_TRUE(Break().Show("match_end"));
  Break().AddInterval(5);
  // After 230 s no new one has been asked for, after 290 s one is loaded but held back, and after
  // 302 s it may be shown.
  Run(230);
  EXPECT_EQ(Break().Status(), AdStatus::Idle);
  Run(60);
  EXPECT_EQ(Break().Status(), AdStatus::Ready);
  EXPECT_FALSE(Break().IsAvailable);
  Run(12);
  for (StoreCurrency currency : {StoreCurrency::GE, StoreCurrency::RM}) {
    // In the second round this also shows that the GE purchase changed nothing. Only the RM one
    // ends the interstitials, and rewarded ones stay.
    EXPECT_TRUE(Break().IsAvailable);
    tessel::PurchaseItemResponse response;
    response.latestPurchases = {Shared<PurchaseRecord>::Make(PurchaseRecord{.currency = currency, .price = 2})};
    GameEvents::OnItemPurchased->Raise(&response);
  }
  EXPECT_FALSE(Break().IsAvailable);
  EXPECT_TRUE(Slot().IsAvailable);
}

TEST_F(AdsTest, WhoPaidInAnEarlierRunIsSparedToo) {
  auto data = Shared<UserDataModel>::Make();
  data->realMoneyPurchases.Add(Shared<RealMoneyPurchaseRecord>::Make())->price = 0.99f;
  // Before Start(), so that the slot knows of the purchase when it would first load.
  Clone(Resources::Load<TesselManager>("Prefabs/Services/Session"))->User->Data.UpdateValue(data);
  Start();
  EXPECT_TRUE(Slot().IsAvailable);
  EXPECT_EQ(Break().Status(), AdStatus::Idle);
}

TEST_F(AdsTest, NetworksHearWhatThePlayerRefused) {
  // All of the lower 32 bits but 8 and 19, whose values are 256 and 524288.
  ConsentChoices::Options.SetValue(4'294'967'295 - 524'288 - 256);
  EXPECT_TRUE(AdmobX::CreateAdRequest().IsEmpty());  // his country doesn't ask
  ConsentChoices::Status.SetValue(int(ConsentStatus::Required));
  Start();
  EXPECT_EQ(Tried(), "high npa=1 ");
  EXPECT_TRUE(ads.consents["Applovin"]);
  EXPECT_FALSE(ads.consents["Iron_Source"]);
  EXPECT_TRUE(ads.metadata["Kadra_Ads/gdpr.consent"]);
}

TEST_F(AdsTest, WhatWasAskedForBeforeHeRefusedIsNotShown) {
  // Keeps the first request under way while the consent changes.
  ads.Wait(1);
  Start();
  EXPECT_EQ(Tried(), "high ");
  ConsentChoices::Status.SetValue(int(ConsentStatus::Required));
  ConsentChoices::Options.SetValue(uint64_t(GDPROption::None));
  // Raised after both choices are stored, so that whoever hears it can read them.
  GameEvents::OnPersonalizationConsentChanged->Raise(false);
  Run(0.9);
  // The ad from the old request has had time to arrive, but it is dropped and asked for again with
  // npa=1.
  EXPECT_FALSE(Slot().IsAvailable);
  EXPECT_EQ(Tried(), "high npa=1 ");
  Run(1.2);
  EXPECT_TRUE(Slot().IsAvailable && Break().IsAvailable);
  EXPECT_EQ(Tried(), "");
}

TEST_F(AdsTest, TheFakePaysAtOnce) {
  manager->Service = std::make_unique<FakeAdService>();
  // The manager set up its own service earlier, so one that is put in later needs this call.
  manager->Service->SetUp(manager.Get());
  Run(3.1);
  EXPECT_EQ(Slot().Status(), AdStatus::Ready);
  int paid = 0;
  EXPECT_TRUE(Slot().Show([&] { ++paid; }, "wheelspin"));
  // No time has run since Show, so the reward came from within the call.
  EXPECT_EQ(paid, 1);
  EXPECT_EQ(Slot().Status(), AdStatus::Loading);
}

}  // namespace
}  // namespace game
