#pragma once

#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game {

// Where the player can get a hero, a piece of clothing or an emote that he lacks.
struct WayToItem {
  enum class Place { BattlePass, Shop, TrophyRoad, Chests };

  explicit WayToItem(const Text& itemId);

  Place place = Place::Chests;
  Text words;
};

}  // namespace game
