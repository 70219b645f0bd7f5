#pragma once

#include "menu/economy/offers/ThumbnailManager.h"
#include "menu/shell/MenuManager.h"

namespace game {

// Puts a wheel's card into the home screen's strip, or takes it out.
inline void ShowWheelspinCard(bool isShown, ThumbnailVisualizerResource& model, Ref<ThumbnailVisualizer>& card) {
  if (isShown && !card) card = MenuManager::Inst()->thumbnails->Spawn(model.Value());
  if (!isShown && card) Destroy(std::exchange(card, {})->GetObject());
}

}  // namespace game
