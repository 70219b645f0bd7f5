/*
 * Keeps the picture and the count of one item in step with the player's inventory. The target's
 * class decides which inventory event is followed, and that event calls Refresh, which reads the
 * amount anew. Subscribe and Unsubscribe both find the event through the current target, so the
 * target must not change between them.
 */
#include "menu/shared/items/AutonomeInventoryItemVisualizer.h"

#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"

namespace game {

REGISTER(AutonomeInventoryItemVisualizer);

void AutonomeInventoryItemVisualizer::OnFirstFrame() {
  if (!target) return;
  Subscribe();
  Refresh();
}

void AutonomeInventoryItemVisualizer::SetTarget(const Shared<TheoreticalItem>& item) {
  // This must come before the new target is stored: Changes looks only at the current one, and the
  // old event would keep calling Refresh.
  Unsubscribe();
  target = item;
  Subscribe();
  Refresh();
}

// Null means that there is nothing to follow: no target, no manager yet, or a class that is not
// listed here.
Event<>* AutonomeInventoryItemVisualizer::Changes() const {
  if (!target || !TesselManager::HasInstanceCheck()) return nullptr;
  TesselUserInventory& inventory = *TesselManager::Inst()->Inventory;
  const Text& kind = target->itemClass;
  if (kind == GD::ItemClass::HERO) return &inventory.Heroes.OnUpdated;
  if (kind == GD::ItemClass::SKIN) return &inventory.Skins.OnUpdated;
  if (kind == GD::ItemClass::EMOTE) return &inventory.Emotes.OnUpdated;
  if (kind == GD::ItemClass::CARD) return &inventory.Cards.OnUpdated;
  if (kind == GD::ItemClass::CHEST) return &inventory.Chests.OnUpdated;
  if (kind == GD::ItemClass::BOOSTER) return &inventory.Boosters.OnUpdated;
  if (kind == GD::ItemClass::CURRENCY) return &inventory.GetCurrency(GD::CurrencyFromString(target->id))->OnUpdated;
  return nullptr;
}

void AutonomeInventoryItemVisualizer::Subscribe() {
  // Taking the handler off first keeps a second call, as when SetTarget comes before the first
  // frame, from adding it twice.
  Unsubscribe();
  if (Event<>* changes = Changes()) changes->Add(this, &AutonomeInventoryItemVisualizer::Refresh);
}

void AutonomeInventoryItemVisualizer::Unsubscribe() {
  if (Event<>* changes = Changes()) changes->Remove(this, &AutonomeInventoryItemVisualizer::Refresh);
}

void AutonomeInventoryItemVisualizer::Refresh() {
  if (target && TesselManager::HasInstanceCheck()) {
    SetPicture(target->id);
    SetCount(float(TesselManager::Inst()->Inventory->GetItemAmount(target->id, target->itemClass)));
  }
  // Raised even if nothing could be drawn for want of a target or a manager.
  OnVisualizationUpdated.RaiseGuarded();
}

}  // namespace game
