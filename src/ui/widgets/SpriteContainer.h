#pragma once

#include "engine/graphics/Sprite.h"
#include "engine/world/Asset.h"
#include "foundation/core/Engine.h"

namespace game {

// Pictures by the ids of what they show: heroes, currencies, actions.
class SpriteContainer : public Asset {
  DESCRIBED(SpriteContainer, Asset)

 public:
  struct SpriteIdPair {
    DESCRIBED(SpriteIdPair)
    FIELD(id, Text);
    FIELD(sprite, Ref<Sprite>);
  };

  FIELD(fallbacks, List<Ref<SpriteContainer>>);  // never in a circle
  FIELD(spriteList, List<SpriteIdPair>);

  Ref<Sprite> GetSprite(const Text& id) const;          // none for an empty id; a missing one is logged
  Ref<Sprite> FallbackGetSprite(const Text& id) const;  // silently
};

}  // namespace game
