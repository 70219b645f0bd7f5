#pragma once

#include "backend/client/modules/Price.h"
#include "engine/base/Event.h"
#include "engine/base/Shared.h"
#include "models/Currency.h"
#include "ui/sound/SoundIdentityReference.h"

namespace game {

class TimeVisualizer;
class UIButton;
class UIPurchaseButton;
class UIWatchAdButton;
struct Holding;
struct TheoreticalItem;
struct WheelspinDrop;
struct WheelspinResult;

namespace tessel {
struct PurchaseWheelspinResponse;
}

// What both wheels do alike: they offer the next spin, buy it, keep the slot that the backend named, and hand its prize
// over once they have stopped.
class WheelspinSale : public Tracked {
  DESCRIBED(WheelspinSale)

 public:
  using Prizes = List<Shared<TheoreticalItem>>;

  FIELD(gemsButton, Ref<UIPurchaseButton>);
  FIELD(adButton, Ref<UIWatchAdButton>);
  FIELD(freeSpinButton, Ref<UIButton>);  // may be missing, as the two signs
  FIELD(closeButton, Ref<UIButton>);
  FIELD(wallet, Ref<Object>);  // which leads to the shop
  FIELD(timeLeft, Ref<TimeVisualizer>);
  FIELD(waitingSign, Ref<Object>);
  FIELD(soldOutSign, Ref<Object>);
  FIELD(paidSfx, SoundIdentityReference);

  static Shared<WheelspinDrop> Drop();        // none without user data
  static Shared<WheelspinResult> NextSpin();  // none when all is won

  void SetUp(const Callback<tessel::HeldPrice>& onGemsPaid, const Callback<tessel::HeldPrice>& onAdWatched);
  void SetShown(bool isShown);  // the count-down runs meanwhile, and an expired wheel is fetched anew

  Prizes ShownPrizes() const;  // absent where one was won
  void Refresh(bool hasSlots);
  bool IsBusy() const { return m_IsPurchasing || m_TargetSlot >= 0; }

  // `onAnswered` hears of the target before the user data change.
  void Purchase(Token token, const tessel::HeldPrice& price, int slotCount, const Callback<>& onAnswered,
                const Callback<>& onFailed);
  int TargetSlot() const { return m_TargetSlot; }  // -1 without a paid spin
  bool IsReadyToSpin() const { return m_TargetSlot >= 0 && !m_HasStopped; }
  // After a moment `leave` runs, the prize is presented, and `onRewarded` finds no target; `back` runs at the end.
  void Reward(const Callback<>& leave, const Callback<>& onRewarded, const Callback<>& back);

 private:
  void ShowOffer(const Shared<WheelspinResult>& spin);
  void FetchNewWheel();
  void TakeAnswer(const tessel::PurchaseWheelspinResponse& response, Token token, int slotCount);
  void Present(const Shared<TheoreticalItem>& prize, const Callback<>& back);

  int m_TargetSlot = -1;
  Shared<WheelspinDrop> m_PaidWheel;  // it stays until its prize is shown, though the next day's comes
  std::shared_ptr<Holding> m_HeldPrize;
  bool m_IsShown = false, m_IsPurchasing = false, m_HasStopped = false;
};

}  // namespace game
