/*
 * Sells turns of the wheel and keeps the prize between payment and hand-over. The offer is the
 * entry at resultIndex in the current wheel's results. An accepted answer sets aside the target
 * slot, the paid wheel and a hold on the prize, so that they outlast newer user data; Reward waits
 * a moment, presents the prize and clears them. Refresh and SetShown keep buttons, signs and timer
 * in line with this state.
 */
#include "menu/economy/wheel/WheelspinSale.h"

#include "backend/client/modules/UserData.h"
#include "backend/client/modules/UserInventory.h"
#include "foundation/time/TaskMaster.h"
#include "menu/economy/rewards/RewardDescription.h"
#include "menu/economy/rewards/RewardTracker.h"
#include "menu/shared/purchase/UIPurchaseButton.h"
#include "menu/shared/purchase/UIWatchAdButton.h"
#include "menu/shell/MenuManager.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/CloudExtensions.h"
#include "online/data/TesselTime.h"

namespace game {

REGISTER(WheelspinSale);

namespace {

constexpr float kUntilReward = 0.3f, kChestTimeOut = 12;  // s

// An index out of range gives null, which is how the turn after the last one reads as no offer.
template <class T>
Shared<T> At(const List<Shared<T>>& list, int index) {
  return index >= 0 && index < list.Count() ? list[index] : Shared<T>();
}

}  // namespace

Shared<WheelspinDrop> WheelspinSale::Drop() {
  const Shared<UserDataModel>& data = TesselManager::Inst()->User->Data.Value;
  return data ? data->wheelspin : Shared<WheelspinDrop>();
}

Shared<WheelspinResult> WheelspinSale::NextSpin() {
  Shared<WheelspinDrop> wheel = Drop();
  return wheel ? At(wheel->results, wheel->resultIndex) : Shared<WheelspinResult>();
}

void WheelspinSale::SetUp(const Callback<tessel::HeldPrice>& onGemsPaid,
                          const Callback<tessel::HeldPrice>& onAdWatched) {
  gemsButton->SetCurrency(Currency::GE).SetCallback(onGemsPaid);
  adButton->SetCallback(onAdWatched);
  timeLeft->OnStopped.Add(this, [this] {
    // Stopping alone is not enough: the screen must be shown and the server's time must have
    // reached the wheel's end.
    if (m_IsShown && double(TesselTime::ServerUtc()) >= timeLeft->UtcTime()) FetchNewWheel();
  });
}

// ---- The offer

void WheelspinSale::SetShown(bool isShown) {
  // Set before the timer is touched, because the OnStopped handler reads it.
  m_IsShown = isShown;
  if (!isShown) return timeLeft->StopTask();
  timeLeft->StartTask();
  bool isOutdated = Drop() && TesselTime::ServerUtc() > Drop()->utcValidUntil;
  // An expired wheel is replaced in any case, one with a prize the player already owns only while
  // the sale is not busy.
  if (isOutdated || (!IsBusy() && CloudExtensions::OwnsAny(ShownPrizes()))) FetchNewWheel();
}

void WheelspinSale::FetchNewWheel() {
  ShowOffer(nullptr);
  Log::Info("Fetch player info as the wheelspin time expired");
  tessel::CombinedDataParams wanted;
  wanted.userData = true;
  TesselManager::Inst()->User->FetchCombinedData(wanted);
}

WheelspinSale::Prizes WheelspinSale::ShownPrizes() const {
  // The paid wheel comes first, so that new user data cannot change the slots under a spin.
  Shared<WheelspinDrop> wheel = m_PaidWheel ? m_PaidWheel : Drop();
  if (!wheel) return {};
  Prizes prizes = wheel->slots;
  // Prizes of earlier turns are taken out, but not the one being spun for, which must be there
  // when the wheel stops. With results in slots 3 and 5, resultIndex 2 and target 5, slot 3 is
  // emptied and 5 stays.
  for (int turn = 0; turn < std::min(wheel->resultIndex, wheel->results.Count()); ++turn)
    if (const auto& won = wheel->results[turn]; won && won->slot != m_TargetSlot && At(prizes, won->slot))
      prizes[won->slot] = nullptr;
  return prizes;
}

void WheelspinSale::Refresh(bool hasSlots) {
  if (Shared<WheelspinDrop> wheel = Drop()) {
    timeLeft->SetTimerUtc(double(wheel->utcValidUntil));
    // A wheel already over does not start the timer, or data that still carry the old end could
    // set off one fetch after another.
    if (m_IsShown && wheel->utcValidUntil > TesselTime::ServerUtc()) timeLeft->StartTask();
  }
  // The close button and the wallet stay hidden while a prize waits, so the player does not leave
  // by them before it is handed over.
  for (Object* way : {closeButton->GetObject(), wallet.Get()}) way->SetActive(m_TargetSlot < 0);
  // Needs valid slots, or missing data would look like a sold-out wheel.
  if (soldOutSign) soldOutSign->SetActive(hasSlots && !IsBusy() && !NextSpin());
  ShowOffer(hasSlots && !IsBusy() ? NextSpin() : Shared<WheelspinResult>());
}

void WheelspinSale::ShowOffer(const Shared<WheelspinResult>& spin) {
  if (spin) gemsButton->SetPrice(float(spin->gems));
  gemsButton->GetObject()->SetActive(spin && spin->gems > 0);
  adButton->GetObject()->SetActive(spin && spin->ads > 0);
  // One price of zero is enough: gems 0 and ads 3 show this button beside the one for ads.
  if (freeSpinButton) freeSpinButton->GetObject()->SetActive(spin && (spin->gems == 0 || spin->ads == 0));
  if (waitingSign) waitingSign->SetActive(m_IsPurchasing);
}

// ---- Buying

void WheelspinSale::Purchase(Token token, const tessel::HeldPrice& price, int slotCount, const Callback<>& onAnswered,
                             const Callback<>& onFailed) {
  // Set before ShowOffer, which shows the waiting sign by it.
  m_IsPurchasing = true;
  ShowOffer(nullptr);
  Ref<WheelspinSale> sale = this;  // the answer may outlive the menu
  auto onResponse = [=](const tessel::PurchaseWheelspinResponse& response) {
    if (sale) sale->TakeAnswer(response, token, slotCount);
    Tools::SafeInvoke(onAnswered);
  };
  auto onError = [this, onFailed](const tessel::ErrorResponse&) {
    m_IsPurchasing = false;
    onFailed();
  };
  TesselManager& session = *TesselManager::Inst();
  tessel::PurchaseWheelspinRequest request{.token = token};
  if (Shared<WheelspinDrop> wheel = Drop()) {
    // Wheel and turn go along, so the request names the very offer that was on show.
    request.wheelUntil = wheel->utcValidUntil;
    request.turn = wheel->resultIndex;
  }
  session.Client->Inventory->PurchaseWheelspin.Execute(request, {&session, onResponse}, {this, onError}, price);
}

void WheelspinSale::TakeAnswer(const tessel::PurchaseWheelspinResponse& response, Token token, int slotCount) {
  m_IsPurchasing = false;
  const Shared<WheelspinDrop>& wheel = response.playerWheelspin;
  Shared<WheelspinResult> result;
  // Despite its name, resultSlot is an index into the results, and the entry found there names the
  // slot: 2 may lead to a result with slot 5, which becomes the target. Both indices and the prize
  // are checked before anything is stored, so a bad answer leaves no target behind.
  if (wheel && response.resultSlot < slotCount) result = At(wheel->results, response.resultSlot);
  if (!result || result->slot >= slotCount || !At(wheel->slots, result->slot))
    return Log::Error(Format("result.resultSlot is invalid {0}", response.resultSlot));
  m_TargetSlot = result->slot;
  m_PaidWheel = wheel;
  // The hold lasts until Present, which passes it on to the reward or returns it.
  m_HeldPrize = TesselManager::Inst()->Inventory->Hold({wheel->slots[m_TargetSlot]});
  paidSfx.Play();
  if (Shared<WheelspinResult> offered = NextSpin())
    GameEvents::OnWheelspinPurchase->RaiseGuarded(token, token == Token::GE ? offered->gems : offered->ads);
}

// ---- The prize

void WheelspinSale::Reward(const Callback<>& leave, const Callback<>& onRewarded, const Callback<>& back) {
  m_HasStopped = true;
  auto handOver = [=, this] {
    // Order matters: Present still reads the wheel and the slot, so they are cleared after it, and
    // onRewarded comes last so that its refresh finds no target.
    leave();
    Present(m_PaidWheel->slots[m_TargetSlot], back);
    m_TargetSlot = -1;
    m_PaidWheel = nullptr;
    m_HasStopped = false;
    onRewarded();
  };
  TaskMaster::AddDelayed({this, handOver}, kUntilReward);
}

void WheelspinSale::Present(const Shared<TheoreticalItem>& prize, const Callback<>& back) {
  // Taken out of the member first, so the hold is handed on just once.
  Held held = std::exchange(m_HeldPrize, nullptr);
  if (prize->itemClass != GD::ItemClass::CHEST)
    return RewardDescription{.items = {prize}, .held = held}.SetSkipSummary(true).SetCallback(back).Reward();
  TesselManager::Inst()->Inventory->Return(held);
  NavigationManager& navigation = MenuManager::Inst()->navigationManager;
  navigation.ShowProcessing(kChestTimeOut);
  Callback<> onFailed = [back, &navigation, menu = MenuManager::Inst()] {
    // The navigation belongs to the menu, which may be gone when a chest fails to open.
    if (menu) navigation.EndProcessing();
    back();
  };
  // An amount of 3 opens three chests, with the same callbacks for each.
  for (int piece = 0; piece < prize->amount; ++piece) RewardTracker::OpenChest(prize->id, back, onFailed);
}

}  // namespace game
