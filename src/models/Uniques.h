#pragma once

#include "models/GD.h"

namespace game {

// Heroes, clothes and emotes: one is enough.
inline bool IsUnique(const Text& itemId) {
  Text itemClass = GD::ItemClass::ExtractFromId(itemId);
  return itemClass == GD::ItemClass::HERO || itemClass == GD::ItemClass::SKIN || itemClass == GD::ItemClass::EMOTE;
}

}  // namespace game
