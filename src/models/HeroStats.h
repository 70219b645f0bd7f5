/*
 * Holds a hero's numbers for each level and the price of each upgrade, in lists indexed by the
 * level counted from zero. Ten levels need only nine prices.
 */
#pragma once

#include "engine/base/Described.h"
#include "foundation/core/Engine.h"
#include "models/GD.h"

namespace game {

enum class Rarity { None = -1, Common, Rare, Epic, Legendary };
enum class Speed { None = -1, Slow, Medium, Fast, VeryFast };
ENUM_BY_NAME(Rarity, None, Common, Rare, Epic, Legendary)
ENUM_BY_NAME(Speed, None, Slow, Medium, Fast, VeryFast)

struct HeroStats {
  DESCRIBED(HeroStats)
  FIELD(rarity, Rarity) = Rarity::Common;
  FIELD(speed, Speed) = Speed::Slow;
  FIELD(damage, List<int>) = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0};  // by level
  FIELD(hitpoints, List<int>) = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
};

// What it takes to get from a level to the next one.
struct ProgressiveUpgradeRequirement {
  DESCRIBED(ProgressiveUpgradeRequirement)
  FIELD(coins, List<int>) = {0, 0, 0, 0, 0, 0, 0, 0, 0};
  // Indexed by the level being left: from level 0 to 1 takes 10 cards, from 8 to 9 takes 1000.
  FIELD(cards, List<int>) = {10, 20, 50, 100, 160, 250, 400, 650, 1000};
};

}  // namespace game
