#pragma once

#include "foundation/core/MonoSingleton.h"
#include "foundation/prefs/PersistentValue.h"
#include "match/rules/history/HistoryFile.h"
#include "online/records/MatchTypes.h"

namespace game {

struct MatchResultMessage;

// How the player's team matches went. The one of the arena records; what it has recorded can be asked anywhere.
class MatchEventsHistory : public MonoSingleton<MatchEventsHistory> {
  DESCRIBED(MatchEventsHistory, MonoSingleton<MatchEventsHistory>)

 public:
  enum class MatchResult : uint8_t { Won, Draw, Lost };
  struct FinishedTeamMatchEvent {
    DESCRIBED(FinishedTeamMatchEvent)
    FIELD(result, MatchResult) = MatchResult::Won;
    FIELD(mode, GameplayMode) = GameplayMode::Brawl;
    FIELD(sceneId, Text);
  };
  struct TeamMatches : HistoryFile<List<FinishedTeamMatchEvent>> {
    TeamMatches() : HistoryFile("t_mtch_evnts.ejs") {}
  };

  static constexpr int MAX_TEAM_EVENTS_HISTORY = 150;

  static inline PerWorld<TeamMatches> FinishedTeamMatches;  // the oldest first
  static inline PerWorld<bool> IsReady;                     // the file has been read
  static inline PerWorld<Event<>> OnReady;
  static inline const PersistentInt MatchesStarted{"matches_started_count"};  // but for practice
  static inline const PersistentInt MatchesFinished{"matches_finished_count"};
  static inline const PersistentInt MatchesWon{"matches_won_count"};
  static inline const PersistentInt MatchesLost{"matches_lost_count"};

  bool IsDisabled = false;

  static void Load();
  static float GetWinRate(int eventCount, std::optional<GameplayMode> mode = {});  // wins to losses; draws are both

  void OnCreate() override;
  void OnFirstFrame() override;

 private:
  static void OnLoaded();
  void OnGameplayModeChanged(GameplayMode mode);
  void OnMatchResultReceived(const MatchResultMessage* message);
};

}  // namespace game
