#pragma once

#include "engine/base/Described.h"
#include "foundation/prefs/PersistentObject.h"

namespace game {

enum class GameplayState : int { Idle = 0, Starting = 2, InProgress = 4, Finished = 5 };
ENUM_NAMES(GameplayState, Idle, Starting, InProgress, Finished)

// Where the player was when he last put the game away.
struct ExitPoint {
  DESCRIBED(ExitPoint)
  FIELD(gameplayState, GameplayState) = GameplayState::Idle;
  FIELD(scene, Text);
  FIELD(modeId, Text);
  FIELD(timeSinceLevelLoad, float) = 0;
  FIELD(realtimeSinceStartup, float) = 0;
  FIELD(teamId, Text);  // these two only where he wasn't alone
  FIELD(roomId, Text);
  FIELD(utc, int64_t) = 0;

  static const PersistentObject<Shared<ExitPoint>> Last;
};

}  // namespace game
