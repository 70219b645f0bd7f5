#pragma once

#include "models/Fresh.h"
#include "online/records/MatchTypes.h"
#include "online/records/Volumes.h"

namespace game {

struct GameModeFloatPair {
  DESCRIBED(GameModeFloatPair)
  FIELD(gameplay, GameplayMode) = GameplayMode::Brawl;
  FIELD(value, float) = 0;

  // What the scene says of a mode; of several the last one counts.
  static float Override(const List<GameModeFloatPair>& pairs, GameplayMode mode, float value) {
    for (const GameModeFloatPair& pair : pairs)
      if (pair.gameplay == mode) value = pair.value;
    return value;
  }
};

// An arena, and what is special about matches in it. Times are in seconds.
struct SceneSettings {
  DESCRIBED(SceneSettings)
  FIELD(id, Text);  // the scene's name
  FIELD(disabled, bool) = false;
  FIELD(bounds, List<BoxVolume>) = Fresh;    // who leaves them all is lost
  FIELD(walkable, List<BoxVolume>) = Fresh;  // where things are placed, and the camera stays
  FIELD(onStartPickMode, PickMethod) = PickMethod::First;
  FIELD(supportedModes, List<Text>) = Fresh;  // the preferred one first
  FIELD(overrideGameplayDuration, List<GameModeFloatPair>) = Fresh;
  FIELD(overridePlayerMaxScore, List<GameModeFloatPair>) = Fresh;
  FIELD(overrideTeamMaxScore, List<GameModeFloatPair>) = Fresh;
  FIELD(preferredTotalPlayerCount, int) = 6;  // with bots
  FIELD(onFinishedAction, MatchServerAction) = MatchServerAction::KickOutPlayers;
  FIELD(onFinishedActionDelay, double) = 10;
  FIELD(onFinishedDestroyCharactersDelay, double) = 5;
  FIELD(onKilledDestroyCharactersDelay, double) = 4;
  FIELD(gravity, Vector3) = {0, -21, 0};

  bool Takes(const Text& modeId) const { return !disabled && supportedModes.Contains(modeId); }  // for a new match
};

}  // namespace game
