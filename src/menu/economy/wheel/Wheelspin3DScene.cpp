/*
 * Runs the 3D prize wheel that takes the menu's place. Opening makes the scene once, then
 * refreshes and shows it; closing only hides it, so its slots and listeners remain. A purchase, by
 * gems or advertisement, goes to the sale, whose target slot makes the wheel ready to spin. When
 * the wheel has stopped, the sale gives the reward and gets callbacks to close or reopen the
 * scene.
 */
#include "menu/economy/wheel/Wheelspin3DScene.h"

#include "menu/economy/rewards/studio/Studio.h"
#include "menu/economy/wheel/Wheelspin3DSlot.h"
#include "menu/economy/wheel/Wheelspin3DWheel.h"
#include "menu/shared/purchase/UIWatchAdButton.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"

namespace game {

REGISTER(Wheelspin3DScene);

void Wheelspin3DScene::Open() {
  if (!HasInstanceCheck()) Clone(Resources::Load<Wheelspin3DScene>("Prefabs/MenuScenes/WheelspinScene"))->Init();
  // Changes of the user's data are ignored while the scene is closed, so it has to catch up before
  // it is shown.
  Inst()->Refresh();
  Inst()->SetVisibility(true);
}

void Wheelspin3DScene::Close() {
  if (IsOpen()) Inst()->SetVisibility(false);
}

bool Wheelspin3DScene::IsOpen() { return HasInstanceCheck() && Inst()->GetObject()->IsActive(); }

void Wheelspin3DScene::Init() {
  Camera = GetInChildren<engine::Camera>();
  wheel->SetUp(this);
  sale.SetUp({this, &Wheelspin3DScene::OnPurchaseWithGems}, {this, &Wheelspin3DScene::OnAdWatched});
  sale.closeButton->onClickKadraEvent.Add(this, [] { Close(); });
  TesselManager::Inst()->User->Data.AddListener(Callback<>(this, &Wheelspin3DScene::OnDataUpdated), false);
}

void Wheelspin3DScene::OnDestroying() {
  MonoSingleton::OnDestroying();
  // The manager may already be gone when the world is torn down.
  if (TesselManager::HasInstanceCheck())
    TesselManager::Inst()->User->Data.RemoveListener(Callback<>(this, &Wheelspin3DScene::OnDataUpdated));
}

// The menu gets the opposite state, so that the two don't show together. Listeners are told last,
// when everything has been switched.
void Wheelspin3DScene::SetVisibility(bool visible) {
  GetObject()->SetActive(visible);
  Camera->SetEnabled(visible);
  Studio::ShowMenu(!visible);
  sale.SetShown(visible);
  OnVisivilityChange->RaiseGuarded(visible);
}

// ---- What it shows

void Wheelspin3DScene::OnDataUpdated() {
  if (IsOpen()) Refresh();
}

void Wheelspin3DScene::Refresh() {
  WheelspinSale::Prizes prizes = sale.ShownPrizes();
  // Without prizes the old slots stay as they are, but the sale is told that there are none to
  // spin for.
  if (!prizes.IsEmpty()) SetUp(prizes);
  bool hasSlots = !prizes.IsEmpty() && !Slots.IsEmpty();
  sale.Refresh(hasSlots);
  Shared<WheelspinResult> spin = WheelspinSale::NextSpin();
  if (hasSlots && !sale.IsBusy() && spin && spin->ads > 0)
    sale.adButton->SetCount(spin->ads).SetPlacementKey("wheelspin");
}

void Wheelspin3DScene::SetUp(const WheelspinSale::Prizes& items) {
  if (items.IsAbsent()) return Log::Error("Invalid items array");
  // Slots are rebuilt only when their number changes; otherwise the same ones take the new prizes.
  // If no prefab fits, the list is empty and the loop does nothing.
  if (Slots.Count() != items.Count()) BuildSlots(items.Count());
  for (int i = 0; i < Slots.Count(); ++i) Slots[i]->SetTarget(items[i]);
}

void Wheelspin3DScene::BuildSlots(int count) {
  for (const Ref<Wheelspin3DSlot>& slot : std::exchange(Slots, {})) DestroyNow(slot->GetObject());
  auto* prefab = prefabs.Find([&](const Ref<Wheelspin3DSlot>& each) { return each->wheelspinSize == count; });
  if (!prefab) return Log::Error(Format("Error, unable to find prefab that matches slot counbt {0}", count));
  while (Slots.Count() < count) Slots.Add(Clone(*prefab, wheel->GetTransform()));
  // Init waits until the list is complete, since each slot takes its index and the total count
  // from it.
  for (const Ref<Wheelspin3DSlot>& slot : Slots) slot->Init(this);
}

// ---- A spin

void Wheelspin3DScene::PurchaseSpin(Token purchaseToken, const tessel::HeldPrice& price) {
  sale.Purchase(purchaseToken, price, Slots.Count(), {this, &Wheelspin3DScene::OnTargetSlotChanged},
                {this, &Wheelspin3DScene::OnDataUpdated});
}

// A negative target slot means that there is no result to spin to.
void Wheelspin3DScene::OnTargetSlotChanged() { wheel->SetReadyToSpin(TargetSlot() >= 0); }

void Wheelspin3DScene::OnWheelspinStart() { sale.closeButton->SetInteractable(false); }

void Wheelspin3DScene::OnWheelspinStop() {
  sale.closeButton->SetInteractable(true);
  sale.Reward({this, [] { Close(); }}, {this, &Wheelspin3DScene::OnTargetSlotChanged}, {this, [] { Open(); }});
}

}  // namespace game
