/*
 * Turns catalogue rows into typed properties. The common texts are copied first, then the row's
 * JSON is read into new custom data, and heroes and cards adjust the outcome last.
 */
#include "models/ItemProperties.h"

#include "engine/base/Json.h"

namespace game {

REGISTER(HeroCustomData);
REGISTER(ResourceCustomData);
REGISTER(EmoteCustomData);
REGISTER(SkinCustomData);
REGISTER(ChestCustomData);
REGISTER(BoosterCustomData);

void ItemPropertiesBase::SetRAW(const CatalogItem& rawItem) {
  description = rawItem.description;
  displayName = rawItem.displayName;
  itemClass = rawItem.itemClass;
  id = rawItem.id;
}

template <class TCustomData>
void ItemProperties<TCustomData>::SetRAW(const CatalogItem& rawItem) {
  ItemPropertiesBase::SetRAW(rawItem);
  // Made anew on each call, so nothing of an earlier row stays behind, and present even when the
  // row brings no JSON.
  customData = Shared<TCustomData>::Make();
  if (!rawItem.customData.IsAbsent()) ReadMembers(*customData, ParseJson(rawItem.customData));
}
// SetRAW() is defined only in this source file, so each custom data type needs its instantiation
// here to link elsewhere.
template class ItemProperties<HeroCustomData>;
template class ItemProperties<ResourceCustomData>;
template class ItemProperties<ChestCustomData>;
template class ItemProperties<BoosterCustomData>;
template class ItemProperties<EmoteCustomData>;
template class ItemProperties<SkinCustomData>;

void HeroProperties::SetRAW(const CatalogItem& rawItem) {
  ItemProperties::SetRAW(rawItem);
  // Must follow the base call, which has just written the row's own description.
  description = customData->localizedDescriptionKey;
}

void CardProperties::SetRAW(const CatalogItem& rawItem) {
  ItemProperties::SetRAW(rawItem);
  // The default object made by the base would report Common; without it Rarity() gives None.
  if (rawItem.customData.IsAbsent()) customData = nullptr;
}

}  // namespace game
