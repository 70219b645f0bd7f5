/*
 * Keeps the badge for free daily items in step with the shop. Each shop update looks for active
 * cells that are free: none clears the badge, and a first store id that wasn't shown before sets
 * the count and fills the item view. A click on the notification clears the badge and scrolls to
 * the daily shelf.
 */
#include "menu/economy/shop/ClaimFreeItemButton.h"

#include "menu/economy/shop/ShopManager.h"
#include "menu/economy/shop/StoreShelfHandler.h"
#include "menu/shared/scroll/ScrollRectTween.h"
#include "menu/shell/MenuManager.h"

namespace game {

REGISTER(ClaimFreeItemButton);

namespace {

ShopManager& Shop() { return *MenuManager::Inst()->shopManager; }

}  // namespace

void ClaimFreeItemButton::OnSceneStart() {
  if (!Shop().IsInitialized()) return;  // there is no session
  NotificationTagManager::OnClicked->Add(this, &ClaimFreeItemButton::OnNotificationClicked);
  Shop().OnUpdated.Add(this, &ClaimFreeItemButton::OnShopUpdated);
  OnShopUpdated();  // after a match the shop is filled before this
}

void ClaimFreeItemButton::OnShopUpdated() {
  auto cells = Shop().dailyItemsShelf->visualizers;
  cells.RemoveIf([](const auto& cell) { return !cell->GetObject()->IsActive() || !cell->IsFreeToClaim(); });
  if (cells.IsEmpty()) return NotificationTagManager::UpdateValue(NotificationTag::FreeShopItem, 0);
  int storeId = cells.First()->Target()->storeId;  // another one each day
  // An update with the same first id ends here, so a badge that a click has cleared stays cleared
  // when the shop is drawn again.
  if (std::exchange(shownStoreId, storeId) == storeId) return;
  NotificationTagManager::UpdateValue(NotificationTag::FreeShopItem, cells.Count());
  Get<UniversalTheoreticalItemVisualizer>()->SetTarget(cells.First()->Target());
}

void ClaimFreeItemButton::OnNotificationClicked(NotificationTag tag) {
  constexpr float kScrollDelay = 0.2f;
  if (tag != NotificationTag::FreeShopItem || NotificationTagManager::GetValue(tag) == 0) return;
  NotificationTagManager::UpdateValue(tag, 0);
  Shop().dailyRectTween->Tween(kScrollDelay);
}

}  // namespace game
