#include "menu/economy/rewards/RewardTracker.h"

#include "backend/client/modules/UserInventory.h"
#include "engine/world/Clock.h"
#include "menu/economy/rewards/RewardDescription.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/shared/purchase/Purchases.h"
#include "menu/shell/MenuManager.h"
#include "models/SharedCatalog.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "ui/windows/NotificationTagManager.h"

namespace game {

namespace {

// Longer than any answer takes. It outlasts a refusal, too, or the inventory that is fetched then would ask again.
constexpr double kPatience = 30;
PerWorld<Map<Text, double>> s_BeingOpened;  // until when, by chest; answers outlive the menu

TesselUserInventory& Inventory() { return *TesselManager::Inst()->Inventory; }

bool IsBeingOpened(const Text& chestId) {
  const double* until = s_BeingOpened->Find(chestId);
  return until && Clock::Real() < *until;
}

}  // namespace

void RewardTracker::OnInitialize() {
  Callback<> count{this, &RewardTracker::CheckHeroesUpgradeAvailableTag};
  Inventory().Cards.AddListener(count, true);
  Inventory().Heroes.AddListener(count, true);
  Inventory().Coins.AddListener(count, true);
  Inventory().Chests.AddListener(Callback<>(this, &RewardTracker::CheckUnopenedChests), true);
}

void RewardTracker::Destroy() {
  if (!TesselManager::HasInstanceCheck()) return;
  Callback<> count{this, &RewardTracker::CheckHeroesUpgradeAvailableTag};
  Inventory().Cards.RemoveListener(count);
  Inventory().Heroes.RemoveListener(count);
  Inventory().Coins.RemoveListener(count);
  Inventory().Chests.RemoveListener(Callback<>(this, &RewardTracker::CheckUnopenedChests));
}

void RewardTracker::CheckHeroesUpgradeAvailableTag() {
  if (SharedCatalog::Heroes->IsEmpty()) return;
  int count = 0;
  for (const Shared<InventoryHero>& hero : Inventory().Heroes) count += Inventory().CanUpgrade(hero);
  NotificationTagManager::UpdateValue(NotificationTag::HeroesUpgrade, count);
}

void RewardTracker::CheckUnopenedChests() {
  const auto* chest = Inventory().Chests.Value.Find([](const auto& owned) { return owned->count > 0; });
  if (chest && MenuManager::HasInstanceCheck()) OpenChest((*chest)->id);
}

void RewardTracker::OpenChest(const Text& chestId, const Callback<>& onPresented) {
  if (IsBeingOpened(chestId)) return;
  s_BeingOpened->Set(chestId, Clock::Real() + kPatience);
  auto onOpened = [chestId, onPresented](const tessel::OpenChestResponse& response) {
    s_BeingOpened->Remove(chestId);
    if (MenuManager::HasInstanceCheck())
      RewardDescription::Create(response.claimedItems)
          .SetBonus(response.bonusItems)
          .SetChestId(chestId)
          .SetCallback(onPresented)
          .Reward();
    else
      Inventory().ModifyItemAmountsLocally(response.claimedItems);
    Inventory().ModifyItemAmountLocally(chestId, GD::ItemClass::CHEST, -1, 0);
  };
  TesselManager& session = *TesselManager::Inst();
  session.Client->Inventory->OpenChest.Execute({.chestId = chestId}, {&session, onOpened}, Purchases::RefetchOnError());
}

}  // namespace game
