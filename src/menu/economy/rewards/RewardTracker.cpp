/*
 * Listens to the inventory to keep the hero upgrade tag current, to open owned chests and to
 * present season rewards. CheckUnopenedChests takes one chest, OpenChest asks the backend, and
 * either answer starts GoOn, which after a pause looks for the next one. m_IsOpening keeps this
 * chain single within one tracker, while s_PausedUntil also holds for a tracker that a new menu
 * brings. The routines run on TesselManager, not on the tracker, and check for a menu again after
 * waiting.
 */
#include "menu/economy/rewards/RewardTracker.h"

#include "backend/client/modules/UserInventory.h"
#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"
#include "menu/economy/rewards/RewardDescription.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/shell/MenuManager.h"
#include "models/SharedCatalog.h"
#include "online/Session.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "ui/windows/NotificationTagManager.h"

namespace game {

namespace {

constexpr double kPause = 0.25, kPauseAfterRefusal = 30;  // s; hundreds of chests must not flood the line

// Kept outside the tracker, so that a new menu with a fresh m_IsOpening still respects the pause.
PerWorld<double> s_PausedUntil;  // real time

using Session::Inventory;

// Held back it stays shut: without a menu until the next one.
Routine OpenLater(Text chestId, Held held, double delay, Callback<> onPresented, Callback<> onFailed) {
  co_await NextFrame();
  if (delay > 0) co_await Seconds(delay);
  // The hold must end before the chest is opened, since OpenChest pays with it.
  Inventory().Return(held);
  if (MenuManager::HasInstanceCheck()) RewardTracker::OpenChest(chestId, onPresented, onFailed);
}

}  // namespace

void RewardTracker::OnInitialize() {
  Callback<> count{this, &RewardTracker::CheckHeroesUpgradeAvailableTag};
  Inventory().Cards.AddListener(count, true);
  Inventory().Heroes.AddListener(count, true);
  Inventory().Coins.AddListener(count, true);
  Inventory().Chests.AddListener(Callback<>(this, &RewardTracker::CheckUnopenedChests), true);
  Inventory().OnSeasonRewards.Add(this, &RewardTracker::ShowSeasonRewards);
  MenuManager::IsReady->AddListener(Callback<>(this, &RewardTracker::ShowSeasonRewards), true);
}

void RewardTracker::Destroy() {
  if (!TesselManager::HasInstanceCheck()) return;
  // Built anew from the same object and method, to match the callback that was added.
  Callback<> count{this, &RewardTracker::CheckHeroesUpgradeAvailableTag};
  Inventory().Cards.RemoveListener(count);
  Inventory().Heroes.RemoveListener(count);
  Inventory().Coins.RemoveListener(count);
  Inventory().Chests.RemoveListener(Callback<>(this, &RewardTracker::CheckUnopenedChests));
}

void RewardTracker::CheckHeroesUpgradeAvailableTag() {
  // Without the catalog nothing can be judged yet, and the tag keeps its last value.
  if (SharedCatalog::Heroes->IsEmpty()) return;
  int count = 0;
  // Each hero that can be upgraded adds 1, the others 0.
  for (const Shared<InventoryHero>& hero : Inventory().Heroes) count += Inventory().CanUpgrade(hero);
  NotificationTagManager::UpdateValue(NotificationTag::HeroesUpgrade, count);
}

void RewardTracker::CheckUnopenedChests() {
  if (m_IsOpening || Clock::Real() < *s_PausedUntil || !MenuManager::HasInstanceCheck()) return;
  // The list may contain chests with a count of 0, which are passed over.
  const auto* chest = Inventory().Chests.Value.Find([](const auto& owned) { return owned->count > 0; });
  if (!chest) return;
  // Set before the request goes out, so that a change of the inventory in the meantime does not
  // open a second chest. GoOn clears it.
  m_IsOpening = true;
  OpenChest((*chest)->id);
}

void RewardTracker::ShowSeasonRewards() {
  // Takes the rewards only when the menu is ready to show them; until then they stay with the
  // inventory, and IsReady calls this again.
  Held held = MenuManager::IsReady->Value ? Inventory().TakeSeasonRewards() : nullptr;
  if (held) RewardDescription{.items = TesselUserInventory::ItemsOf(held), .held = held}.Reward();
}

// The later end wins: after a refusal at 100 s the pause lasts until 130, and a success at 110
// does not cut it to 110.25. The tracker is looked up only after the wait, as the menu may have
// been replaced by then.
Routine RewardTracker::GoOn(double pause) {
  *s_PausedUntil = std::max(*s_PausedUntil, Clock::Real() + pause);
  co_await RealSeconds(pause);
  if (!MenuManager::HasInstanceCheck()) co_return;
  RewardTracker& tracker = MenuManager::Inst()->rewardManager->Tracker;
  tracker.m_IsOpening = false;
  tracker.CheckUnopenedChests();
}

void RewardTracker::OpenChest(const Text& chestId, const Callback<>& onPresented, const Callback<>& onFailed) {
  TesselManager& session = *TesselManager::Inst();
  tessel::HeldPrice chest = Inventory().Pay({chestId, 1});
  // Captures the id and the callbacks by value, because the answer comes after this call has
  // returned and its references may be gone.
  auto onOpened = [=, &session](const tessel::OpenChestResponse& response) {
    // The next chest may be asked for while this one is still being presented; RewardManager
    // queues what arrives.
    session.Start(GoOn(kPause));
    RewardDescription::Create(response.claimedItems)
        .SetBonus(response.bonusItems)
        .SetChestId(chestId)
        .SetCallback(onPresented)
        .Reward();
  };
  auto onRefused = [=, &session](const tessel::ErrorResponse&) {
    session.Start(GoOn(kPauseAfterRefusal));
    Tools::SafeInvoke(onFailed);
  };
  session.Client->Inventory->OpenChest.Execute({.chestId = chestId}, {&session, onOpened}, {&session, onRefused},
                                               chest);
}

void RewardTracker::OpenNewChest(const Text& chestId, double delay, const Callback<>& onPresented,
                                 const Callback<>& onFailed) {
  // Without the hold, CheckUnopenedChests could find the chest and open it before its delay is
  // over.
  Held held = Inventory().Hold({Shared<TheoreticalItem>::Make(chestId, 1)});
  TesselManager::Inst()->Start(OpenLater(chestId, held, delay, onPresented, onFailed));
}

}  // namespace game
