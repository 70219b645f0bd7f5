/*
 * Compares the target's position with its own whenever the scroll view moves, and shows or hides
 * its canvas group by the sign of one offset.
 */
#include "menu/economy/road/TrophyRoadOffscreenTarget.h"

#include "engine/world/Object.h"

namespace game {

REGISTER(TrophyRoadOffscreenTarget);

void TrophyRoadOffscreenTarget::OnFirstFrame() {
  canvasGroup = Get<CanvasGroup>();
  scrollRect->OnMoved.Add(this, [this](Vector2) { Refresh(); });
  Refresh();
}

void TrophyRoadOffscreenTarget::Refresh() {
  Vector3 way = target->Position() - GetTransform()->Position();
  // Indexed by displayWhen, so the order must stay that of the enum.
  const float beyond[] = {-way.x, way.x, way.y, -way.y};
  bool isShown = beyond[int(displayWhen)] > 0 && target->GetObject()->IsActiveInHierarchy();
  canvasGroup->interactable = canvasGroup->blocksTouches = isShown;
  canvasGroup->alpha = isShown ? 1 : 0;
}

}  // namespace game
