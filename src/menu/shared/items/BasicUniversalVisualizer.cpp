/*
 * Draws an item's sprite and amount into whichever parts the content has set. The id of the shown
 * sprite is remembered, so asking for the same picture again does not fetch it twice.
 */
#include "menu/shared/items/BasicUniversalVisualizer.h"

#include "engine/canvas/Label.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

REGISTER(BasicUniversalVisualizer);

void BasicUniversalVisualizer::OnCreate() {
  // Takes over the id of a sprite that is already in place, so that a first SetPicture with that
  // id changes nothing.
  if (picture && picture->sprite && spriteContainer)
    currentPictureId = spriteContainer->GetSpriteId(picture->sprite, currentPictureId);
}

void BasicUniversalVisualizer::SetPicture(const Text& spriteId) {
  if (spriteId.IsAbsent())
    SetPicture(Ref<Sprite>());
  else if (spriteId != currentPictureId && picture && spriteContainer)
    SetPicture(spriteContainer->GetSprite(spriteId));
  // Has to follow the calls above, because the overload that takes a sprite clears the remembered
  // id.
  currentPictureId = spriteId;
}

void BasicUniversalVisualizer::SetPicture(const Ref<Sprite>& sprite) {
  if (!picture) return;
  picture->sprite = sprite;
  currentPictureId = "";
  picture->SetEnabled(bool(sprite));
  if (imageRatioFitter) imageRatioFitter->Rebuild();
}

void BasicUniversalVisualizer::PreparePicture(const Text& spriteId, Photo::Ahead when) const {
  Ref<Sprite> sprite = spriteContainer ? spriteContainer->FallbackGetSprite(spriteId) : nullptr;
  if (sprite) Photo::TakeAhead(sprite->texture, when);
}

void BasicUniversalVisualizer::SetCount(float count) {
  if (!countText) return;
  Text text = LocalizationOrder::FixOrder(countTextFormat.UpdateValue(count));
  // The card icon is a rich text tag, which would appear as plain letters where rich text is off.
  bool isMarked = ItemId().StartsWith("card_") && countText->TextMesh()->richText;
  countText->SetTextValue(isMarked ? "<sprite name=card>" + text : text);
}

}  // namespace game
