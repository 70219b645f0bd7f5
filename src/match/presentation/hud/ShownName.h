#pragma once

#include "engine/canvas/Label.h"
#include "match/players/PlayerData.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

// For localised labels: whatever a player calls himself is drawn, not obeyed.
inline Text ShownName(const PlayerData& player) {
  return LocalizationOrder::FixOrder(Label::Harmless(player.PlayerName()));
}

}  // namespace game
