#include "ui/widgets/SpriteContainer.h"

#include "engine/base/Log.h"

namespace game {

REGISTER(SpriteContainer);
REGISTER(SpriteContainer::SpriteIdPair);

Ref<Sprite> SpriteContainer::GetSprite(const Text& id) const {
  if (id.IsEmpty()) return {};
  Ref<Sprite> sprite = FallbackGetSprite(id);
  if (!sprite) Log::Error("Sprite is not found " + id);
  return sprite;
}

Ref<Sprite> SpriteContainer::FallbackGetSprite(const Text& id) const {
  if (auto* own = spriteList.Find([&](const SpriteIdPair& pair) { return pair.id == id; })) return own->sprite;
  for (const Ref<SpriteContainer>& fallback : fallbacks)
    if (Ref<Sprite> sprite = fallback->FallbackGetSprite(id)) return sprite;
  return {};
}

}  // namespace game
