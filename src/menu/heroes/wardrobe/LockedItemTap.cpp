/*
 * A tap on an item the player doesn't own shakes it and opens a notification with the words of
 * WayToItem.
 */
#include "menu/heroes/wardrobe/LockedItemTap.h"

#include "menu/heroes/views/WayToItem.h"
#include "menu/shared/items/IItemVisualizer.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(LockedItemTap);

void LockedItemTap::OnPointerClick(const PointerData*) {
  Text id = Get<IItemVisualizer>()->ItemId();
  if (TesselManager::Inst()->Inventory->GetItemAmount(id) > 0) return;
  // Ends a shake still running, so that quick taps don't start the next one from a tilted pose.
  m_Shake.Complete();
  m_Shake = Tweens::Punch(GetTransform(), PosePart::Rotation, Vector3(0, 0, 9), 0.35f, 8).PlayOnce();
  UIPopup::Notification()->Clear().SetTitleValue(WayToItem(id).words).Open();
}

}  // namespace game
