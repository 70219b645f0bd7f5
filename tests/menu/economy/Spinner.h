/*
 * Pays for, turns and checks the flat or the solid prize wheel; isFlat chooses which one the
 * shared methods address. A round runs from GoToWheel through a payment to SpinOut, which waits
 * for the paid spin, flicks, awaits the stop, collects the prize and compares the wheel with the
 * backend's record. Tests prepare that record with ChangeWheel, which also brings it to the
 * client. The finger and the turning wheel advance by frameTime, so a test can choose its own
 * frame rate.
 */
#pragma once

#include "Shopper.h"
#include "engine/graphics/Camera.h"
#include "menu/economy/offers/ThumbnailManager.h"
#include "menu/economy/wheel/Wheelspin3DScene.h"
#include "menu/economy/wheel/Wheelspin3DSlot.h"
#include "menu/economy/wheel/Wheelspin3DWheel.h"
#include "menu/economy/wheel/WheelspinController.h"
#include "menu/economy/wheel/WheelspinSlotView.h"
#include "menu/shared/scroll/UIInfiniteScroll.h"
#include "models/SharedCatalog.h"

namespace game {

// A player with gems at one of the two prize wheels.
struct Spinner : Shopper {
  bool isFlat = false;
  double frameTime = 1.0 / 60;  // while he flicks and the wheel runs

  void SetUp() override {
    Enter();
    Give({{"GE", 5000}});
  }

  WheelspinController& Flat() { return *Scenes::FindAll<WheelspinController>(WithInactive).First(); }
  Wheelspin3DScene& Scene() { return *Wheelspin3DScene::Inst(); }
  Text ScreenName() const { return isFlat ? "FlatWheel" : "Wheel"; }
  WheelspinSale& Sale() { return isFlat ? Flat().sale : Scene().sale; }
  int Target() { return Sale().TargetSlot(); }
  bool CanLeave() { return Sale().closeButton->GetObject()->IsActive(); }
  Shared<TheoreticalItem> PrizeOn(int slot) {
    return isFlat ? Flat().slots[slot]->Target() : Scene().Slots[slot]->Target();
  }
  WheelspinDrop& WheelAtBackend() { return *Backend().users.Find(LocalPlayerInfo::PlayerID())->data->wheelspin; }

  // Changes the record at the backend, then fetches it and waits until the client holds another
  // drop than before. Without that wait the next step could still meet the old wheel.
  void ChangeWheel(const std::function<void(WheelspinDrop&)>& change) {
    Backend().Transact("another wheel", [&] { return change(WheelAtBackend()), true; });
    tessel::CombinedDataParams wanted;
    wanted.userData = true;
    Shared<WheelspinDrop> before = WheelspinSale::Drop();
    Session().User->FetchCombinedData(wanted);
    Await([&] { return WheelspinSale::Drop() != before; });
  }
  static Shared<TheoreticalItem> Prize(const Text& id, const Text& itemClass, int amount = 1) {
    auto item = Shared<TheoreticalItem>::Make(id, amount);
    item->itemClass = itemClass;
    return item;
  }
  void LetNextSpinWin(const Shared<TheoreticalItem>& prize) {
    // Replaces the prize in the slot that the next result names, so a result must be left:
    // resultIndex has to be below the number of results.
    ChangeWheel([&](WheelspinDrop& wheel) { wheel.slots[wheel.results[wheel.resultIndex]->slot] = prize; });
  }

  void GoToWheel() {
    if (!isFlat) return Tap("Home/Wheel");
    ThumbnailManager& strip = *MenuManager::Inst()->thumbnails;
    // The strip is dragged until the wheel's card stands first, at most nine times.
    for (int turns = 0; turns < 9 && strip.GetVisualizer(0)->Name() != "WheelThumbnail"; ++turns)
      Drag("Home/Thumbnails", {-300, 0}), Run(0.3);
    Tap("Home/WheelThumbnail");
  }
  void PayGems() {
    Tap("Offer/Buy");
    TapText("Buy");
  }
  void AwaitPaidSpin() {
    // A target of 0 or more means that a spin is paid and waiting; without one it is -1.
    Await([&] { return Target() >= 0; });
    Run(0.3);
    EXPECT_EQ(CurrentScreen(), ScreenName());
    // A paid spin has to be used first: the way out, the wallet and the offers are hidden until
    // then.
    EXPECT_FALSE(CanLeave() || Find("Head/Wallet") || Find("Offer/Buy") || Find("Offer/Watch"));
  }

  // Gives the screen point of a spot on the wheel, turned by so many degrees: about z for the flat
  // wheel, about the upright axis and through the camera for the solid one.
  Vector2 OnWheel(float degrees) {
    if (isFlat) return Vector2(Flat().innerWheel->Position() + Euler(0, 0, degrees) * Vector3(0, 200, 0));
    return Vector2(Scene().Camera->WorldToScreen(Scene().wheel->GetTransform()->Position() +
                                                 Euler(0, degrees, 0) * Vector3(0, 0, -2.5f)));
  }
  // The finger is down for 0.16 seconds, so 420 degrees a second become a pull of 67.2 degrees.
  void Flick(float degreesPerSecond) { Pull(degreesPerSecond * 0.16f, 0.16); }
  // Then the finger may rest; it is lifted, or something interrupts it.
  void Pull(float degrees, double seconds, double rest = 0, bool isInterrupted = false) {
    Input::Press(1, OnWheel(0));
    for (double time = 0; time < seconds + rest; time += frameTime) {
      world.Frame(frameTime);
      // The share of the way is capped at 1, so the finger reaches the full angle even at a coarse
      // frame rate and stays there while it rests. At 15 frames a second a flick has three steps:
      // about 0.42, 0.83 and 1.
      Input::MoveTo(1, OnWheel(degrees * float(std::min(1.0, (time + frameTime) / seconds))));
    }
    isInterrupted ? Input::Cancel(1) : Input::Release(1);
    for (int frame = 0; frame < 2; ++frame) world.Frame(frameTime);
  }
  // Whether the close button can be pressed tells of turning; whether it is there at all is what
  // CanLeave asks.
  bool IsTurning() { return !Sale().closeButton->Interactable(); }

  // The slot that stands nearest to the pointer, as an eye would judge it.
  int SlotAtPointer() {
    // Measures on what is drawn, not on the wheel's own reckoning, so that AwaitStopOn can hold
    // the two against each other.
    auto gap = [&](int slot) {
      if (isFlat)
        return Distance(Flat().slots[slot]->picture->GetTransform()->Position(), Flat().pointerArrow->Position());
      return Distance(Scene().Slots[slot]->GetTransform()->ToWorld({0, 0, 3}), Scene().wheel->pointerArrow->Position());
    };
    int nearest = 0;
    for (int slot = 1; slot < WheelAtBackend().slots.Count(); ++slot)
      if (gap(slot) < gap(nearest)) nearest = slot;
    return nearest;
  }
  void AwaitStopOn(int slot) {
    ASSERT_TRUE(IsTurning());
    // Fourteen seconds are more than the twelve that WheelStopTest allows a course, so a wheel
    // that still turns then is stuck.
    for (double time = 0; time < 14 && IsTurning(); time += frameTime) world.Frame(frameTime);
    ASSERT_FALSE(IsTurning());
    Run(0.2);
    EXPECT_EQ(SlotAtPointer(), slot);
    EXPECT_EQ(isFlat ? Flat().Slot() : Scene().wheel->Slot(), slot);
    EXPECT_TRUE(PrizeOn(slot));
  }
  void CollectAndReturn() {
    Collect();
    Await([&] { return CurrentScreen() == ScreenName() && !IsPresenting(); });
    EXPECT_EQ(Wheelspin3DScene::IsOpen(), !isFlat);
  }
  // From a paid spin back to the wheel; without a speed by the flat wheel's button.
  void SpinOut(std::optional<float> degreesPerSecond = 420) {
    AwaitPaidSpin();
    // The backend has already moved on when a spin is paid, so the spin at hand is the one before
    // resultIndex: after the first payment the index is 1 and results[0] names the slot. This must
    // be read after AwaitPaidSpin.
    int named = WheelAtBackend().results[WheelAtBackend().resultIndex - 1]->slot;
    degreesPerSecond ? Flick(*degreesPerSecond) : Tap("FlatWheel/Action");
    AwaitStopOn(named);
    CollectAndReturn();
    EXPECT_EQ(SlotAtPointer(), named);
    ExpectAgreement();
  }

  void ExpectAgreement() {
    ExpectTrueBalances();
    const WheelspinDrop& wheel = WheelAtBackend();
    // Results before resultIndex are won and their slots must be empty; the others must still hold
    // a prize. With an index of 3, turns 0 to 2 are empty.
    for (int turn = 0; turn < wheel.results.Count(); ++turn)
      EXPECT_EQ(bool(PrizeOn(wheel.results[turn]->slot)), turn >= wheel.resultIndex) << turn;
    bool isSoldOut = wheel.resultIndex == wheel.results.Count();
    EXPECT_EQ(Shows("You have won every prize!"), isSoldOut);
    // The bracket in front of the price keeps a 5 from matching the end of 15.
    if (!isSoldOut) EXPECT_TRUE(TextOf("Offer/Buy").EndsWith(">" + ToText(wheel.results[wheel.resultIndex]->gems)));
    EXPECT_TRUE(CanLeave());
  }
};

}  // namespace game
