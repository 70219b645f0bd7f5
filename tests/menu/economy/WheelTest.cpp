/*
 * Plays whole rounds at the prize wheels against the test backend: payment by gems or views,
 * spinning, collecting and coming back. BothWheels runs a test once for each wheel, while
 * OneWheelTest takes what only one of them does. Most tests first shape the backend's record with
 * ChangeWheel, then go to the wheel, pay and spin, and close with ExpectAgreement. Others disturb
 * the order on purpose with refused, late or lost answers, a new wheel in the middle or an
 * interrupted pull. The disabled ones at the end save pictures.
 */
#include "Spinner.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/physics/SprungHingeJoint.h"
#include "foundation/time/Time.h"
#include "menu/shared/purchase/UIWatchAdButton.h"
#include "online/GameEvents.h"
#include "support/PictureWorld.h"
#include "ui/localization/LoKeys.h"
#include "ui/windows/NotificationTagManager.h"

namespace game {
namespace {

struct BothWheels : Spinner, testing::WithParamInterface<bool> {
  void SetUp() override {
    // Must be set before anything asks for the wheel, since ScreenName, Sale and the other shared
    // methods branch on it.
    isFlat = GetParam();
    Spinner::SetUp();
  }
  void CloseError() {
    Await([] { return UIPopup::Main()->IsOpen(); });
    Run(0.3);
    TapText("Ok");
    Run(0.3);
  }
  // Without its report, which would meet the trouble that is meant for the purchase.
  void EndAdvertisement() { Sale().adButton->OnAdWatched(); }
  // Goes to the wheel once and stays there, because SpinOut ends on it. The rate changes only
  // frameTime, and the first failure ends the remaining spins.
  void SpinAtEachRate(int spins, float fastest, std::initializer_list<int> rates) {
    GoToWheel();
    for (int rate : rates)
      for (int spin = 0; spin < spins && !HasFailure(); ++spin) {
        SCOPED_TRACE(Format("{0} frames a second, spin {1}", rate, spin).Str());
        frameTime = 1.0 / rate;
        // When no spin is left, the record is made to expire, so that the wheel which replaces it
        // can be paid for.
        if (!WheelspinSale::NextSpin()) ChangeWheel([](WheelspinDrop& wheel) { wheel.utcValidUntil = 0; });
        PayGems();
        // The sign is drawn as well, so the wheel is flicked both ways.
        SpinOut(Random::Float(isFlat ? 420 : 220, fastest) * (Random::Int(0, 2) ? 1.f : -1.f));
      }
  }
};
using WheelTest = BothWheels;
using WheelRatesTest = BothWheels;
using WheelTroubleTest = BothWheels;
using WheelMeanwhileTest = BothWheels;
// The parameter is isFlat, so each test of the four suites runs as Solid with false and as Flat
// with true.
std::string NameOf(const testing::TestParamInfo<bool>& info) { return info.param ? "Flat" : "Solid"; }
INSTANTIATE_TEST_SUITE_P(, WheelTest, testing::Bool(), NameOf);
INSTANTIATE_TEST_SUITE_P(, WheelRatesTest, testing::Bool(), NameOf);
INSTANTIATE_TEST_SUITE_P(, WheelTroubleTest, testing::Bool(), NameOf);
INSTANTIATE_TEST_SUITE_P(, WheelMeanwhileTest, testing::Bool(), NameOf);

TEST_P(WheelTest, GemsAndAdvertisementsBuySpins) {
  // The handler is not removed at the end of the test, so it shares the list instead of referring
  // to a local variable.
  auto purchases = std::make_shared<std::vector<std::pair<Token, int>>>();
  GameEvents::OnWheelspinPurchase->Add([=](Token token, int cost) { purchases->emplace_back(token, cost); });
  // The second spin, results[1], takes two views; the first is paid with gems and wins the chest.
  ChangeWheel([](WheelspinDrop& wheel) { wheel.results[1]->ads = 2; });
  LetNextSpinWin(Prize("c_wooden", "chest"));
  GoToWheel();
  Flick(600);
  EXPECT_FALSE(IsTurning()) << "nothing is paid";
  Run(1);

  PayGems();
  AwaitPaidSpin();
  // Back must not leave a paid spin; SpinOut below would otherwise miss the wheel's screen.
  Back();
  // At 80 degrees a second the finger moves only 12.8 degrees, which does not start the wheel.
  Flick(80);
  EXPECT_FALSE(IsTurning()) << "too gentle";
  // The flat wheel is started by its button here and by a flick in the second round; the solid one
  // is flicked both times.
  SpinOut(isFlat ? std::nullopt : std::optional(420.f));

  Watch("Offer/Watch");
  Await([&] { return TextOf("Offer/Watch") == "1/2"; });
  // One view of two is counted but pays for nothing yet, so there is no target.
  EXPECT_EQ(Target(), -1);
  Watch("Offer/Watch");
  SpinOut(-420);
  // The counter starts afresh for the third spin, which takes one view.
  EXPECT_EQ(TextOf("Offer/Watch"), "0/1");
  // The two views are announced as one purchase that cost 2, not as two purchases.
  EXPECT_EQ(*purchases, (std::vector{std::pair(Token::GE, 5), {Token::AD, 2}}));
  Back();
  EXPECT_EQ(CurrentScreen(), "Home");
}

TEST_P(WheelTest, ItsButtonsAreThereThoughTheWindowHasChanged) {
  GoToWheel();
  Back();
  Screen::SetResolution(720, 540);
  Run(0.6);
  GoToWheel();
  Run(0.6);
  // The payment itself is the check: it needs an offer that can be found and tapped at the new
  // size.
  PayGems();
  AwaitPaidSpin();
}

TEST_P(WheelMeanwhileTest, AStoppedWheelDoesNotSpinAgainAndAPrizeCountsOnceWhateverComesMeanwhile) {
  LetNextSpinWin(Prize("CO", "currency", 77));
  GoToWheel();
  PayGems();
  AwaitPaidSpin();
  int target = Target();
  // Between payment and flick the inventory and the wheel both change. The paid spin must still
  // run on the wheel that he sees, with the prize he was promised.
  Give({});
  ChangeWheel([](WheelspinDrop& wheel) { wheel.utcValidUntil = 0; });
  Flick(500);
  while (IsTurning()) Frame();
  // The wheel has stopped but its prize is not collected yet; a second flick must not turn it
  // again.
  Flick(900);
  EXPECT_FALSE(IsTurning());
  EXPECT_EQ(PrizeOn(target)->amount, 77);
  // The 77 must arrive exactly once: ExpectAgreement compares the balance with the backend's, and
  // the slots with the wheel that has come meanwhile.
  CollectAndReturn();
  ExpectAgreement();
}

TEST_P(WheelTest, TheNextDaysWheelComesWhileHeLooksAndWhoLacksGemsFindsTheShop) {
  ChangeWheel([](WheelspinDrop& wheel) {
    // Behind the last result the wheel is sold out, yet it stays valid for a moment. So the first
    // ExpectAgreement meets the empty wheel, and the offer appears only when the next one has
    // come.
    wheel.resultIndex = 8;
    wheel.utcValidUntil = Time::UtcNow() + 8'000;
  });
  GoToWheel();
  ExpectAgreement();
  Await([&] { return bool(Find("Offer/Buy")); });
  ExpectAgreement();

  // The price is far above the 5000 gems from SetUp, so the purchase leads to the shop instead of
  // a spin.
  ChangeWheel([](WheelspinDrop& wheel) { wheel.results[0]->gems = 9999; });
  PayGems();
  Run(0.3);
  TapText(LoKeys::GoToShop.key.Str());
  EXPECT_EQ(CurrentScreen(), "Shop");
  Tap("Head/Back");
  Tap("Home/Wallet/Gems");
  Back();
  GoToWheel();
  Tap("Wallet/Gems");
  EXPECT_EQ(CurrentScreen(), "Shop");
  // The shop must have replaced what was open before: neither the home screen nor the solid
  // wheel's scene may be left behind it.
  EXPECT_FALSE(Find("Home") || Wheelspin3DScene::IsOpen());
}

TEST_P(WheelRatesTest, ItStopsOnThePrizeThatTheBackendNamed) {
  // Five prizes are gone, and a second move may pass only empty slots, so many gaps give it room.
  // One spin at each of three rates uses up results 5 to 7.
  ChangeWheel([](WheelspinDrop& wheel) { wheel.resultIndex = 5; });  // near misses are likely
  SpinAtEachRate(1, 500, {15, 30, 120});
}

// GoogleTest skips names with this prefix unless asked for disabled tests. It makes 32 spins at
// each of four rates, 128 for each wheel.
TEST_P(WheelRatesTest, DISABLED_ManySpins) { SpinAtEachRate(32, 1200, {15, 30, 60, 144}); }

TEST_P(WheelTroubleTest, ARefusedSpinCostsNeitherGemsNorViews) {
  ChangeWheel([](WheelspinDrop& wheel) { wheel.results[0]->ads = 2; });
  GoToWheel();
  // The refusal has to be ordered before the payment, as it strikes the next request.
  RefuseNextRequest();
  PayGems();
  CloseError();
  ExpectAgreement();

  // The first view only raises the counter. The second completes the price and sends the request,
  // which is the one to be refused.
  EndAdvertisement();
  EXPECT_EQ(TextOf("Offer/Watch"), "1/2");
  RefuseNextRequest();
  EndAdvertisement();
  CloseError();
  ExpectAgreement();
  // The views are kept after the refusal: the button offers to claim the spin, and a tap pays
  // without a further advertisement.
  EXPECT_EQ(TextOf("Offer/Watch"), "Claim");
  Tap("Offer/Watch");
  SpinOut();
}

TEST_P(WheelTroubleTest, ASpinThatComesAfterMidnightDoesNotTurnTheNextDaysWheel) {
  ChangeWheel([](WheelspinDrop& wheel) { wheel.results[0]->ads = 1; });
  GoToWheel();
  for (bool isPaidByGems : {true, false}) {
    // The record changes at the backend alone, without the fetch that ChangeWheel makes. The
    // client therefore pays for a wheel that is no longer current and has to be refused.
    Backend().Transact("the next day", [&] { return WheelAtBackend().utcValidUntil += 1, true; });
    ExpectLine("The wheel is another one now.");
    isPaidByGems ? PayGems() : EndAdvertisement();
    CloseError();
    // After the error the client must already show the new wheel, with gems and prizes untouched.
    ExpectAgreement();
  }
  // Neither attempt used up a result, and the view that was watched still counts for the new
  // wheel.
  EXPECT_EQ(WheelAtBackend().resultIndex, 0);
  EXPECT_EQ(TextOf("Offer/Watch"), "Claim");
}

TEST_P(WheelMeanwhileTest, ALateAnswerStillSpins) {
  GoToWheel();
  // The answer takes longer than the player waits: the flat wheel reports a time-out, and the
  // solid one is left by its back button.
  Backend().trouble.delay = 13;
  PayGems();
  // An update of the data while the request is under way must not bring the offer back, or he
  // could pay twice.
  Session().User->Data.RaiseOnUpdated();
  EXPECT_FALSE(Find("Offer/Buy")) << "one at a time";
  if (isFlat)
    CloseError();  // "Time Out", at home
  else
    Tap("Head/Back");
  // The delay is lifted only when the answer has arrived. The spin then waits, although he is at
  // home, and is there when he returns.
  Await([&] { return Target() >= 0; });
  Backend().trouble = {};
  EXPECT_EQ(CurrentScreen(), "Home");
  GoToWheel();
  SpinOut();
}

TEST_P(WheelTroubleTest, ALostAnswersSpinComesAfterTheNextLogIn) {
  GoToWheel();
  for (int turn : {1, 2}) {
    LetNextSpinWin(Prize("CO", "currency", 77));
    // The backend books the spin but its answer is lost, so the booking is awaited at the backend
    // and not in the client.
    Backend().trouble = {.delay = 0.5, .lost = 1};
    turn == 1 ? PayGems() : EndAdvertisement();
    Await([&] { return WheelAtBackend().resultIndex == turn; });
    Backend().trouble = {};
    // Nothing is fetched by hand here: SpinOut waits until the client has learnt of the paid spin
    // by itself. The known prize of 77 would show up in the balances if it were lost or counted
    // twice.
    SpinOut();
  }
  Tap("Head/Back");
}

using OneWheelTest = Spinner;

TEST_F(OneWheelTest, TheFlatOneHasAFreeSpinAndKeepsOneThatIsInterrupted) {
  isFlat = true;
  // A spin is free when it costs neither gems nor views, and then has a button of its own.
  ChangeWheel([](WheelspinDrop& wheel) { wheel.results[0]->gems = wheel.results[0]->ads = 0; });
  GoToWheel();
  EXPECT_FALSE(Find("Offer/Buy") || Find("Offer/Watch"));
  Tap("Offer/Free");
  AwaitPaidSpin();
  Tap("FlatWheel/Action");
  // The menu changes while the wheel has just begun to turn. The spin must still be there on
  // return, which AwaitPaidSpin within SpinOut checks.
  MenuManager::Inst()->navigationManager.ShowMainMenu();
  Run(0.3);
  GoToWheel();
  SpinOut(std::nullopt);
  EXPECT_FALSE(Find("Offer/Free"));
}

TEST_F(OneWheelTest, EachPullSpinsThePaidSolidOneHoweverSlow) {
  struct Way {
    float degrees;
    double seconds, rest = 0;
    bool isInterrupted = false;
  };
  GoToWheel();
  for (int rate : {60, 15}) {
    frameTime = 1.0 / rate;
    // A slow pull, a backward one that rests before the finger lifts, one shorter than a frame at
    // 15 frames a second, and one that is cancelled: each must start the wheel.
    for (Way way : {Way{25, 0.6}, {-100, 1.1, 0.5}, {60, 0.05}, {-40, 0.4, 0, true}}) {
      SCOPED_TRACE(Format("{0} frames a second, {1} degrees", rate, way.degrees).Str());
      if (!WheelspinSale::NextSpin()) ChangeWheel([](WheelspinDrop& wheel) { wheel.utcValidUntil = 0; });
      PayGems();
      AwaitPaidSpin();
      // Twelve degrees are too few to start it, while the gentlest pull above has 25. The spin
      // stays paid after this touch.
      Pull(12, 0.6);
      EXPECT_FALSE(IsTurning()) << "he has only touched it";
      int target = Target();
      Pull(way.degrees, way.seconds, way.rest, way.isInterrupted);
      AwaitStopOn(target);
      CollectAndReturn();
    }
  }
}

TEST_F(OneWheelTest, APrizeThatHeGotElsewhereGivesWayToAnother) {
  ChangeWheel([](WheelspinDrop& wheel) { wheel.slots[1] = Prize("s_cape", "skin"); });
  Give({{"s_cape", 1}});
  GoToWheel();
  // The prize is replaced only after he owns the skin, so the test waits for the client to show
  // another one in slot 1.
  Await([&] { return PrizeOn(1)->id != "s_cape"; });
  ExpectAgreement();
}

TEST_F(OneWheelTest, BadgeButtonAndCardFollowTheRecord) {
  auto badge = [] { return NotificationTagManager::GetValue(NotificationTag::Wheelspin); };
  EXPECT_EQ(badge(), 1);
  GoToWheel();
  // Another end of validity makes it another wheel. It comes while he is at the wheel and so
  // counts as seen; the next one comes when he is at home and raises the badge again.
  ChangeWheel([](WheelspinDrop& wheel) { wheel.utcValidUntil -= 1; });
  Back();
  EXPECT_EQ(badge(), 0) << "he has seen the new one come";
  ChangeWheel([](WheelspinDrop& wheel) { wheel.utcValidUntil -= 1; });
  EXPECT_EQ(badge(), 1);
  EXPECT_TRUE(Find("Home/Wheel") && Find("WheelThumbnail"));
  // Only the validity is carried over, so slots and results become empty. Without them the button
  // and the card must go.
  ChangeWheel([](WheelspinDrop& wheel) { wheel = {.utcValidUntil = wheel.utcValidUntil}; });
  Frame();
  EXPECT_FALSE(Find("Home/Wheel") || Find("WheelThumbnail"));
}

TEST_F(OneWheelTest, TheSolidOneCarriesAHeroFitsSevenSlotsAndKnocksItsPointer) {
  ExpectLine("Invalid items array");  // the flat one takes eight only
  ChangeWheel([](WheelspinDrop& wheel) {
    wheel.slots.RemoveAt(7);
    wheel.slots[0] = Prize("h_panda", "hero");
    // The results are replaced together with the slots, as an old one could name the slot that was
    // removed.
    wheel.results = {Shared<WheelspinResult>::Make(WheelspinResult{.slot = 0, .gems = 5, .ads = 1})};
  });
  GoToWheel();
  ASSERT_EQ(Scene().Slots.Count(), 7);
  // Two alternating colours do not close a ring of seven: slots 6 and 0 would look alike. So the
  // last slot has the same colour in both its fields.
  EXPECT_EQ(Scene().Slots[6]->defaultColor, Scene().Slots[6]->altColor);
  Ref<Object> hero = Scene().Slots[0]->spawnedObjects.First();
  Mesh posed;
  hero->Get<SkinnedMeshRenderer>()->Bake(posed);
  // The lowest point of the posed mesh is its position plus centre minus half its height: 0.1 +
  // 0.9 - 0.9 puts the soles at 0.1. The pose is baked first because it moves the bounds.
  float soles = hero->GetTransform()->LocalPosition().y + posed.LocalBounds().center.y - posed.LocalBounds().extents.y;
  EXPECT_NEAR(soles, Scene().Slots[0]->spawnPoint.y, 0.02f);
  Save("wheel-hero");

  // The line is expected again because the payment brings a new record, which the flat wheel turns
  // down too.
  ExpectLine("Invalid items array");
  PayGems();
  AwaitPaidSpin();
  EXPECT_TRUE(hero) << "the same prize keeps its model";
  Ref<SprungHingeJoint> pointer = Scene().GetInChildren<SprungHingeJoint>();
  int swings = 0;
  Input::Press(1, Vector2(400, 190));  // straight across, as the hand shows it
  // The finger goes from x 400 to 760 at one height, 30 a frame, instead of following the wheel's
  // curve as Pull does.
  for (int frame = 0; frame <= 12; ++frame) Input::MoveTo(1, Vector2(400 + 30 * float(frame), 190)), Frame();
  Input::Release(1);
  Frame();
  for (bool wasBent = false; IsTurning(); Frame()) {
    bool isBent = std::abs(pointer->Angle()) > 15;
    // Counts only the moment of bending: straight, bent, bent, straight, bent gives 2. The
    // exchange is skipped while the pointer is straight, so the line below is needed to reset
    // wasBent.
    swings += isBent && !std::exchange(wasBent, isBent);
    wasBent = isBent;
  }
  EXPECT_GT(swings, 4);  // of at least eight spikes, wherever it stops
  Run(0.25);             // the last spike may just have let it go
  EXPECT_NEAR(pointer->Angle(), 0, 5);
  CollectAndReturn();
  // The reference turns false when its object is destroyed, so the model must be gone once the
  // prize is won.
  EXPECT_FALSE(hero);
  ExpectTrueBalances();
}

TEST_F(OneWheelTest, TheSolidOneFitsSixSlots) {
  ExpectLine("Invalid items array");  // the flat one takes eight only
  ChangeWheel([](WheelspinDrop& wheel) {
    wheel.slots.Resize(6);
    // With six slots the result must name one from 0 to 5; slot 4 is taken, and the wheel has to
    // stop there.
    wheel.results = {Shared<WheelspinResult>::Make(WheelspinResult{.slot = 4, .gems = 5, .ads = 1})};
  });
  GoToWheel();
  Save("wheel-six");
  ExpectLine("Invalid items array");
  PayGems();
  AwaitPaidSpin();
  Flick(420);
  AwaitStopOn(4);
}

TEST_F(OneWheelTest, DISABLED_PictureOfTheCard) {
  isFlat = true;
  GoToWheel();
  Back();
  SaveShapes("wheel-card");
}

TEST_P(WheelTest, DISABLED_Pictures) {
  GoToWheel();
  for (std::string language : {"en", "ar", "de"}) {
    std::string name = ScreenName().Str() + "-" + language;
    SetLanguage(language);
    SaveShapes(name);
    // Each language uses up one paid spin, so the three of them need three results from the same
    // wheel.
    PayGems();
    AwaitPaidSpin();
    SaveShapes(name + "-paid");
    Flick(600);
    AwaitStopOn(Target());
    CollectAndReturn();
  }
  ChangeWheel([](WheelspinDrop& wheel) { wheel.resultIndex = 8; });
  SaveShapes(ScreenName().Str() + "-empty");
}

TEST_P(WheelTest, DISABLED_FilmStrip) {
  constexpr int kWide = 480, kHigh = 270, kAcross = 4;
  Picture strip(kWide * kAcross, kHigh * kAcross);
  int taken = 0;
  auto take = [&](double after) {
    Run(after);
    // Painting is switched on for the captured frame alone; the time between the pictures passes
    // unpainted.
    Painter::Current->isBlind = false;
    Frame();
    Painter::Current->isBlind = true;
    Picture picture = Screen::Capture();
    for (int y = 0; y < kHigh; ++y)
      for (int x = 0; x < kWide; ++x)
        strip.At(taken % kAcross * kWide + x, (kAcross - 1 - taken / kAcross) * kHigh + y) =
            picture.At(x * picture.width / kWide, y * picture.height / kHigh);
    ++taken;
  };
  GoToWheel();
  // The count is put back after each picture, so these six write over one cell and leave no trace
  // in the strip.
  for (int frame = 0; frame < 6; ++frame) take(0), taken = 0;  // until the photos are taken
  // The delayed answer leaves time to catch the wheel while the payment is under way.
  Backend().trouble.delay = 1;
  PayGems();
  take(0.2);
  Backend().trouble = {};
  AwaitPaidSpin();
  take(0.2), take(0.4);
  // Three pictures are taken by now. The turning adds at most eight, the stop four and the return
  // one, which together fill the sixteen cells; the limit of 11 keeps the strip from overflowing.
  Flick(500);
  while (taken < 11 && IsTurning()) take(0.4);
  while (IsTurning()) Frame();
  take(0.04), take(0.14), take(0.15), take(0.9);
  CollectAndReturn();
  take(0.4);
  PictureWorld::Save("menu-" + ScreenName().Str() + "-film", strip);
}

}  // namespace
}  // namespace game
