/*
 * Fills the view of an inventory item from its base properties, skipping the texts and the picture
 * that content leaves out. Redraw does it all and then raises the event; UpdateExpiryText can also
 * be called alone to renew the time left.
 */
#include "menu/shared/items/ItemVisualizerBase.h"

#include "engine/world/Object.h"
#include "models/OwnedItems.h"
#include "online/data/TesselTime.h"
#include "ui/localization/Localization.h"

namespace game {

REGISTER(InventoryItemVisualizer);

Text InventoryItemVisualizer::ItemId() const { return Shown() ? Shown()->id : Text(); }

void InventoryItemVisualizer::Redraw() {
  if (!Shown()) throw ArgumentFault("There is no item to show.");
  Shared<ItemPropertiesBase> entry = Shown()->GetBaseProperties();
  if (displayName) displayName->SetKey(entry->displayName);
  if (descriptionText)
    if (Text text = Localization::TryGetLocalized(entry->description); !text.IsAbsent())
      descriptionText->SetTextValue(text);
  if (rarityText) rarityText->SetKey(Text(EnumText(entry->Rarity())));
  if (picture) picture->sprite = spriteContainer->GetSprite(ItemId());
  UpdateExpiryText();
  OnVisualizationUpdated.RaiseGuarded();
}

void InventoryItemVisualizer::UpdateExpiryText() {
  // An expire of 0 means that the item does not run out. Times are in milliseconds: 90000 left are
  // shown as 90 seconds, and once nothing is left a word replaces the number.
  int64_t expire = Shown() ? Shown()->expire : 0;
  for (const Ref<UiRect>& part : enableOnExpire) part->GetObject()->SetActive(expire > 0);
  if (expire <= 0 || !expireTimetamp) return;
  if (double left = double(expire - TesselTime::ServerUtc()) / 1000; left > 0)
    expireTimetamp->SetValue(float(left));
  else
    expireTimetamp->text->SetTextValue(Localization::Translate("Expired"));
}

}  // namespace game
