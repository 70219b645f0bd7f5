/*
 * Runs the card of one special pack: it draws the pack, opens it in the shop on a click and
 * destroys itself when its time is up. Visualize must come before the first click, since OnClick
 * takes the store's id from the pack's target.
 */
#include "menu/economy/offers/StorePackThumbnailVisualizer.h"

#include "menu/economy/shop/ShopManager.h"
#include "menu/shared/scroll/ScrollRectTween.h"
#include "menu/shell/MenuManager.h"
#include "models/TitleSettings.h"
#include "online/data/TesselTime.h"
#include "online/data/Title.h"
#include "ui/core/UIButton.h"

namespace game {

REGISTER(StorePackThumbnailVisualizer);
REGISTER(StorePackThumbnailVisualizerResource);

void StorePackThumbnailVisualizer::OnCreate() {
  button->onClickKadraEvent.Add(this, &StorePackThumbnailVisualizer::OnClick);
}

float StorePackThumbnailVisualizer::Duration() const {
  const Shared<OfferSettings>& settings = Title::Settings->Offers.Value;
  // The title's setting wins, and the card's own value serves while there is none.
  return settings ? settings->thumbnailDuration : duration;
}

void StorePackThumbnailVisualizer::Visualize(const Shared<SpecialStorefrontPack>& item) {
  pack->Visualize(GD::StoreShelves::SPECIAL_PACK, item);
}

// By then the shop no longer shows what the card leads to.
void StorePackThumbnailVisualizer::OnEachFrame() {
  // Reaching the end exactly is enough. ThumbnailManager later finds the empty reference and drops
  // it from its list.
  if (m_ValidUntil <= TesselTime::ServerUtc()) Destroy(GetObject());
}

void StorePackThumbnailVisualizer::OnClick() {
  MenuManager::Inst()->shopManager->ShowPack(pack->Target()->storeId, *tween);
}

}  // namespace game
