/*
 * Draws one reward of the pass as a cell, and the extra tiers as a single cell that changes its
 * content by the clock. The manager fills a normal cell with SetTarget and then sets lock, tick
 * and ready mark, which the icons and the base class hold. The extra cell gets its list from
 * Visualize, and OnEachFrame steps through it.
 */
#include "menu/economy/pass/BattlePassItemVisualizer.h"

#include "engine/base/Log.h"
#include "engine/world/Clock.h"
#include "menu/economy/pass/BattlePassManager.h"
#include "menu/shell/MenuManager.h"

namespace game {

REGISTER(BattlePassItemVisualizer);
REGISTER(BattlePassExtraItemsVisualizer);

BattlePassItemVisualizer& BattlePassItemVisualizer::SetTarget(std::optional<BattlePassRewardItem> target) {
  m_Target = std::move(target);
  // The scale is an offset from normal size: 0 or no target gives 1, and 0.5 gives 1.5.
  if (picture) picture->GetTransform()->SetLocalScale(Vector3(1 + (m_Target ? m_Target->scale : 0)));
  ShowItem(m_Target ? m_Target->amount : 0);
  return *this;
}

// Locking also takes away tick and ready mark. Unlocking brings neither back, so the caller has to
// set them again.
BattlePassItemVisualizer& BattlePassItemVisualizer::SetLocked(bool isLocked) {
  Switch(lockIcon, isLocked);
  return isLocked ? SetClaimed(false).SetReadyToClaim(false) : *this;
}

BattlePassItemVisualizer& BattlePassItemVisualizer::SetClaimed(bool isClaimed) {
  Switch(checkIcon, isClaimed);
  return *this;
}

BattlePassItemVisualizer& BattlePassItemVisualizer::SetReadyToClaim(bool isReady) {
  if (isReady) SetClaimed(false);
  ShowReady(isReady);
  return *this;
}

// ---- The extra tiers

void BattlePassExtraItemsVisualizer::OnCreate() {
  ClaimableVisualizer::OnCreate();
  setTargetTween = Tweens::Punch(picture->GetTransform(), PosePart::Scale, Vector3(0.2f), 0.25f, 10, 1);
  button->onClickKadraEvent.Add(this, &BattlePassExtraItemsVisualizer::OnClicked);
}

void BattlePassExtraItemsVisualizer::OnEachFrame() {
  if (Items.IsEmpty() || Clock::Now() <= nextItemTime) return;
  nextItemTime = Clock::Now() + nextItemInterval;
  NextItem();
}

void BattlePassExtraItemsVisualizer::Visualize(const BattlePass& season) {
  Items.Clear();
  if (season.HasExtraTires())
    for (const DropBucket& bucket : season.extraTires) Items.Append(bucket.drops);
  GetObject()->SetActive(!Items.IsEmpty());
  index = -1;
  if (Items.IsEmpty())
    SetTarget({}, 0);
  else
    NextItem();
}

void BattlePassExtraItemsVisualizer::NextItem() {
  if (Items.IsEmpty()) return Log::Error("Item count is Zero");
  // From -1 the first step gives 0, and after the last item it wraps to 0 again.
  index = (index + 1) % Items.Count();
  // A drop's amount is a range, so its middle is shown: 10 to 20 gives 15.
  SetTarget(Items[index].id, (Items[index].amount.min + Items[index].amount.max) / 2);
}

BattlePassExtraItemsVisualizer& BattlePassExtraItemsVisualizer::SetTarget(const Text& id, int count) {
  TargetId = id;
  ShowItem(count);
  setTargetTween.Restart();
  return *this;
}

BattlePassExtraItemsVisualizer& BattlePassExtraItemsVisualizer::SetReadyToClaim(bool isReady) {
  ShowReady(isReady);
  return *this;
}

void BattlePassExtraItemsVisualizer::OnClicked() {
  if (ReadyToClaim()) MenuManager::Inst()->battlePass->ClaimBattlePassItem(false);
}

}  // namespace game
