/*
 * Runs one reward at a time through the stages chest, items, bonus and summary. Reward begins a
 * presentation or queues it behind the current one; taps and finished stages come in through Next
 * and NextStage, with Stage as the shared position. OnFinished closes the screen, lets the
 * inventory have the held items and begins the next reward in the queue. Current stays set for the
 * whole presentation, and the stages read their items from it.
 */
#include "menu/economy/rewards/RewardManager.h"

#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"
#include "foundation/time/TaskMaster.h"
#include "menu/economy/rewards/RewardBonusAnimation.h"
#include "menu/economy/rewards/RewardStages.h"
#include "menu/economy/rewards/present/PresentBoxScene.h"
#include "menu/shell/MenuManager.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"
#include "ui/windows/Attention.h"

namespace game {

REGISTER(RewardManager);

void RewardManager::OnInitialize() {
  chest->SetUp(this);
  background->SetUp(this);
  item->SetUp(this);
  bonus->SetUp(this);
  summary->SetUp(this);
  Tracker.SetUp(this);
  nextButton->onClickKadraEvent.Add(this, &RewardManager::Next);
  // Coming back to the arena during a presentation brings the reward screen up again, one frame
  // later.
  Manager()->navigationManager.arenaElement->onShowKadraEvents.Add(this, [this] {
    if (Current) TaskMaster::AddFrameDelayed({this, &RewardManager::Resume});
  });
  Attention::Enter(this, Attention::Prize, [this] { return IsShown(); });
}

// A room that his friends open may have taken its place. The first hero's present comes without a reward.
bool RewardManager::IsShown() const {
  // In the chest stage the presentation counts as shown even while uiElement is hidden.
  return PresentBoxScene::HasInstanceCheck() || (Current && (Stage == chest.Get() || uiElement->IsVisible()));
}

void RewardManager::Destroy() { Tracker.Destroy(); }

bool RewardManager::IsNewHero(const TheoreticalItem& item) {
  if (item.itemClass != GD::ItemClass::HERO) return false;
  // Works only while the inventory still has the hero locked, so it must be asked before the held
  // items are returned.
  Shared<InventoryHero> hero = TesselManager::Inst()->Inventory->Heroes.Find(item.id);
  return hero && !hero->IsUnlocked();
}

void RewardManager::Reward(const RewardDescription& description) {
  if (description.items.IsEmpty()) {
    Log::Error("Nothing to reward.");
    return Manager()->navigationManager.ShowMainMenu();
  }
  if (Current) {
    Scheduled.Add(description);
    Manager()->navigationManager.EndProcessing();  // a question that this one came behind may have asked for it
    Resume();
  } else {
    Begin(description);
  }
  // These events are raised at once, even for a reward that has just been queued.
  if (!description.chestId.IsEmpty()) GameEvents::OnChestOpened->RaiseGuarded(description.chestId, &description.items);
  for (const Shared<TheoreticalItem>& won : description.items)
    if (won && IsNewHero(*won)) GameEvents::OnHeroUnlocked->RaiseGuarded(won->id);
}

void RewardManager::Begin(const RewardDescription& description) {
  NavigationManager& navigation = Manager()->navigationManager;
  m_From = navigation.IsProcessing() ? nullptr : navigation.ShownScreen();
  Current = std::make_shared<RewardDescription>(description);
  // Works on the copy in Current, so the caller's description keeps its order.
  Current->Sort();
  item->Prepare(Current->items);
  item->Prepare(Current->bonusItems);
  Stage = chest.Get();
  navigation.KeepScreen();
  Next();
}

// Another screen may have taken its place, as the shop does for who lacks the gems for a bonus.
void RewardManager::Resume() {
  if (Stage && Stage != chest.Get()) uiElement->Show();
}

void RewardManager::Next() {
  if (Stage && Clock::Now() >= nextStepTimelock) Stage->Next();
}

void RewardManager::LockNextStep(float seconds) {
  // A shorter lock never cuts a longer one: with 2 s left, a call for 0.5 s changes nothing.
  nextStepTimelock = std::max(nextStepTimelock, Clock::Now() + seconds);
}

void RewardManager::NextStage() {
  // The closing nullptr follows the summary, so stepping past the last stage gives no stage and
  // ends the presentation.
  IRewardStage* stages[] = {chest.Get(), item.Get(), bonus.Get(), summary.Get(), nullptr};
  if (!Stage) return Log::Error(Format("Error Stage == {0}", "none"));
  Stage = *(std::ranges::find(stages, Stage) + 1);
  Stage ? Next() : OnFinished();
}

void RewardManager::OnFinished() {
  // A lock still running would make Begin's call of Next do nothing, and the queued reward would
  // not start.
  nextStepTimelock = 0;
  background->Hide();
  item->Clean();
  summary->Hide();
  uiElement->Hide();
  Manager()->navigationManager.ShowMainMenu();
  for (const Held& held : {Current->held, Current->heldBonus}) TesselManager::Inst()->Inventory->Return(held);
  if (Current->callback)
    Tools::SafeInvoke(Current->callback);
  else if (m_From)
    m_From->Show();
  // Cleared only after the callback, so a reward handed over from inside it is queued and picked
  // up below instead of starting in the middle of this clean-up.
  Current = nullptr;
  if (Scheduled.IsEmpty()) return;
  // Copied out, since RemoveAt would leave a reference into the list dangling.
  RewardDescription next = Scheduled.First();
  Scheduled.RemoveAt(0);
  Begin(next);
}

}  // namespace game
