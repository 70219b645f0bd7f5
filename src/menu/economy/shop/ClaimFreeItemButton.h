#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/scene/SceneCallbacks.h"
#include "ui/windows/NotificationTagManager.h"

namespace game {

// Tells of the day's free items, once in each menu: with a badge, and in the item view beside it.
class ClaimFreeItemButton : public Component, public ISceneStartListener {
  DESCRIBED(ClaimFreeItemButton, Component)

 public:
  void OnShopUpdated();
  void OnNotificationClicked(NotificationTag tag);

  void OnSceneStart() override;

 private:
  bool freeItemsAreShown = false;
};

}  // namespace game
