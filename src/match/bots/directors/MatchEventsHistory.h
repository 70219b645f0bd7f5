/*
 * Keeps a list of finished team matches, each with its result, mode and scene, in a JSON file,
 * with one such list for each world.
 */
#pragma once

#include "foundation/prefs/JsonFileStorage.h"
#include "online/records/MatchTypes.h"

namespace game {

// How the player's matches went.
class MatchEventsHistory {
 public:
  enum class MatchResult : uint8_t { Won, Draw, Lost };
  // A record whose fields are left alone reads as a won Brawl match, so set the result and mode
  // explicitly.
  struct FinishedTeamMatchEvent {
    DESCRIBED(FinishedTeamMatchEvent)
    FIELD(result, MatchResult) = MatchResult::Won;
    FIELD(mode, GameplayMode) = GameplayMode::Brawl;
    FIELD(sceneId, Text);
  };

  struct TeamMatches : JsonFileStorage<List<FinishedTeamMatchEvent>> {
    TeamMatches() : JsonFileStorage("t_mtch_evnts.ejs", true, List<FinishedTeamMatchEvent>::Empty()) {}
  };
  static inline PerWorld<TeamMatches> FinishedTeamMatches;  // the oldest first
};

}  // namespace game
