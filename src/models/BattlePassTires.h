#pragma once

#include "models/BattlePass.h"

// How far so many keys lead in a season, which must have a tier.
namespace game::BattlePassTires {

int NextIndex(const BattlePass& season, int keys);        // the last one, too, once all are reached
float ProgressValue(const BattlePass& season, int keys);  // -1 at the start, i at tier i, one more for an extra tier
int KeysBeyondReached(const BattlePass& season, int keys);
int KeysOfExtraTire(const BattlePass& season);  // without extra tiers, those of the last one
bool BoostReachesNext(const BattlePass& season, int keys, int boost);

}  // namespace game::BattlePassTires
