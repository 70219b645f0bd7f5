/*
 * Lets the base draw the item first, then sets the title that the trophy road has for its id, if
 * any.
 */
#include "menu/economy/road/UnlockVisualizer.h"

#include "menu/economy/road/TrophyRoadManager.h"
#include "menu/shell/MenuManager.h"

namespace game {

REGISTER(UnlockVisualizer);

void UnlockVisualizer::OnUpdated() {
  TheoreticalItemVisualizer::OnUpdated();
  if (const TrophyRoadItemInfo* info = MenuManager::Inst()->trophyRoad->FindInfo(ItemId())) title->SetKey(info->title);
}

}  // namespace game
