#pragma once

#include "engine/canvas/Label.h"
#include "match/players/PlayerData.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

// Whatever a player calls himself is drawn, not obeyed.
inline Text PlainName(const PlayerData& player) {
  return player.IsNamed() ? Label::Harmless(player.PlayerName()) : Localization::Translate("#board_nameless");
}

// For localised labels.
inline Text ShownName(const PlayerData& player) { return LocalizationOrder::FixOrder(PlainName(player)); }

}  // namespace game
