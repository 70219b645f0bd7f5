#pragma once

#include "backend/client/modules/Price.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game {

// The purse of advertisements: how many the player has watched for each purpose, and was not paid for yet. It outlasts
// scenes, outages and restarts; a view leaves it when the backend has done what it pays for.
//   AdViews::Add("pl_wheelspin", 2);
//   client.Inventory->PurchaseWheelspin.Execute(request, {}, {}, std::make_shared<AdViews>("pl_wheelspin", 2));
class AdViews : public tessel::Price {
 public:
  AdViews(const Text& purpose, int count);  // out of sight, like any price
  ~AdViews() override { Release(); }
  void Take() override;

  const Text Purpose;  // the preference that holds their number
  const int Count;

  static int Left(const Text& purpose);             // without those that are paying
  static int Paying(const Text& purpose);           // for something that isn't done yet
  static void Add(const Text& purpose, int price);  // where so many pay: fewer are forgotten after 72 hours
  static void Set(const Text& purpose, int count);

  static inline PerWorld<int> Changes;  // their number: whoever shows views compares it

 private:
  bool Release();

  bool m_IsHeld = true;
};

}  // namespace game
