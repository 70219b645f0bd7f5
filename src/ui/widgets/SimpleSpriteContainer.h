#pragma once

#include "engine/graphics/Sprite.h"
#include "foundation/core/Engine.h"

namespace game {

// Pictures by their own names, in capitals or not: the flags.
class SimpleSpriteContainer : public Asset {
  DESCRIBED(SimpleSpriteContainer, Asset)

 public:
  FIELD(sprites, List<Ref<Sprite>>);
  FIELD(plate, Value);  // the recipe for every other id of two letters, in which {0} and {1} become its capitals

  Ref<Sprite> GetSprite(const Text& id) const;  // none for an empty id; a missing one is logged

 private:
  mutable List<Ref<Sprite>> m_Plates;
};

}  // namespace game
