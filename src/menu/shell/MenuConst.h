/*
 * Holds the menu's rarity colours, with channels from 0 to 1, and picks one by rarity.
 */
#pragma once

#include "engine/base/Color.h"
#include "foundation/core/Engine.h"
#include "models/HeroStats.h"

namespace game::MenuConst::COLORS {

inline const Color RARITY_NONE(1, 1, 1), RARITY_COMMON(0.4f, 0.83f, 0.95f), RARITY_RARE(0.31f, 0.5f, 0.28f),
    RARITY_EPIC(0.74f, 0.285f, 0.996f), RARITY_LEGENDARY(0.98f, 1, 0.47f);

inline Color GET_BY_RARITY(Rarity rarity) {
  switch (rarity) {
    case Rarity::Common:
      return RARITY_COMMON;
    case Rarity::Rare:
      return RARITY_RARE;
    case Rarity::Epic:
      return RARITY_EPIC;
    case Rarity::Legendary:
      return RARITY_LEGENDARY;
    // A value without a colour of its own gets white, so callers need no check.
    default:
      return RARITY_NONE;
  }
}

}  // namespace game::MenuConst::COLORS
