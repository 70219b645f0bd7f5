#pragma once

#include "foundation/core/MonoSingleton.h"
#include "menu/economy/wheel/WheelspinSale.h"

namespace engine {
class Camera;
}

namespace game {

class Wheelspin3DSlot;
class Wheelspin3DWheel;

// The 3D prize wheel, in place of the menu. It is made when it first opens, and stays as long as the menu.
class Wheelspin3DScene : public MonoSingleton<Wheelspin3DScene> {
  DESCRIBED(Wheelspin3DScene, MonoSingleton<Wheelspin3DScene>)

 public:
  static inline PerWorld<Event<bool>> OnVisivilityChange;

  FIELD(sale, WheelspinSale);
  FIELD(wheel, Ref<Wheelspin3DWheel>);
  FIELD(prefabs, List<Ref<Wheelspin3DSlot>>);  // one for each number of slots

  Ref<engine::Camera> Camera;
  List<Ref<Wheelspin3DSlot>> Slots;

  static void Open();
  static void Close();
  static bool IsOpen();

  int TargetSlot() const { return sale.TargetSlot(); }
  void Refresh();
  void SetUp(const WheelspinSale::Prizes& items);
  void SetVisibility(bool visible);
  void OnPurchaseWithGems(const tessel::HeldPrice& price) { PurchaseSpin(Token::GE, price); }
  void OnAdWatched(const tessel::HeldPrice& price) { PurchaseSpin(Token::AD, price); }
  void PurchaseSpin(Token purchaseToken, const tessel::HeldPrice& price);
  void OnWheelspinStart();
  void OnWheelspinStop();

  void OnDestroying() override;

 private:
  void Init();
  void OnDataUpdated();
  void BuildSlots(int count);
  void OnTargetSlotChanged();
};

}  // namespace game
