/*
 * Picks the picture for the current language and leaves it to the subclass to show it.
 */
#include "ui/localization/LocalizedSprite.h"

#include "engine/canvas/Image.h"
#include "ui/localization/LanguagePreset.h"

namespace game {

REGISTER(LanguageSpritePair);
REGISTER(LocalizedSprite);
REGISTER(LocalizedImage);

void LocalizedSprite::OnLanguageChanged(LanguagePreset* language) {
  // A null language matches no entry and so gets defaultSprite. A matching entry wins even if its
  // sprite is empty.
  const LanguageSpritePair* pair =
      sprites.Find([&](const LanguageSpritePair& entry) { return language && entry.languageKey == language->Iso(); });
  SetSprite(pair ? pair->sprite : defaultSprite);
}

void LocalizedImage::SetSprite(const Ref<Sprite>& sprite) { Get<Image>()->sprite = sprite; }

}  // namespace game
