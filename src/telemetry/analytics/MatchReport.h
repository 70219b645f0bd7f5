#pragma once

#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game {

struct MatchResultMessage;

// How a match went for this device's player. Both analytics tell of it, each under its own keys.
struct MatchReport {
  // None of the tutorial, of practice, and of a match that gave him nothing.
  static std::optional<MatchReport> Of(const MatchResultMessage& message);

  Text type, result, mode, scene, heroId;
  int score = 0, heroTrophies = 0, totalTrophies = 0, realPlayers = 0, friendPlayers = 0;
  uint8_t heroLevel = 0;
  bool isBestPlayer = false;
  double duration = 0;  // whole seconds

  bool hasTeams = false;
  int teamScore = 0, oppositeTeamScore = 0;
};

}  // namespace game
