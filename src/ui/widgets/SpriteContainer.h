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
  // A picture for each file whose path begins with `files`. The rest of the path is its name, and after `prefix` its
  // id.
  struct Series {
    DESCRIBED(Series)
    FIELD(files, Text);
    FIELD(prefix, Text);
    FIELD(sprite, Value);  // a recipe, in which {name} is replaced; absent: the file is the sprite
  };

  FIELD(fallbacks, List<Ref<SpriteContainer>>);  // never in a circle
  FIELD(spriteList, List<SpriteIdPair>);
  FIELD(series, List<Series>);  // for the ids that the list lacks

  Ref<Sprite> GetSprite(const Text& id) const;          // none for an empty id; a missing one is logged
  Ref<Sprite> FallbackGetSprite(const Text& id) const;  // silently
  bool TryGetSprite(const Text& id, Ref<Sprite>& sprite) const;
  Text GetSpriteId(const Ref<Sprite>& sprite, const Text& defaultValue) const;

 private:
  Ref<Sprite> FromSeries(const Text& id) const;

  mutable List<SpriteIdPair> m_Made;  // of the series, as far as they were asked for
};

}  // namespace game
