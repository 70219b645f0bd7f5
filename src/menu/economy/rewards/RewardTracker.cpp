#include "menu/economy/rewards/RewardTracker.h"

#include "backend/client/modules/UserInventory.h"
#include "engine/world/Clock.h"
#include "foundation/time/TaskMaster.h"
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

struct Opening {
  Text chestId;
  double until;
  bool operator==(const Opening&) const = default;
};
PerWorld<List<Opening>> s_BeingOpened;  // answers outlive the menu

TesselUserInventory& Inventory() { return *TesselManager::Inst()->Inventory; }

bool IsBeingOpened(const Text& chestId) {
  s_BeingOpened->RemoveIf([](const Opening& opening) { return opening.until <= Clock::Real(); });
  return s_BeingOpened->Find([&](const Opening& opening) { return opening.chestId == chestId; });
}

void Present(const Text& chestId, const tessel::OpenChestResponse& response, const Callback<>& onPresented) {
  if (MenuManager::HasInstanceCheck())
    RewardDescription::Create(response.claimedItems)
        .SetBonus(response.bonusItems)
        .SetChestId(chestId)
        .SetCallback(onPresented)
        .Reward();
  else
    Inventory().ModifyItemAmountsLocally(response.claimedItems);
  if (Inventory().GetItemAmount(chestId, GD::ItemClass::CHEST) > 0)  // a new one only if the inventory came meanwhile
    Inventory().ModifyItemAmountLocally(chestId, GD::ItemClass::CHEST, -1, 0);
}

Routine Open(Text chestId, double delay, Callback<> onPresented, Callback<> onFailed) {
  Opening opening = s_BeingOpened->Add({chestId, Clock::Real() + delay + kPatience});
  if (delay > 0) co_await Seconds(delay);
  auto onOpened = [opening, onPresented](const tessel::OpenChestResponse& response) {
    s_BeingOpened->Remove(opening);
    Present(opening.chestId, response, onPresented);
  };
  TesselManager& session = *TesselManager::Inst();
  session.Client->Inventory->OpenChest.Execute({.chestId = chestId}, {&session, onOpened},
                                               Purchases::RefetchOnError(onFailed));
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
  if (!IsBeingOpened(chestId)) TesselManager::Inst()->Start(Open(chestId, 0, onPresented, {}));
}

void RewardTracker::OpenNewChest(const Text& chestId, double delay, const Callback<>& onPresented,
                                 const Callback<>& onFailed) {
  TesselManager::Inst()->Start(Open(chestId, delay, onPresented, onFailed));
  if (!MenuManager::HasInstanceCheck()) return;
  // One more try for a chest that was refused, and has come with the inventory.
  TaskMaster::AddDelayed({&MenuManager::Inst()->rewardManager->Tracker, &RewardTracker::CheckUnopenedChests},
                         delay + kPatience + 1);
}

}  // namespace game
