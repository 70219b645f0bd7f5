#pragma once

#include "foundation/core/MonoSingleton.h"
#include "telemetry/ads/AdServiceBase.h"

namespace game {

namespace tessel {
struct PurchaseItemResponse;
}

// Starts the advertisements when the menu is ready for the first time, and the player has answered what is asked there
// about his consent. It ticks them from then on.
//   Interstitial& slot = AdManager::Inst()->Service->Interstitial();
//   if (slot.IsAvailable) slot.Show("match_end");
class AdManager : public MonoDontDestroySingleton<AdManager> {
  DESCRIBED(AdManager, MonoDontDestroySingleton<AdManager>)

 public:
  AdManager();

  FIELD(verbose, bool) = false;
  FIELD(testDeviceIds, List<Text>);  // these get test advertisements
  std::unique_ptr<AdServiceBase> Service;

  static void GetAdvertisingID(const Callback<Text>& callback);  // before it returns; absent when there is none

  void OnEachFrame() override;
  void OnDestroying() override;

 protected:
  void OnAwake() override;

 private:
  void OnMenuReady(bool isReady);
  void OnConsentAnswered(bool);
  void StartService();
  void OnItemPurchased(const tessel::PurchaseItemResponse* response);

  bool m_HasStarted = false;
};

}  // namespace game
