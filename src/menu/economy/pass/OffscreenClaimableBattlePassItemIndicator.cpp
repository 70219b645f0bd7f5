/*
 * Points to the nearest claimable reward on the chosen side of this object by showing its picture,
 * or fades out if there is none. OnUpdated fetches the list of ready cells anew, while Refresh
 * reuses it for each movement of the scroll view.
 */
#include "menu/economy/pass/OffscreenClaimableBattlePassItemIndicator.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/ScrollView.h"
#include "menu/economy/pass/BattlePassItemVisualizer.h"
#include "menu/economy/pass/BattlePassManager.h"
#include "menu/shell/MenuManager.h"

namespace game {

REGISTER(OffscreenClaimableBattlePassItemIndicator);

void OffscreenClaimableBattlePassItemIndicator::OnFirstFrame() {
  canvasGroup = Get<CanvasGroup>();
  MenuManager::Inst()->battlePass->OnUpdated.Add(this, &OffscreenClaimableBattlePassItemIndicator::OnUpdated);
  GetInParents<ScrollView>()->OnMoved.Add(this, [this](Vector2) { Refresh(); });
  OnUpdated();
}

void OffscreenClaimableBattlePassItemIndicator::OnUpdated() {
  claimable = MenuManager::Inst()->battlePass->ReadyCells();
  Refresh();
}

void OffscreenClaimableBattlePassItemIndicator::Refresh() {
  auto wayTo = [this](const auto& cell) { return cell->GetTransform()->Position() - GetTransform()->Position(); };
  // Cells can be destroyed between two updates of the list. Their empty references must go before
  // the sort, which reads positions.
  claimable.RemoveIf([](const auto& cell) { return !cell; });
  // Nearest first, so that Find returns the closest cell on a wanted side.
  std::ranges::sort(claimable, {}, [&](const auto& cell) { return Length(wayTo(cell)); });
  auto target = claimable.Find([&](const auto& cell) {
    return (showWhenClaimableOnLeft && wayTo(cell).x < 0) || (showWhenClaimableOnRight && wayTo(cell).x > 0);
  });
  canvasGroup->alpha = target ? 1 : 0;
  if (target) picture->sprite = (*target)->picture->sprite;
}

}  // namespace game
