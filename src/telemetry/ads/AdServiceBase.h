#pragma once

#include "foundation/core/ModuleBase.h"
#include "telemetry/ads/Ad.h"

namespace game {

class AdManager;

// Owns one slot of each kind, and keeps them filled.
class AdServiceBase : public ModuleBase<AdManager> {
 public:
  bool IsReady = false;
  bool Verbose = false;

  virtual game::Rewarded& Rewarded() = 0;
  virtual game::Interstitial& Interstitial() = 0;

  virtual void Start();  // with title data and user data in
  virtual void OnReady();
  virtual void Update();
  virtual void OpenDebugTool();
  virtual void OnConsentChanged() {}  // after the start

  void WithdrawInterstitials();  // from a player who has paid
  static bool IsPaid(float price) { return price > 0.01f; }

 protected:
  void Trace(const Text& line) const;

 private:
  double nextLoadedCheckTime = 0;
};

}  // namespace game
