#pragma once

#include "match/players/PlayerData.h"
#include "ui/localization/PlayerName.h"

namespace game {

// A newcomer's record answers its id instead of a name: no word for players.
inline Text ChosenName(const PlayerData& player) { return player.IsNamed() ? player.PlayerName() : Text(); }

inline Text ShownName(const PlayerData& player) { return PlayerName::Shown(ChosenName(player)); }

}  // namespace game
