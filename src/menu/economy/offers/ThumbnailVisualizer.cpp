/*
 * Registers the localized texts below a card with the scene's localization on the card's first
 * frame.
 */
#include "menu/economy/offers/ThumbnailVisualizer.h"

#include "ui/localization/LocalizedScene.h"

namespace game {

REGISTER(ThumbnailVisualizer);

void ThumbnailVisualizer::OnFirstFrame() {
  for (const Ref<LocalizedText>& label : GetAllInChildren<LocalizedText>())
    LocalizedScene::Inst()->Register(label.Get());
}

}  // namespace game
