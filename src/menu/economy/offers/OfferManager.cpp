#include "menu/economy/offers/OfferManager.h"

#include "ui/core/UIElement.h"

namespace game {

REGISTER(OfferManager);

bool OfferManager::IsVisable() const {
  return offers.Find([](const Ref<UIElement>& offer) { return offer->IsVisible(); });
}

}  // namespace game
