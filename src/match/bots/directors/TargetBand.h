#pragma once

#include "online/records/GameModeSettings.h"

// Between which values a director wants to keep the player, by his trophies.
namespace game::TargetBand {

using Table = List<GameModeSettings::TrophyValueRange>;

MinMaxFloat Default(const Table& table);
bool FitToPlayers(MinMaxFloat& band, const Table& table);  // to the people in the match; whether it is another one now

}  // namespace game::TargetBand
