#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/scene/SceneCallbacks.h"
#include "ui/windows/NotificationTagManager.h"

namespace game {

// Tells of the day's free items, once each day in each menu: with a badge, and in the item view beside it.
class ClaimFreeItemButton : public Component, public ISceneStartListener {
  DESCRIBED(ClaimFreeItemButton, Component)

 public:
  void OnShopUpdated();
  void OnNotificationClicked(NotificationTag tag);

  void OnSceneStart() override;

 private:
  int shownStoreId = 0;  // of the first free item that was told
};

}  // namespace game
