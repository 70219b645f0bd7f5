#pragma once

namespace game {

struct BonusRewardLimits;
struct TheoreticalItem;

// How many of an item a doubled reward may add.
int BonusLimitOf(const TheoreticalItem& item, const BonusRewardLimits& limits);

}  // namespace game
