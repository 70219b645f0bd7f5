/*
 * Drives the ads interface against its local implementation inside a test world. The answers
 * arrive on a foreign thread, so each callback posts its result through RunOnMain, and a later Run
 * lets the main thread take it in. That is why the expectations about answers follow a Run, and
 * why an ad must have been loaded by one before Show uses it. The later tests look at the screen
 * during an ad and change scenes while loads are under way.
 */
#include "services/LocalAds.h"

#include <mutex>
#include <thread>

#include "engine/graphics/Screen.h"
#include "engine/world/Scenes.h"
#include "support/PictureWorld.h"

namespace services {
namespace {

using engine::PictureWorld;
using engine::TestWorld;

struct LocalAdsTest : TestWorld {
  // What was heard, on whichever thread; each entry hands itself over to the main thread.
  void Hear(const std::string& what) {
    EXPECT_NE(std::this_thread::get_id(), main);
    ads->RunOnMain([this, what] {
      EXPECT_EQ(std::this_thread::get_id(), main);
      heard.push_back(what);
    });
  }
  void Load(const Text& unit) {
    // The error decides which argument is read, so ad is not touched after a failure. The inner
    // lambda copies the shared pointer, which keeps the ad alive until the main thread stores it.
    ads->Load(Ads::Kind::Rewarded, unit, {{"npa", "1"}}, [this](const auto& ad, const std::optional<AdError>& error) {
      Hear(error ? error->message.Str() : ad->SourceNames()[0].Str());
      ads->RunOnMain([this, ad] { loaded = ad; });
    });
  }
  void Show() {
    loaded->OnClosed([this] { Hear("closed"); });
    loaded->OnPaid([this](const AdValue& value) { Hear("paid " + std::to_string(value.millionths)); });
    loaded->Show([this] { Hear("rewarded"); });
  }

  std::thread::id main = std::this_thread::get_id();
  Ads* ads = &Ads::Inst();
  LocalAds* local = &*LocalAds::Current;
  std::shared_ptr<LoadedAd> loaded;
  std::vector<std::string> heard;
};

TEST_F(LocalAdsTest, TellsItsCourseOnForeignThreads) {
  using Course = LocalAds::Course;
  local->units = {{"dry", {.fills = false}},
                  {"broken", {.canShow = false}},
                  {"late", {.reward = Course::AfterClosing, .seconds = 0.2}},
                  {"cut", {.reward = Course::Never}}};
  ads->Initialise([this](const std::vector<AdAdapter>& adapters) { Hear(adapters[0].name.Str()); });
  Run(0.1);
  EXPECT_EQ(std::exchange(heard, {}), std::vector<std::string>{"Local"});

  // Only the next load fails this way: "any" uses the failure up, and "dry" then reports its own
  // lack of fill.
  local->FailNext(1, "no network");
  Load("any");
  Load("dry");
  Run(0.1);
  EXPECT_EQ(std::exchange(heard, {}), (std::vector<std::string>{"no network", "No fill."}));
  EXPECT_EQ(local->calls.back(), "LoadRewarded dry npa=1");

  Load("broken");
  Run(0.1);
  EXPECT_FALSE(loaded->CanShow());

  // The load of "broken" left its source name in heard, which would otherwise precede what
  // follows.
  heard.clear();
  Load("late");
  Run(0.1);
  EXPECT_TRUE(loaded->CanShow());
  Show();
  // The ad lasts 0.2 s, so it is still showing after 0.1 s and over after 0.3 s.
  Run(0.1);
  EXPECT_TRUE(local->isShowing);
  EXPECT_FALSE(loaded->CanShow());
  Run(0.2);
  EXPECT_EQ(std::exchange(heard, {}), (std::vector<std::string>{"Local", "paid 1500", "closed", "rewarded"}));

  Load("cut");
  Run(0.1);
  Show();
  Run(0.1);
  EXPECT_EQ(heard, (std::vector<std::string>{"Local", "paid 1500", "closed"}));
}

TEST_F(PictureWorld, AdvertisementCoversTheScreen) {
  LocalAds::Current->usual.seconds = 1;
  std::shared_ptr<LoadedAd> loaded;
  Ads::Inst().Load(Ads::Kind::Interstitial, "any", {}, [&](const auto& ad, const auto&) { loaded = ad; });
  Run(0.1);
  loaded->Show();
  Frame();
  EXPECT_NE(Save("advertisement").At(320, 20), engine::Color32(0, 0, 0));
  Run(1.1);
  EXPECT_EQ(engine::Screen::Capture().At(320, 20), engine::Color32(0, 0, 0));
}

// The one who waits for an ad may be gone when it comes.
class Slot : public engine::Component {
  DESCRIBED(Slot, engine::Component)

 public:
  void OnFirstFrame() override {
    Ads* ads = &Ads::Inst();
    // A Callback is captured instead of a bare this, because the slot may be destroyed before the
    // main thread gets to the answer.
    ads->Load(Ads::Kind::Interstitial, "any", {},
              [ads, self = Callback<>(this, &Slot::OnLoaded)](auto&&, auto&&) { ads->RunOnMain([self] { self(); }); });
  }
  void OnLoaded() { ++*s_Loaded; }
  static inline engine::PerWorld<int> s_Loaded;
};
REGISTER(Slot);

TEST_F(LocalAdsTest, AnswersWhileScenesChange) {
  world.Start("Empty");
  for (int round = 0; round < 50; ++round) {
    // The waits go round 0, 0.02, 0.04 and 0.06 s (round 7 gives 3 * 0.02), so against a Run of
    // 0.06 s some answers beat the scene change and others don't.
    local->Wait(round % 4 * 0.02);
    for (int i = 0; i < 5; ++i) Add<Slot>();
    Run(0.06);
    engine::Scenes::Load("Empty");
    Frame();
  }
  // 50 rounds of 5 slots make 250 loads; some must reach their slot and some must find it gone.
  EXPECT_GT(*Slot::s_Loaded, 50);
  EXPECT_LT(*Slot::s_Loaded, 250);
}

}  // namespace
}  // namespace services
